/*
 * Types with real keys into the program's fields and checks when the text reaches the state, and
 * whether undo belongs to the field or to the program. A field's text stays its own until Enter,
 * saving, starting a class or leaving the field hands it over. Every test ends by leaving the
 * focused field, so no typing carries over to the next.
 */
import { afterEach, beforeAll, expect, test, vi } from 'vitest'
import { userEvent } from 'vitest/browser'
import { runCommand } from '../src/core/joints/commands'
import { curLayer } from '../src/core/state/layers'
import { S } from '../src/core/state/state'
import { LESSON, slideOf } from '../src/lesson/records/state'
import { takeWorkspace } from '../src/project/workspace/snapshot'
import { doublePress, idle, openWorkbench, press } from './workbench'

const find = (selector: string) => document.querySelector<HTMLElement>(selector)!

/** Real keys: only those make the browser undo what is typed, and tell a change. */
const type = (text: string) => userEvent.keyboard(text)
/**
 * In this notation "{Control>}" holds the key down and "{/Control}" lets it go.
 */
const UNDO = '{Control>}z{/Control}'
const REDO = '{Control>}y{/Control}'

/** Opens a field of the ribbon. */
function inRibbon(tab: string, id: string): HTMLInputElement {
  press(find(`[data-tab="${tab}"]`))
  const field = find(`#${id}`) as HTMLInputElement
  field.focus()
  // Selects the old text, so that typing replaces it instead of adding to it.
  field.select()
  return field
}

const openInterval = () => {
  runCommand('openCt')
  const field = find('#ctInterval') as HTMLInputElement
  field.focus()
  field.select()
  return field
}

const footer = () => LESSON.footerCfg?.text ?? ''

beforeAll(async () => {
  await openWorkbench()
  runCommand('sample')
  // The contours of the sample come some time after the command, and one of the rows below reads
  // their interval.
  await vi.waitUntil(() => S.contours, 20_000)
  await idle()
})

afterEach(() => (document.activeElement as HTMLElement).blur())

// Each row has a name, the way to open the field, the text to type, a reader for the value in the
// state and the value expected after Enter.
test.each<[string, () => void, string, () => unknown, unknown]>([
  ['页脚文字', () => inRibbon('insert', 'ptFootIn'), '第一课', footer, '第一课'],
  ['本页停留', () => inRibbon('anim', 'pptAutoSec'), '3', () => slideOf()!.autoSec ?? 0, 3],
  ['页面标题', () => press(find('[data-slide=rename]')), '地形', () => slideOf()!.title, '地形'],
  ['图层名称', () => doublePress(find('.lyr-name')), '山', () => curLayer()!.name, '山'],
  ['等高距', openInterval, '100', () => S.contours?.interval, 100],
])("%s: Enter takes it, and undo is then the program's", async (_, open, text, held, taken) => {
  const before = held()
  open()
  const field = document.activeElement as HTMLInputElement
  const shown = field.value
  await type(text)
  // Typing alone must not change the state yet.
  expect(held()).toBe(before)
  await type('{Enter}')
  await expect.poll(held).toBe(taken)
  // With the focus back on the page, the next Ctrl+Z reaches the program and not a field.
  expect(document.activeElement).toBe(document.body)
  await type(UNDO)
  await expect.poll(held).toBe(before)
  // Some fields are gone once they are left; those still on the page must show the old value
  // again.
  if (field.isConnected) await expect.poll(() => field.value).toBe(shown)
})

test('undo takes back typing, then edits, and never what was typed into a field that was left', async () => {
  const seconds = inRibbon('anim', 'pptAutoSec')
  await type('5{Enter}')
  const field = inRibbon('insert', 'ptFootIn')
  // This undo takes back the letter in the footer field and leaves the 5 seconds entered before.
  await type(`甲${UNDO}`)
  expect([field.value, slideOf()!.autoSec]).toEqual(['', 5])
  await type(REDO)
  expect(field.value).toBe('甲')
  // The first undo empties the field. The second finds no typing left there and takes back the
  // seconds, while the focus stays where it is.
  await type(UNDO + UNDO)
  await expect.poll(() => seconds.value).toBe('')
  expect([document.activeElement, slideOf()!.autoSec ?? 0, footer()]).toEqual([field, 0, ''])
})

test('what stands in a field is saved, and typing goes on', async () => {
  const field = inRibbon('insert', 'ptFootIn')
  await type('乙')
  // The snapshot includes the text still being typed, although the state itself doesn't have it
  // yet.
  expect(takeWorkspace().snapshot.lesson!.footer).toMatchObject({ text: '乙' })
  expect([field.value, footer()]).toEqual(['乙', ''])
  await type('{Control>}s{/Control}')
  await expect.poll(footer).toBe('乙')
  await type('{Escape}')
  await expect.poll(() => document.activeElement).toBe(field)
  // The letter is added behind the first, so neither saving nor Escape has selected or emptied the
  // text.
  await type('丙{Enter}')
  expect(footer()).toBe('乙丙')
})

test('in class Escape leaves the field, and then the class, which began with what was typed', async () => {
  inRibbon('anim', 'pptAutoSec')
  // F5 begins the class straight from the field, and the 30 must be taken over first.
  await type('30{F5}')
  expect([LESSON.mode, slideOf()!.autoSec]).toEqual(['teach', 30])
  runCommand('teachTools')
  openInterval()
  // The first Escape leaves the field and takes its 80; the class goes on until the second.
  await type('80{Escape}')
  expect(LESSON.mode).toBe('teach')
  await expect.poll(() => S.contours?.interval).toBe(80)
  await type('{Escape}')
  expect(LESSON.mode).toBe('prep')
})
