/*
 * Sends a large map through the whole way of a pupil's work against a test server: signing in,
 * packing, handing in and opening again. Terrain goes out in fewer samples, so the test compares
 * drawings and heights with the middle of whatever grid is loaded at that moment.
 */
import { beforeAll, expect, test } from 'vitest'
import { load } from '../../../test/ridge'
import { address, requests } from '../../../test/services/own-services'
import { openWorkbench } from '../../../test/workbench'
import { changeServer, trySignIn } from '../../core/outside/server'
import { DEM } from '../../core/state/dem'
import { newLayer } from '../../core/state/layers'
import { S } from '../../core/state/state'
import { projWipeAll } from '../../project/dialogs/new-project'
import { projName } from '../../project/workspace/current'
import { submitWork } from '../classes/hand-in'
import { loadWork } from './class-work'
import { MOST } from './payload'

beforeAll(async () => {
  await openWorkbench()
  await changeServer(`${address}/school/api`)
  const pupil = { code: 'G7X3K9', pin: '246810', name: '李小山', stud_no: '' }
  await trySignIn('/auth/student-login', pupil)
})

/** A hill in the middle, as terrain by region has it. */
function city(cols: number, rows: number): DEM {
  // Heights fall by 1 for each cell away from the middle. In a grid of 1000 by 1010 the sample at
  // column 500, row 505 is the peak, 900.
  const data = Float32Array.from({ length: cols * rows }, (_, n) => {
    return 900 - Math.hypot((n % cols) - cols / 2, Math.floor(n / cols) - rows / 2)
  })
  const extent = { xll: 106, xur: 106 + cols / 3000, yll: 29, yur: 29 + rows / 3000 }
  return new DEM(cols, rows, data, { ...extent, cellSize: 37, inDegrees: true, name: '市' })
}

/**
 * Worked out anew at each call, since the grid has fewer columns and rows after loading.
 */
const summit = () => ({ x: S.layers[0].work!.cols / 2, y: S.layers[0].work!.rows / 2 })

function drawArrow() {
  S.annotations.push({ type: 'arrow', pts: [{ x: 9, y: 9 }, summit()], color: '#f00', w: 2 })
}

test('a map too large for the server is handed in, and opens with its drawings in place', async () => {
  projWipeAll()
  await load(city(1000, 1010))
  drawArrow()
  newLayer()
  drawArrow()
  const sent = await submitWork({ class_id: 100, title: ' 山顶 ', kind: '别的' })
  expect(sent.isReduced).toBe(true)
  const { body } = (await requests('/contents')).findLast(({ method }) => method === 'POST')!
  const { payload, cover, title, kind } = JSON.parse(body)
  // The title comes back trimmed, and a kind that `KINDS` lacks becomes the map-making one.
  expect([payload.length <= MOST, title, kind]).toEqual([true, '山顶', '地图制图'])
  expect(cover).toMatch(/^data:image\/jpeg/)
  // Whoever opens it reads who made the map.
  expect(JSON.parse(payload).ui.mapAuthor).toBe('李小山')

  projWipeAll()
  await loadWork(sent.id, '山顶')
  // Titles of works name their pupils.
  expect(projName).toBe('')
  // Both layers hold an arrow to the summit, so each must have been scaled along with the terrain.
  for (const { annotations } of S.layers) {
    const [, tip] = annotations[0].pts
    expect(Math.abs(tip.x - summit().x)).toBeLessThan(0.1)
    expect(Math.abs(tip.y - summit().y)).toBeLessThan(0.1)
  }
  const { cols, data } = S.layers[0].work!
  const [x, y] = [summit().x, summit().y].map(Math.floor)
  // Above 896 allows a drop of less than 4 from the peak.
  expect(data![y * cols + x]).toBeGreaterThan(896)
})
