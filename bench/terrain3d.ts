/*
 * Measures the 3D view of a generated mountain: first building the model and its mesh, then
 * turning the camera with an arrow, an observer and a profile on the map. These marks are set
 * before the switch to 3D, so that the measured frames include them.
 */
import { S } from '../src/core/state/state'
import { setView } from '../src/mapview/hand/tools'
import { draw3d } from '../src/mapview/view/frame'
import { genTerrain } from '../src/terrain/files/sample-terrain'
import { buildMesh } from '../src/terrain3d/mesh'
import { build3dGrid, d3Grid, d3Work } from '../src/terrain3d/terrain-grid'
import { time } from '../tools/bench-page'
import { openWith } from './support/workbench'

const layer = await openWith(genTerrain('mountain', 2048), { workRes: 2048 })
await time('model and mesh of 2048²', () => buildMesh(build3dGrid(d3Work()!, 3)), 60)

const [from, to] = [
  { x: 400, y: 300 },
  { x: 900, y: 800 },
]
layer.annotations = [{ type: 'arrow', color: '#d92b2b', w: 3, pts: [from, to] }]
layer.observer = from
layer.profile = { ax: from.x, ay: from.y, bx: to.x, by: to.y }
setView('3d')

/** So many frames make one measurement. */
const FRAMES = 50

/** The page's own share of a turn: the graphics process draws meanwhile. */
function turn() {
  for (let n = 0; n < FRAMES; n++) {
    S.cam3d.yaw += 0.05
    draw3d()
  }
}

/**
 * Turning should only move the camera. An unchanged revision after the measurement shows that the
 * frames reused one model; otherwise their times would include building it.
 */
const revision = d3Grid()!.revision
await time(`${FRAMES} frames of a turn, labels and marks included`, turn, 4 * FRAMES)
if (d3Grid()!.revision !== revision) console.error('  the model was built anew while it turned')
