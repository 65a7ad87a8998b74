/*
 * Checks the shape library in an open workbench: what it inserts is drawn within its own box, and
 * selected shapes turn into another type and come back by undo. Each test adds a slide first,
 * since the second one compares the whole list of objects on the page.
 */
import { beforeAll, expect, test } from 'vitest'
import { openWorkbench } from '../../../test/workbench'
import { $ } from '../../core/markup/element'
import { addSlide } from '../../lesson/deck/pages'
import { renderObjects } from '../../lesson/page/draw-objects'
import { addObject } from '../../lesson/page/edit-objects'
import { selectObjects } from '../../lesson/page/selection'
import { newObjectId, type ShapeObject } from '../../lesson/records/objects'
import { slideObjects } from '../../lesson/records/state'
import { undoStep } from '../../mapview/undo/history'
import { changeShape, insertShape, shapeLibrary } from './shape-library'

beforeAll(openWorkbench)

test('every shape of the library stays inside its box', () => {
  addSlide()
  for (const key of Object.keys(shapeLibrary)) {
    // The keys come from the library itself, so the undefined that insertShape answers for an
    // unknown key can't occur.
    const { id, x, y, w, h } = insertShape(key)!
    renderObjects()
    const drawn = $('decoObjects').querySelector<SVGGElement>(`[data-obj="${id}"]`)!.getBBox()
    // Places are shares of a page of 960 by 540. Most outlines round their numbers to one decimal,
    // which the slack of 0.1 allows for.
    const [left, top] = [x * 960 - 0.1, y * 540 - 0.1]
    expect(drawn.width, key).toBeGreaterThan(60)
    expect([drawn.x >= left, drawn.y >= top], key).toEqual([true, true])
    expect(drawn.x + drawn.width, key).toBeLessThan((x + w) * 960 + 0.1)
    expect(drawn.y + drawn.height, key).toBeLessThan((y + h) * 540 + 0.1)
  }
})

test('selected rectangles become speech bubbles and back in one step each, look and place kept', () => {
  addSlide()
  const place = { x: 0.1, y: 0.2, w: 0.3, h: 0.2 }
  const red = { stroke: '#d94f2b', strokeWidth: 4, fill: 'none' }
  // It has neither kind nor look, so whatever shows up later was written by the change.
  const plain = { id: newObjectId(), type: 'shape', ...place } as const
  addObject<ShapeObject>({ ...plain })
  addObject<ShapeObject>({ ...plain, id: newObjectId(), fill: '#ffcc00', fillAlpha: 0.5 })
  selectObjects(slideObjects())
  // The second call finds nothing to change and records no undo step.
  expect([changeShape('bubble'), changeShape('bubble')]).toEqual([true, false])
  expect(slideObjects()).toMatchObject([
    { type: 'snode', kind: 'bubble', ...place, ...red },
    { type: 'snode', kind: 'bubble', fill: '#ffcc00', fillAlpha: 0.5 },
  ])
  changeShape('round')
  expect(slideObjects()[1]).toMatchObject({
    type: 'shape',
    kind: 'rect',
    radius: 14,
    fill: '#ffcc00',
  })
  // One step takes back the round rectangles, the other the bubbles, and the fields copied from
  // the presets go with them.
  undoStep()
  undoStep()
  expect(slideObjects()[0]).toEqual(plain)
})
