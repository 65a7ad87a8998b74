/*
 * Lists the project commands as data: each entry ties a name, texts and an icon to the function
 * that runs it, and flags tell where it applies. The save key stands beside the list and calls the
 * same `projSave` as the save command, so that both ways of saving stay alike.
 */
import anewSvg from 'lucide-static/icons/file-clock.svg?raw'
import newSvg from 'lucide-static/icons/file-plus-2.svg?raw'
import openFileSvg from 'lucide-static/icons/folder-input.svg?raw'
import openSvg from 'lucide-static/icons/folder-open.svg?raw'
import saveSvg from 'lucide-static/icons/save.svg?raw'
import saveAsSvg from 'lucide-static/icons/save-all.svg?raw'
import { holdsCtrl, type KeyHandler } from '../core/input/input'
import type { Command } from '../core/joints/commands'
import { carriesLesson } from '../core/outside/courseware'
import { openAsHandedOut } from './carried'
import { openProjLib } from './dialogs/library'
import { projNew } from './dialogs/new-project'
import { projOpenFile } from './dialogs/open'
import { projSave } from './dialogs/save'

/** How a project begins, is kept and comes back. */
export const projectCommands: Command[] = [
  {
    act: 'projNew',
    label: '新建项目',
    title: '新建一个空项目',
    icon: newSvg,
    run: projNew,
    keepsAtlas: true,
  },
  {
    act: 'projOpen',
    label: '打开项目',
    title: '从项目库里打开',
    icon: openSvg,
    hint: '项目库',
    run: openProjLib,
    keepsAtlas: true,
  },
  {
    act: 'projOpenFile',
    label: '打开文件',
    title: '打开 .tolvane 项目文件',
    icon: openFileSvg,
    hint: '.tolvane',
    run: projOpenFile,
    keepsAtlas: true,
  },
  {
    act: 'deckAnew',
    label: '发下来的样子',
    title: '重新打开发下来的课件；现在写的留在项目库里',
    icon: anewSvg,
    exists: carriesLesson,
    run: openAsHandedOut,
  },
  {
    act: 'projSave',
    label: '保存项目',
    title: '保存到项目库（Ctrl+S）',
    icon: saveSvg,
    hint: 'Ctrl+S',
    // Wrapped, so that nothing the caller hands to `run` reaches `projSave`, whose first argument
    // turns saving into saving under a chosen address.
    run: () => projSave(),
    writesOn: true,
    keepsAtlas: true,
  },
  {
    act: 'projSaveAs',
    label: '项目另存为',
    title: '选一个地址另存为 .tolvane（保持可编辑）',
    icon: saveAsSvg,
    hint: '选地址',
    run: () => projSave(true),
    keepsAtlas: true,
  },
]

/** Ctrl+S saves, in class too, and in the middle of a text, which it ends. */
export const saveKey: KeyHandler = {
  inFields: true,
  // With Shift or Caps Lock the key arrives as "S", hence the lower case. Ctrl+Shift+S and
  // Ctrl+Alt+S don't save, yet they return true like Ctrl+S.
  key(event) {
    const isSave = holdsCtrl(event) && event.key.toLowerCase() === 's'
    if (isSave && !event.shiftKey && !event.altKey) projSave()
    return isSave
  },
}
