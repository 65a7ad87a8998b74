/*
 * Sends one generated terrain through `setDEM` and `recompute`, and compares what they leave in
 * the shared state `S` with fixed numbers.
 */
import { beforeAll, expect, test } from 'vitest'
import { openWorkbench } from '../../test/workbench'
import { recompute, setDEM } from './pipeline'
import { genTerrain } from './sample-terrain'
import { S } from './state'

beforeAll(openWorkbench)

test('the sample terrain has the heights and the lines that it promises', async () => {
  setDEM(genTerrain('mountain'))
  await recompute()
  const { dem, work, contours } = S
  expect([dem!.cols, dem!.rows, dem!.cellSize]).toEqual([512, 512, 30])
  expect(work!.min).toBeCloseTo(316.55, 1)
  expect(work!.max).toBeCloseTo(1496.12, 1)
  expect(contours!.interval).toBe(50)
  // Levels that got no segments don't count: 400 to 1250 in steps of 50 makes 18.
  const live = contours!.levels.filter((level) => level.seg.length)
  expect([live.length, live[0].elev, live.at(-1)!.elev]).toEqual([18, 400, 1250])
  expect(S.baseCanvas!.width).toBe(512)
})
