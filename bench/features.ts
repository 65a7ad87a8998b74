/*
 * Measures a map with 20,000 short roads: adding them, dragging with all in view, exact redraws
 * beside OpenLayers with the same lines, redraws at street scale, and records of the workspace.
 * The roads are made from the extent of the opened terrain, so a terrain with `geo` must be there
 * first. The steps build on each other: the roads added once stay for all later measurements, and
 * the change of scale comes after the comparison, whose peer fits its view to the whole net.
 */
import Feature from 'ol/Feature'
import LineString from 'ol/geom/LineString'
import VectorLayer from 'ol/layer/Vector'
import OlMap from 'ol/Map'
import { fromLonLat } from 'ol/proj'
import VectorSource from 'ol/source/Vector'
import Stroke from 'ol/style/Stroke'
import Style from 'ol/style/Style'
import View from 'ol/View'
import { $, h } from '../src/core/markup/element'
import { S } from '../src/core/state/state'
import { addFeatureLayer } from '../src/geodata/features/feature-layer'
import { addSlide } from '../src/lesson/deck/pages'
import { fitView } from '../src/mapview/hand/fits'
import { draw2d } from '../src/mapview/view/frame'
import { takeWorkspace } from '../src/project/workspace/snapshot'
import { genTerrain } from '../src/terrain/files/sample-terrain'
import { compare, longestBlock, time } from '../tools/bench-page'
import { DRAG_GOAL, drag, eachFrame, FRAMES, nextFrame, redrawExactly } from './support/frames'
import { openWith } from './support/workbench'

const COUNT = 20_000

/** A net of short streets that fills the terrain. */
function streets(): number[][] {
  const { xll, yll, xur, yur } = S.work!.geo!
  // Two streets belong to each square of the net, so 20,000 streets make 100 by 100 squares.
  const side = Math.sqrt(COUNT / 2)
  const [width, height] = [(xur - xll) / side, (yur - yll) / side]
  return Array.from({ length: COUNT }, (_, n) => {
    // Streets 404 and 405 share pair 202, which is column 2 of row 2. Both start from the same
    // corner and run along different sides of the square.
    const across = Math.floor(n / 2) % side
    const down = Math.floor(Math.floor(n / 2) / side)
    return Array.from({ length: 12 }, (_, step) => {
      // Twelve points go from 0 to 1 inclusive, so a street reaches the next square and the net
      // has no gaps along its lines. The result is a flat list of 24 numbers, x and y by turns.
      const along = step / 11
      // Adding `n` shifts the wave, so neighbouring streets bend differently.
      const bend = 0.12 * Math.sin(6 * along + n)
      const [x, y] = n % 2 ? [along, bend] : [bend, along]
      return [xll + (across + x) * width, yll + (down + y) * height]
    }).flat()
  })
}

/** The same streets in the vector layer of OpenLayers, with the same two lines each. */
function olPeer(lines: number[][]) {
  const { clientWidth: width, clientHeight: height } = $('cv2d')
  const style = `position:fixed;left:0;top:0;width:${width}px;height:${height}px;background:#fff`
  const target = h('div', { style })
  document.body.append(target)
  const features = lines.map((line) => {
    // Takes the flat list apart into pairs again and projects them, since a plain `View` works in
    // Web Mercator and not in degrees.
    const places = Array.from({ length: line.length / 2 }, (_, n) =>
      fromLonLat([line[2 * n], line[2 * n + 1]]),
    )
    return new Feature(new LineString(places))
  })
  // The styles are drawn in this order: a wide pale line, then a thin grey one on top.
  const strokes = [
    new Style({ stroke: new Stroke({ color: 'rgba(255,255,255,.77)', width: 2.8 }) }),
    new Style({ stroke: new Stroke({ color: '#c9ced6', width: 1 }) }),
  ]
  const source = new VectorSource({ features })
  const map = new OlMap({
    target,
    controls: [],
    layers: [new VectorLayer({ source, style: strokes })],
    view: new View(),
  })
  // The size is handed over, so the view is fitted here once, outside the measured runs.
  map.getView().fit(source.getExtent()!, { size: [width, height] })
  // The peer stands in the document just while it runs. Otherwise it would cover the map and could
  // take part in the frames of the other side.
  target.remove()
  return async () => {
    document.body.append(target)
    // The map was out of the document, so it has to read the size of its element again before it
    // draws.
    map.updateSize()
    const [x, y] = map.getView().getCenter()!
    // The resolution is map units per pixel, so the centre swings three pixels to either side of
    // where it was. The start is read anew in each run.
    const step = 3 * map.getView().getResolution()!
    await eachFrame((n) => {
      map.getView().setCenter([x + (n % 2 ? step : -step), y])
      // `renderSync` draws at once. Without it the drawing would be put off to a later frame.
      map.renderSync()
    })
    target.remove()
  }
}

await openWith(genTerrain('mountain'), {})
S.layers[0].sub = { ...S.layers[0].sub, ct: false }
const lines = streets()
fitView()
const roads = lines.map((coords) => ({ kind: 'cityroad', t: 'line' as const, name: '', coords }))
await longestBlock(`${COUNT} roads come onto the map`, () => addFeatureLayer('路', roads), 150)
await nextFrame()
await time(`all in view, ${FRAMES} frames of a drag`, drag, DRAG_GOAL)
await compare(`all in view, ${FRAMES} exact frames`, redrawExactly, olPeer(lines), 0.6, 3)
// Twelve times the scale around the same centre leaves a twelfth of the former width and height in
// view.
S.view = { ...S.view, k: 12 * S.view.k }
draw2d()
await time(`at street scale, ${FRAMES} exact frames`, redrawExactly, DRAG_GOAL)
await time('a record of one page', () => takeWorkspace(), 100)
// These pages come after the record of one page is measured, so the two records differ by them
// while the roads stay the same.
for (let n = 0; n < 9; n++) addSlide()
await time('a record of ten pages with the same roads', () => takeWorkspace(), 100)
