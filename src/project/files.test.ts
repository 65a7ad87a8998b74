import { beforeAll, expect, test } from 'vitest'
import { load, ridge } from '../../test/ridge'
import { key, openWorkbench, press } from '../../test/workbench'
import type { HandedProject, TolvaneBridge } from '../app/bridge-types'
import { runCommand } from '../core/commands'
import { $ } from '../core/element'
import { S } from '../core/state'
import { LESSON } from '../lesson/state'
import { pushUndo } from '../mapview/history'
import { projAutosave } from './autosave'
import { readSlot } from './autosave-slot'
import { projFile, projId, projName } from './current'
import { startLastWorkspace } from './last-workspace'
import { listProjects } from './library-store'
import type { Snapshot } from './records'
import { writeDb } from './store'
import { allDone } from './turns'

/** The files of a teacher's computer, and the one that the next dialog answers. */
const disk = new Map<string, string>()
let chosen = ''
let handOver: (project: HandedProject) => void

const labelOf = (path: string) => path.split('\\').at(-1)!

function write(path: string, text: string) {
  if (path.startsWith('U:')) return { ok: false as const, error: '设备未就绪' }
  disk.set(path, text)
  return { ok: true as const, filePath: path }
}

const host: Partial<TolvaneBridge> = {
  saveProjectFile: async (text) => write(chosen, text),
  writeProjectFile: async (text, path) => write(path, text),
  openProjectFile: async () => ({
    ok: true,
    filePath: chosen,
    fileName: labelOf(chosen),
    text: disk.get(chosen)!,
  }),
  onOpenProject(listener) {
    handOver = listener
    return () => {}
  },
}

beforeAll(() => {
  window.Tolvane = host as TolvaneBridge
  openWorkbench()
})

/** Waits for a message that has come since the last one. */
async function says(text: string) {
  await expect.poll(() => $('toast').textContent, { timeout: 4000 }).toContain(text)
  $('toast').textContent = ''
}

const save = () => key('s', { ctrlKey: true })
const title = () => LESSON.slides[0].title
const titleIn = (text: string) => JSON.parse(text).lesson.slides[0].title

function rename(name: string) {
  pushUndo()
  LESSON.slides[0].title = name
}

const FILE = 'D:\\备课\\黄土高原.tolvane'

test('a project is saved to the library and to its file, and says where', async () => {
  await load(ridge())
  save()
  await expect.poll(() => document.activeElement?.tagName).toBe('INPUT')
  ;(document.activeElement as HTMLInputElement).value = '地形'
  key('Enter')
  await says('项目「地形」已保存到项目库')
  save()
  await says('项目「地形」已保存到项目库')
  expect((await listProjects()).map(({ name }) => name)).toEqual(['地形'])

  chosen = 'U:\\黄土高原.tolvane'
  runCommand('projSaveAs')
  await says('导出项目文件失败：设备未就绪')
  chosen = FILE
  runCommand('projSaveAs')
  await says('项目已另存为：黄土高原.tolvane')
  rename('塬')
  save()
  await says('已保存到项目库，并写入 黄土高原.tolvane')
  expect(titleIn(disk.get(FILE)!)).toBe('塬')
  expect(await listProjects()).toHaveLength(2)
})

test('when one place refuses the project, the other one still gets it', async () => {
  const put = IDBObjectStore.prototype.put
  IDBObjectStore.prototype.put = () => {
    throw new DOMException('', 'QuotaExceededError')
  }
  rename('梁')
  save()
  await says('已写入 黄土高原.tolvane，但没能保存到项目库：磁盘空间不够')
  IDBObjectStore.prototype.put = put
  expect(titleIn(disk.get(FILE)!)).toBe('梁')
})

test('the next start finds the workspace, its record and its file', async () => {
  rename('峁')
  expect(await projAutosave(true)).toBe(true)
  const before = [projName, projId, projFile]
  runCommand('projNew')
  await expect.poll(() => $('pndPlain')).toBeTruthy()
  press('pndPlain')
  await says('已新建项目')
  expect([title(), S.dem, projName]).toEqual(['第 1 页', undefined, ''])
  startLastWorkspace()
  await allDone()
  expect([title(), S.dem?.name]).toEqual(['峁', '山脊'])
  expect([projName, projId, projFile]).toEqual(before)
})

test('a damaged project changes neither the workspace nor the autosave', async () => {
  const { layers } = S
  const whole = disk.get(FILE)!
  const hollow: Snapshot = JSON.parse(whole)
  for (const grid of Object.values(hollow.demPool!)) grid.data = 'AAAA'
  const slot = (await readSlot())!.snapshot.ts
  chosen = 'D:\\坏.tolvane'
  for (const [text, message] of [
    [whole.slice(0, -200), '项目文件解析失败：文件不完整或已损坏'],
    [JSON.stringify(hollow), '恢复项目失败：地形数据不完整'],
    ['{"layers":[]}', '这不是有效的 Tolvane 项目文件'],
  ]) {
    disk.set(chosen, text)
    runCommand('projOpenFile')
    await expect.poll(() => $('toast').textContent || !!$('pndPlain')).toBeTruthy()
    if ($('pndPlain')) press('pndPlain')
    await says(message)
    expect([S.layers, title()]).toEqual([layers, '峁'])
  }
  expect((await readSlot())!.snapshot.ts).toBe(slot)
})

test('an autosave that cannot be restored stays, and the next one goes elsewhere', async () => {
  const slot = (await readSlot())!.snapshot
  for (const grid of Object.values(slot.demPool!)) grid.data = 'AAAA'
  await writeDb((store) => void store('kv').put(slot, 'autosave'))
  startLastWorkspace()
  await says('恢复项目失败：地形数据不完整')
  expect([title(), S.dem?.name]).toEqual(['峁', '山脊'])
  await allDone()
  expect(await projAutosave(true)).toBe(true)
  expect((await readSlot('autosave'))!.snapshot).toEqual(slot)
  expect((await readSlot())!.snapshot.ts).toBeGreaterThan(slot.ts)
})

test('a project from outside waits for an answer about work that is not saved', async () => {
  const text = disk.get(FILE)!
  const hand = (name: string) => handOver({ filePath: `D:\\${name}`, fileName: name, text })
  rename('没有保存')
  hand('甲.tolvane')
  await expect.poll(() => $('pndCancel')).toBeTruthy()
  press('pndCancel')
  expect(title()).toBe('没有保存')

  hand('甲.tolvane')
  hand('乙.tolvane')
  await expect.poll(() => $('pndPlain')).toBeTruthy()
  press('pndPlain')
  await says('已打开：乙.tolvane')
  expect([title(), projFile?.path]).toEqual(['梁', 'D:\\乙.tolvane'])
})

test('an old copy of a project leaves the newer one in the library', async () => {
  rename('新')
  save()
  await says('已保存到项目库')
  const id = projId
  const count = (await listProjects()).length
  const newest = (await listProjects())[0]
  chosen = FILE
  runCommand('projOpenFile')
  await says('已打开项目文件：黄土高原.tolvane')
  expect([title(), projId === id]).toEqual(['梁', false])
  expect(await listProjects()).toHaveLength(count)
  expect((await listProjects())[0]).toEqual(newest)
  save()
  await says('已保存到项目库')
  expect(await listProjects()).toHaveLength(count + 1)
})
