/*
 * Feeds small workspaces from a table to `hasWork` and compares its answer with the expected one.
 * Each case replaces the slides and layers in the shared `LESSON` and `S`, and nothing puts them
 * back.
 */
import { expect, test } from 'vitest'
import { type Layer, makeLayer, S } from '../../core/state/state'
import { LESSON, type Page } from '../../lesson/records/state'
import { hasWork } from './changes'

const page = (more: object = {}): Page => ({ id: 'a', title: '一', deco: [], ...more })
/**
 * One annotation is enough, even without points: only the length of the list is looked at.
 */
const drawn = () => {
  const mark = { type: 'line' as const, pts: [], color: '#f00', w: 2 }
  return Object.assign(makeLayer(), { annotations: [mark] })
}
const place = { id: 'o', x: 0, y: 0, w: 1, h: 1 }
/**
 * With its default empty layer, this counts merely as an object in the outer page's `deco`.
 */
const inner = (layer = makeLayer()) => {
  return { ...place, type: 'page', title: '', deco: [], env: { layers: [layer], cur: 0 } }
}

/** What is worth a question before it goes. */
test.each([
  ['an empty page', [page()], makeLayer(), false],
  ['two empty pages', [page(), page()], makeLayer(), true],
  ['a text', [page({ deco: [{ ...place, type: 'text' }] })], makeLayer(), true],
  ['a model', [page({ type: 'model' })], makeLayer(), true],
  ['a drawing on the map', [page()], drawn(), true],
  ['a drawing on the map, without a lesson', [], drawn(), true],
  [
    'a drawing on the map of a page',
    [page({ env: { layers: [drawn()], cur: 0 } })],
    makeLayer(),
    true,
  ],
  ['a page inside a page', [page({ deco: [inner()] })], makeLayer(), true],
  ['nothing', [], makeLayer(), false],
] as [string, Page[], Layer, boolean][])('whether %s is work', (_, slides, layer, isWork) => {
  // Both are set for each case, so none inherits content from the one before.
  LESSON.slides = slides
  S.layers = [layer]
  expect(hasWork()).toBe(isWork)
})
