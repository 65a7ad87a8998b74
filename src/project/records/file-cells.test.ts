/*
 * Checks that drawings, view and profile keep their place on the ground when they pass from the
 * square cells of the map to the blocks of the terrain in a file and back. The terrain is in
 * degrees at 50° north, where the two grids differ clearly in width; on square terrain a missing
 * conversion could go unnoticed.
 */
import { beforeAll, expect, test } from 'vitest'
import { load } from '../../../test/ridge'
import { enter, openWorkbench } from '../../../test/workbench'
import { redraw } from '../../core/joints/redraw'
import { DEM } from '../../core/state/dem'
import { newLayer } from '../../core/state/layers'
import type { Annotation } from '../../core/state/records'
import { S } from '../../core/state/state'
import { projWipeAll } from '../dialogs/new-project'
import { projRestore } from '../workspace/restore'
import { projSnapshot } from '../workspace/snapshot'

beforeAll(openWorkbench)

/** A hill as terrain files have it: as many degrees across as down, at 50° north. */
function hill(): DEM {
  const [cols, rows] = [1300, 900]
  const data = Float32Array.from({ length: cols * rows }, (_, n) => {
    const away = Math.hypot((n % cols) - 650, Math.floor(n / cols) - 450)
    return Math.max(0, 600 - away)
  })
  // 1.3° over 1300 columns and 0.9° over 900 rows: 0.001° each way.
  const extent = { xll: 6, xur: 7.3, yll: 49.6, yur: 50.5 }
  return new DEM(cols, rows, data, { ...extent, cellSize: 111.32, inDegrees: true, name: '山' })
}

/** An arrow on the summit, in cells of the map. */
function arrow(): Annotation {
  const { cols, rows } = S.layers[0].work!
  const summit = { x: cols / 2, y: rows / 2 }
  return { type: 'arrow', pts: [{ x: 10, y: 10 }, summit], color: '#f00', w: 2 }
}

const tips = () => S.layers.map(({ annotations }) => annotations[0]?.pts[1])

test('projects have drawings in blocks of the terrain, the map in square cells', async () => {
  await load(hill())
  S.annotations.push(arrow())
  newLayer()
  redraw()
  S.annotations.push(arrow())
  const { cols, rows } = S.layers[0].work!
  // At 50.05° a degree across is about 0.642 times one down: 1300 × 0.642 gives 835 square
  // columns.
  expect([cols, rows]).toEqual([835, 900])

  const saved = JSON.parse(JSON.stringify(await projSnapshot()))
  for (const { annotations } of [...saved.layers, ...saved.lesson.slides[0].env.layers]) {
    // The file has blocks of two by two samples, 650 by 450, whose middle is (325, 225). The layer
    // without terrain uses them too.
    expect(annotations[0].pts[1]).toEqual({ x: 325, y: 225 })
  }
  const before = { ...S.view }
  projWipeAll()
  // As versions wrote it that didn't tell of cells in degrees.
  for (const grid of Object.values<{ inDegrees?: boolean }>(saved.demPool)) delete grid.inDegrees
  await projRestore(saved)
  expect(S.layers[0].work!.cols).toBe(cols)
  for (const tip of tips()) {
    expect([tip.x, tip.y]).toEqual([expect.closeTo(cols / 2, 6), expect.closeTo(rows / 2, 6)])
  }
  expect(S.view.x).toBeCloseTo(before.x, 6)
})

test('a saved profile lies where it was drawn, also on a coarser grid', async () => {
  await load(hill())
  // Fractions of the grid, read anew at each call, stay comparable when the number of cells
  // changes.
  const ends = () => {
    const { cols, rows } = S.work!
    const { ax, ay, bx, by } = S.profile!
    return [ax / cols, ay / rows, bx / cols, by / rows]
  }
  const reopen = async () => {
    const saved = JSON.parse(JSON.stringify(await projSnapshot()))
    projWipeAll()
    expect(S.profile).toBeUndefined()
    await projRestore(saved)
  }
  const { cols, rows } = S.work!
  S.profile = { ax: 0.1 * cols, ay: 0.2 * rows, bx: 0.7 * cols, by: 0.6 * rows }
  const drawn = ends().map((place) => expect.closeTo(place, 6))
  await reopen()
  expect(ends()).toEqual(drawn)
  enter('workRes', '512')
  // The coarser grid comes with a delay; saving earlier would test the old one again.
  await expect.poll(() => S.work!.rows).toBeLessThan(rows)
  await reopen()
  expect([S.work!.rows < rows, ends()]).toEqual([true, drawn])
})
