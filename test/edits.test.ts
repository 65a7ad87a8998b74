/*
 * Checks which actions count as edits, when the "edit" event is told, and that undo and redo step
 * through them one at a time. Commands and button presses change the shared state, and listeners
 * registered with on count or record what is announced. Announcements come a little after the
 * change, so the tests wait for nextEvent or idle before they look.
 */
import { beforeAll, expect, test } from 'vitest'
import { leaveAtlas } from '../src/cartography/atlas/atlas'
import { on } from '../src/core/joints/announce'
import { runCommand } from '../src/core/joints/commands'
import { $ } from '../src/core/markup/element'
import { curLayer } from '../src/core/state/layers'
import { S } from '../src/core/state/state'
import { lessonEndTeach, lessonStartTeach } from '../src/lesson/deck/modes'
import { addSlide, lessonGo } from '../src/lesson/deck/pages'
import { addObject } from '../src/lesson/page/edit-objects'
import { selectObjects } from '../src/lesson/page/selection'
import { newObjectId, type PageObject } from '../src/lesson/records/objects'
import { slideObjects } from '../src/lesson/records/state'
import { canUndo, clearHistory, pushUndo } from '../src/mapview/undo/history'
import { load, ridge } from './ridge'
import { enter, idle, nextEvent, openWorkbench, press, redo, undo } from './workbench'

beforeAll(openWorkbench)

const insertShape = () =>
  addObject({
    id: newObjectId(),
    type: 'shape',
    kind: 'rect',
    x: 0.1,
    y: 0.137,
    w: 0.2,
    h: 0.213,
  } as PageObject)

test('with the autosave off, the first shape is unsaved work at once', async () => {
  press('ptAuto')
  insertShape()
  // The mark is polled for, as it appears some time after the shape.
  await expect.poll(() => $('ptDirty').textContent).toBe('未保存')
  press('ptAuto')
})

test('another view of the page is an edit without an undo step, but not in class or by a turn to it', async () => {
  let edits = 0
  // The function that on returns ends the listening. It is called at the end, so later tests don't
  // add to this count.
  const end = on('edit', () => edits++)
  // Called without commands, ask just waits for announcements that are still due and gives the
  // count so far.
  const ask = async (...acts: string[]) => {
    for (const act of acts) runCommand(act)
    await nextEvent()
    return edits
  }
  clearHistory()
  // Asking for the view that is already shown adds nothing, so the count goes 1, 1, 2.
  expect([await ask('view3d'), await ask('view3d'), await ask('viewMap')]).toEqual([1, 1, 2])
  // Going to the atlas and leaving it again brings back the map, and the count stays at 2.
  runCommand('viewAtlas')
  leaveAtlas()
  expect([S.shown, await ask(), canUndo()]).toEqual(['map', 2, false])
  addSlide()
  await nextEvent()
  // Taken once the new page has been announced, so that this edit isn't blamed on the turn or the
  // class.
  const before = edits
  lessonGo(-1)
  lessonStartTeach()
  await ask('view2d')
  lessonEndTeach()
  // The view chosen in class is gone after it: the page shows its map again, and nothing was
  // counted.
  expect([S.shown, edits]).toEqual(['map', before])
  await ask('view2d')
  end()
})

test.each(['page-vcenter', 'anim-fade'])(
  '%s a second time is no edit: what was undone before can still be redone',
  async (act) => {
    const object = insertShape()
    await nextEvent()
    const run = async (command: string) => {
      // The object is picked anew by its id before each command, because copying and undoing can
      // change what is selected.
      selectObjects(slideObjects().filter(({ id }) => id === object.id))
      runCommand(command)
      await nextEvent()
    }
    const look = () => JSON.stringify(slideObjects())
    const before = look()
    await run(act)
    await run('objCopy')
    const copied = look()
    // Takes back the copy, not the first command. Repeating that command now changes nothing, so
    // the copy must still be there to redo.
    undo()
    await run(act)
    redo()
    expect(look()).toBe(copied)
    // Again the copy goes first. The repeated command leaves no step, and the next undo therefore
    // reaches the first command and restores the start.
    undo()
    await run(act)
    undo()
    expect(look()).toBe(before)
  },
)

test('an edit is told once, when it is made, also when its change comes a little later', async () => {
  await load(ridge())
  await idle()
  clearHistory()
  const layer = curLayer()!
  const heard: string[] = []
  const end = on('edit', () => heard.push(layer.name))
  const rename = async (...names: string[]) => {
    // The step is opened before the change, so that undo has the former name to return to.
    pushUndo()
    // As in another listener of the same event.
    await undefined
    for (const name of names) layer.name = name
    await nextEvent()
  }
  await rename('甲')
  // Ends with the name it began with, so nothing is told although the name changed in between.
  await rename('乙', '甲')
  expect(heard).toEqual(['甲'])
  undo()
  redo()
  end()
  // Undo and redo are told as well, each with the name it has put back.
  expect(heard).toEqual(['甲', '山脊', '甲'])
})

test('layers in another order and values of a panel are edits, and each is one step', async () => {
  const order = () =>
    [...document.querySelectorAll('#lyrList .lyr-name')].map((name) => name.textContent)
  const values = () => ['ctWidth', 'mapBaseOp'].map((id) => $<HTMLInputElement>(id).value)
  const now = () => [order(), values()]
  // Finds the button in the first row of the list.
  const row = (act: string) => document.querySelector<HTMLElement>(`#lyrList [data-row="${act}"]`)!
  const edits = [
    () => press('lyrAdd'),
    () => row('dn').click(),
    () => enter('ctWidth', '2.5'),
    () => enter('mapBaseOp', '40'),
    () => row('del').click(),
  ]
  const states = [now()]
  for (const edit of edits) {
    edit()
    // Waiting lets each edit settle into a step of its own before the next begins.
    await idle()
    // An edit that changed neither order nor values would make the walk back and forth below prove
    // nothing.
    expect(now()).not.toEqual(states.at(-1))
    states.push(now())
  }
  // Five edits give six states. Undo walks from the fifth back to the first, then redo from the
  // second up to the last.
  for (const before of states.slice(0, -1).reverse()) {
    undo()
    expect(now()).toEqual(before)
  }
  for (const after of states.slice(1)) {
    redo()
    expect(now()).toEqual(after)
  }
})
