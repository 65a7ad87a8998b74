/*
 * Runs each reader on a held value and compares what it takes; `undefined` means that the value is
 * refused as a whole.
 */
import { expect, test } from 'vitest'
import {
  atMost,
  color,
  controls,
  listOf,
  name,
  number,
  pair,
  type Read,
  record,
} from './read-value'

/**
 * Only `x` is needed: '1' as a text loses the whole record, while a size of 99 is cut to 10, a
 * missing name becomes '' and `of`, which isn't named, passes unread.
 */
const place = record({ x: number }, { name, size: atMost(10), color })

// The same 'url(a)' is dropped under `bgColor`, whose name marks a colour, and kept as a text
// under `a`.
test.each<[string, Read, held: unknown, taken: unknown]>([
  ['a number', number, 2.5, 2.5],
  ['a number as a text', number, '2.5', undefined],
  ['what was no number', number, null, undefined],
  ['a corner with a height', pair, [1, 2, 3], [1, 2]],
  ['half a corner', pair, [1], undefined],
  ['a colour with a share', color, 'rgba(1, 2, 3, .5)', 'rgba(1, 2, 3, .5)'],
  ['an address in place of a colour', color, 'url(//example.org)', undefined],
  ['a list with faults', listOf(number), [1, 'x', null, 2], [1, 2]],
  ['a record in place of a list', listOf(number), { length: 1 }, undefined],
  [
    'controls',
    controls,
    { bgColor: 'url(a)', a: 'url(a)', b: false, c: 5 },
    { a: 'url(a)', b: false },
  ],
  [
    'a record with faults',
    place,
    { x: 1, size: 99, color: 5, of: [7] },
    { x: 1, name: '', size: 10, of: [7] },
  ],
  ['a record that lacks what it needs', place, { name: '山', x: '1' }, undefined],
  ['a list in place of a record', record({}), [1], undefined],
])('of %s a file brings what can be used', (_, read, held, taken) => {
  expect(read(held)).toEqual(taken)
})
