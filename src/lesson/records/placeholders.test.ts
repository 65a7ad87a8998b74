import { expect, test } from 'vitest'
import type { PageObject } from './objects'
import { isPlaceholder, isUnfilled, NEW_TEXT, WORDS } from './placeholders'

const at = (x: number, more: object) =>
  ({ id: '', x, y: 0.2, w: 0.4, h: 0.4, ...more }) as PageObject
const label = at(0.2, { type: 'text', text: WORDS.picture, y: 0.35, w: 0.2, h: 0.1 })

test.each<[what: string, object: PageObject, isWaiting: boolean, isEmpty: boolean]>([
  ['the label for a picture', label, true, true],
  ['the dashed frame around it', at(0.1, { type: 'shape', dash: '6 4' }), true, true],
  ['a frame with a line of its own', at(0.1, { type: 'shape' }), false, false],
  ['a dashed circle', at(0.1, { type: 'shape', kind: 'ellipse', dash: '6 4' }), false, false],
  ['a dashed frame beside it', at(0.5, { type: 'shape', dash: '6 4' }), false, false],
  ['a title to be written', at(0.1, { type: 'text', text: WORDS.title }), true, true],
  ['a new text', at(0.1, { type: 'text', text: NEW_TEXT }), false, true],
  ['a text', at(0.1, { type: 'text', text: '黄河' }), false, false],
])('whether %s waits to be filled', (_, object, isWaiting, isEmpty) => {
  const page = [object, label]
  expect([isPlaceholder(object, page), isUnfilled(object, page)]).toEqual([isWaiting, isEmpty])
})
