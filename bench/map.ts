/*
 * Measures drawing of contour lines at intervals of 50 and 10 m, then of 200 named symbols. For
 * each interval the terrain is computed anew and the view fitted, before a drag is timed and exact
 * redraws are compared with a bare canvas. That canvas copies the contours and the view at the
 * moment it is made, so it has to be made after both are settled. The symbols come last and thus
 * don't weigh on the contour measurements.
 */
import { mapObjects } from '../src/cartography/objects/map-objects'
import { putSettings } from '../src/core/input/panels'
import { $, h } from '../src/core/markup/element'
import { S } from '../src/core/state/state'
import { fitView } from '../src/mapview/hand/fits'
import { draw2d } from '../src/mapview/view/frame'
import { genTerrain } from '../src/terrain/files/sample-terrain'
import { computeTerrain } from '../src/terrain/layer/pipeline'
import { compare, time } from '../tools/bench-page'
import { DRAG_GOAL, drag, eachFrame, FRAMES, nextFrame, redrawExactly } from './support/frames'
import { openWith } from './support/workbench'

/** The same lines on a canvas of the same size, one path a level. */
function canvasPeer() {
  const { clientWidth: width, clientHeight: height } = $('cv2d')
  const canvas = h('canvas', { width, height, style: 'position:fixed;left:0;top:0' })
  const context = canvas.getContext('2d')!
  const paths = S.contours!.levels.map(({ seg }) => {
    const path = new Path2D()
    // A segment takes four numbers, the x and y of its start and of its end. The paths are built
    // here once, so the measured frames of the peer consist of stroking alone.
    for (let n = 0; n < seg.length; n += 4) {
      path.moveTo(seg[n], seg[n + 1])
      path.lineTo(seg[n + 2], seg[n + 3])
    }
    return path
  })
  const { x, y, k } = S.view
  return async () => {
    document.body.append(canvas)
    await eachFrame((n) => {
      // Clearing needs plain pixels. Under the transform of the last frame, the rectangle would
      // miss parts of the canvas.
      context.setTransform(1, 0, 0, 1, 0, 0)
      context.clearRect(0, 0, width, height)
      // Puts the centre of the view into the middle of the canvas. With a width of 1000, k = 2 and
      // x = 300, the shift is 500 - 600 = -100, and cell 300 lands on 2 × 300 - 100 = 500. Odd
      // frames stand three pixels further right.
      context.setTransform(k, 0, 0, k, width / 2 - x * k + 3 * (n % 2), height / 2 - y * k)
      context.strokeStyle = '#5a3a1a'
      context.globalAlpha = 0.82
      context.lineWidth = 1.1 / k
      context.lineCap = 'round'
      context.lineJoin = 'round'
      for (const path of paths) context.stroke(path)
    })
    canvas.remove()
  }
}

/** Named symbols all over the map. */
function placeSymbols(count: number) {
  const { cols, rows } = S.work!
  const types = ['school', 'hospital', 'pin', 'factory']
  // Rows follow each other evenly, while columns jump. With 200 symbols, number 6 stands in column
  // step 222 % 200 = 22. As 37 and 200 share no divisor, no column step comes twice.
  S.symbols = Array.from({ length: count }, (_, n) => ({
    sym: types[n % 4],
    name: `地点 ${n}`,
    color: '#d92b2b',
    x: ((n * 37) % count) * (cols / count),
    y: n * (rows / count),
  }))
}

/** What the symbols add to ten exact frames, with their layout. */
function drawSymbols() {
  for (let n = 0; n < 10; n++) {
    // Five steps to each side cancel out, so the view is back in place after ten.
    S.view.x += (n % 2 ? 3 : -3) / S.view.k
    mapObjects.paint({ W: S._W, H: S._H })
    // The answer isn't used. Asking for the box makes the browser lay out the names now, within
    // the measured time.
    $<HTMLElement & SVGGElement>('gObjects').getBBox()
  }
}

const layer = await openWith(genTerrain('mountain'), {})

for (const interval of [50, 10]) {
  putSettings({ ctInterval: interval })
  await computeTerrain(layer)
  fitView()
  await nextFrame()
  const title = `contours every ${interval} m`
  await time(`${title}, ${FRAMES} frames of a drag`, drag, DRAG_GOAL)
  await compare(`${title}, ${FRAMES} exact frames`, redrawExactly, canvasPeer(), 0.5, 3)
}

placeSymbols(200)
draw2d()
await time('200 named symbols in 10 exact frames', drawSymbols, 30)
