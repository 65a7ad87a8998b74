/*
 * Drives the project library through the workbench as a user does, with thirty stored projects
 * that differ in name, id and time. The tests build on each other: they share one library and one
 * open project, so the second starts from the lesson that the first left open. Reordering them, or
 * running one alone, changes what they find.
 */
import { beforeAll, expect, test } from 'vitest'
import { load, ridge } from '../../../test/ridge'
import {
  enter,
  idle,
  isOnTop,
  key,
  nextEvent,
  openWorkbench,
  press,
  readable,
  undo,
} from '../../../test/workbench'
import { runCommand } from '../../core/joints/commands'
import { $ } from '../../core/markup/element'
import { addSlide } from '../../lesson/deck/pages'
import { deleteProject, getProject, listProjects, putProject } from '../stores/library-store'
import { projId, projName } from '../workspace/current'
import { projSnapshot, takeApart } from '../workspace/snapshot'
import { projSave } from './save'
import { restoreShared } from './shared'

const COUNT = 30
const LONG = '第 1 课 高一（3）班 大气的组成和垂直分层（公开课修改稿，含探究活动和练习）'

beforeAll(async () => {
  await openWorkbench()
  const snapshot = await projSnapshot()
  for (let n = 1; n <= COUNT; n++) {
    // `n` is also the time stamp, so no two projects are equally old and their order in the list
    // is settled. All share one snapshot and so have equally many pages.
    const name = n === 1 ? LONG : `第 ${n} 课`
    await putProject(takeApart({ ...snapshot, id: `p${n}`, name, ts: n }))
  }
})

/**
 * Looked up afresh on each call, since deleting shifts the cards: the same index then means
 * another project.
 */
const cards = () => [...document.querySelectorAll<HTMLElement>('.pl-card')]

async function openLibrary() {
  runCommand('projOpen')
  await expect.poll(() => cards().some(isOnTop)).toBe(true)
}

test('a full library shows every name, and keys open, delete and go on from there', async () => {
  await openLibrary()
  expect(cards()).toHaveLength(COUNT)
  for (const card of cards()) {
    card.scrollIntoView({ block: 'nearest' })
    const parts = [...card.children]
    // A part wider inside than its box would be cut off; the long name of the first project puts
    // this to the test.
    expect(parts.every((part) => isOnTop(part) && part.scrollWidth <= part.clientWidth)).toBe(true)
  }
  press(cards()[20])
  expect(cards().filter((card) => card.matches('.on'))).toEqual([cards()[20]])
  press('plDel')
  key('Enter')
  // Newest first, index 20 of 30 is 第 10 课. Once that is deleted, 第 9 课 moves up into its place
  // and has the focus.
  await expect.poll(() => document.activeElement?.textContent).toContain('第 9 课')
  key('Enter')
  key('Enter')
  await expect.poll(() => projName).toBe('第 9 课')
})

test('before another lesson opens, the last edits go into the library, under a new name beside the old lesson', async () => {
  const leave = async (name: string, next: number) => {
    // The added page is what makes the question about unsaved work appear; the steps below wait
    // for it.
    addSlide()
    await openLibrary()
    const card = cards().find(({ title }) => title === `第 ${next} 课`)!
    card.scrollIntoView()
    press(card)
    press('plOpen')
    await expect.poll(() => document.querySelector('.work-loss')).toBeTruthy()
    enter('pndName', name)
    press('pndSave')
    await expect.poll(() => projId).toBe(`p${next}`)
    await idle()
  }
  const pages = async (name: string) => {
    const { id } = (await listProjects()).find((card) => card.name === name)!
    return (await getProject(id))!.lesson!.slides.length
  }
  const before = await pages('第 3 课')
  // Keeping the name 第 9 课 writes into the lesson's own record. The next call gives a new name, so
  // the page added to 第 3 课 goes into a second record and the old one keeps its count.
  await leave('第 9 课', 3)
  await leave('第 3 课 给三班', 5)
  const now = ['第 9 课', '第 3 课', '第 3 课 给三班']
  expect(await Promise.all(now.map(pages))).toEqual([before + 1, before, before + 1])
})

test('work that is again as it was saved needs no saving, but for terrain that came meanwhile', async () => {
  const says = (state: string) =>
    expect.poll(() => $('ptDirty').textContent, { timeout: 8000 }).toBe(state)
  const editAndUndo = async () => {
    addSlide()
    await nextEvent()
    expect($('ptDirty').textContent).not.toBe('已保存')
    undo()
  }
  expect(await projSave()).toBe(true)
  await editAndUndo()
  await says('已保存')
  // Undo takes back the page but not the terrain, so the saved project no longer has everything
  // and the state stops at the autosave.
  await load(ridge())
  await editAndUndo()
  await says('已自动保存')
})

test('a shared lesson has one record until somebody edits that', async () => {
  const old = { ...(await projSnapshot('共享')), madeFrom: undefined }
  const shared = { ...old, madeFrom: { author: 1 } }
  const records = async () => (await listProjects()).filter(({ name }) => name === '共享')
  const openAndSave = async (record: object) => {
    await restoreShared(record)
    expect(await projSave()).toBe(true)
    return records()
  }
  for (const record of [old, old, old]) expect(await openAndSave(record)).toHaveLength(1)
  // Clears the name, so that the count for lessons with `madeFrom` starts from zero.
  for (const { id } of await records()) await deleteProject(id)
  for (const record of [shared, shared, shared]) {
    expect(await openAndSave(record)).toHaveLength(1)
  }
  await restoreShared({ ...shared, madeFrom: { author: 2 } })
  // Nothing was saved since opening, yet the one record now bears author 2: an unedited record
  // gives way to the newly shared one. The array match also checks that there is just one.
  expect(await records()).toMatchObject([{ madeFrom: { author: 2 } }])
  addSlide()
  await projSave()
  // The edited record has to stay, so opening the shared lesson again adds a second one beside it.
  expect(await openAndSave(shared)).toHaveLength(2)
  // Lessons of one name say where they live, others needn't.
  await openLibrary()
  const saysPlace = (name: string) =>
    cards()
      .filter(({ title }) => title === name)
      .map((card) => readable(card).includes('只在项目库里'))
  // One answer per card: both 共享 cards name their place, while the single 第 7 课 doesn't.
  expect([saysPlace('共享'), saysPlace('第 7 课')]).toEqual([[true, true], [false]])
  key('Escape')
})
