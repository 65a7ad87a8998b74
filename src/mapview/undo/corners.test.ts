/*
 * Runs the undo and redo wrappers over a drawing of two corners. The calls below them are stubs
 * that only note their names, so `steps` tells when a press went past the corners to the history.
 */
import { beforeEach, expect, test } from 'vitest'
import type { Corners } from '../../core/state/records'
import { S } from '../../core/state/state'
import { canStepBack, cornerLists, cornersAfter, cornersBefore, setCorner } from './corners'

let line: Corners<string>
cornerLists.push(() => line as Corners)

const steps: string[] = []
const step = (name: string) => () => {
  steps.push(name)
  return true
}
const back = cornersBefore(step('undo'))
const forth = cornersAfter(step('redo'))

beforeEach(() => {
  S.shown = '3d'
  steps.length = 0
  // A new object each time: the first `setCorner` then drops what the module still remembers of
  // the last test's line.
  line = { pts: [], undone: [] }
  for (const corner of ['甲', '乙']) setCorner(line, corner)
})

const after = (...acts: (() => boolean)[]) =>
  acts.map((act) => {
    const isDone = act()
    // An empty string means a line without corners, 'nothing' a refused step.
    return isDone ? line.pts.join('') : 'nothing'
  })

test('corners go one by one and come back, before any edit does', () => {
  expect(after(back, forth, back, back)).toEqual(['甲', '甲乙', '甲', ''])
  expect(steps).toEqual([])
  expect([after(back), steps]).toEqual([[''], ['undo']])
})

test('another corner ends the way forward, and no edit is redone under what is drawn', () => {
  back()
  setCorner(line, '丙')
  // With 丙 drawn and nothing undone, redo answers false before it reaches the stub.
  expect([after(forth), line.pts, steps]).toEqual([['nothing'], ['甲', '丙'], []])
})

test('what is drawn on another page waits there', () => {
  // Any array other than `S.layers` counts as another page.
  line.page = []
  expect(canStepBack()).toBe(false)
  expect([after(back), steps]).toEqual([['甲乙'], ['undo']])
})
