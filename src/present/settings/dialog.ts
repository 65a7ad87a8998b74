/*
 * Moves the class settings between the object from `teachTools` and the boxes of a dialog, matched
 * by the `name` of each box. Opening fills the boxes afresh, and only saving writes them back, so
 * ticks that were cancelled are gone the next time.
 */
import showSvg from 'lucide-static/icons/captions.svg?raw'
import settingsSvg from 'lucide-static/icons/monitor-cog.svg?raw'
import type { Command } from '../../core/joints/commands'
import { $ } from '../../core/markup/element'
import { type MarkedDialog, markedDialog } from '../../core/windows/marked-dialog'
import { toast } from '../../core/windows/messages'
import { LESSON } from '../../lesson/records/state'
import { applyTeachTools, type TeachTools, teachTools, toggleObjects } from './settings'

let dialog: MarkedDialog

/** The boxes to tick, each named after its setting. */
const ticks = () => [...dialog.box.querySelectorAll<HTMLInputElement>('input')]

function openSettings() {
  const tools = teachTools()
  for (const tick of ticks()) tick.checked = tools[tick.name as keyof TeachTools]
  dialog.open(ticks()[0])
}

function save() {
  // `teachTools()` gives the stored object itself, so this assignment changes the settings.
  // `applyTeachTools` reads them and therefore comes after the loop.
  for (const tick of ticks()) teachTools()[tick.name as keyof TeachTools] = tick.checked
  dialog.close()
  applyTeachTools()
  toast('授课界面设置已更新', 2000)
}

export const settingsCommands: Command[] = [
  {
    act: 'prepTeachTools',
    label: '授课工具',
    title: '设置授课界面显示哪些按钮、是否隐藏文字图片、是否自动全屏',
    icon: settingsSvg,
    run: openSettings,
  },
  {
    act: 'tcDeco',
    label: '标注',
    icon: showSvg,
    run: toggleObjects,
    // Before settings are first applied `hideDeco` is undefined, which counts as shown.
    on: () => !LESSON.hideDeco,
  },
]

export function startSettingsDialog() {
  $('tcSave').addEventListener('click', save)
  dialog = markedDialog('tcDlg', { closeButton: 'tcCancel', confirm: save, besideCancels: true })
}
