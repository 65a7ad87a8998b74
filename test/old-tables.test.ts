/*
 * Restores a project whose slide holds three broken table records and checks that they come out
 * filled in, clamped or stripped, can be drawn, and are saved again in that form. The records go
 * into a copy of a real snapshot, so the project around them is complete.
 */
import { expect, test } from 'vitest'
import { $ } from '../src/core/markup/element'
import { addSlide } from '../src/lesson/deck/pages'
import { renderObjects } from '../src/lesson/page/draw-objects'
import { slideObjects } from '../src/lesson/records/state'
import type { TableObject } from '../src/objects/table/record'
import { projRestore } from '../src/project/workspace/restore'
import { projSnapshot } from '../src/project/workspace/snapshot'
import { openWorkbench } from './workbench'

test('old and damaged records are read, and nothing that leads outside stays', async () => {
  await openWorkbench()
  addSlide()
  const saved = JSON.parse(JSON.stringify(await projSnapshot()))
  const deco = [
    { type: 'table' },
    {
      type: 'table',
      w: 0.4,
      h: 0.2,
      rows: 0,
      cells: [['a'], null, [1, 2]],
      headBg: 'red',
      head: false,
    },
    {
      type: 'table',
      w: 0.4,
      h: 0.2,
      rows: 200,
      cols: 3,
      colW: [0, 0, 0],
      font: 30,
      headBg: 'red',
      tbStyle: { headFill: '', fill: 'url(//a.b)', font: '12px' },
      merge: [
        [0, 0, 0, 0],
        [2, 1, 1, 1],
        [0, 0, 9, 9],
        [0, 0, 1, 1],
        [1, 1, 2, 2],
      ],
      cellStyle: { '0,0': { fill: 'url(//a.b)' }, '1,1': { bold: true }, '9,9': { bold: true } },
    },
  ]
  saved.lesson.slides[saved.lesson.cur].deco = deco
  expect(await projRestore(saved)).toBe(true)
  const [empty, old, damaged] = slideObjects() as TableObject[]
  expect(empty).toMatchObject({ x: 0.3, y: 0.3, w: 0.4, h: 0.24, rows: 3, cols: 3 })
  // The size comes from the cells: three rows by one column, the length of the first row. The null
  // row becomes an empty text, and of [1, 2] only '1' stays.
  expect(old).toMatchObject({ rows: 3, cols: 1, cells: [['a'], [''], ['1']] })
  expect(old.tbStyle).toMatchObject({ head: false, headFill: 'red' })
  // One of the five merges stays. The others cover a single cell, run backwards, leave the three
  // columns, or overlap the one that is kept.
  expect(damaged).toMatchObject({ rows: 80, merge: [[0, 0, 1, 1]], cellStyle: { '1,1': {} } })
  expect(damaged.tbStyle).toMatchObject({ headFill: '#2E8B5E', fill: '#ffffff', font: 12 })
  renderObjects()
  const drawn = [...$('decoSvg').querySelectorAll('text')].map((text) => text.textContent)
  expect(drawn).toEqual(['a', '1'])
  expect((await projSnapshot())?.lesson?.slides[1].deco).toMatchObject(slideObjects())
})
