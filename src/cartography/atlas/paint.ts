/*
 * Draws the map from the state as one SVG group and swaps it into the page. The provinces come
 * first, then a raster below or over them, then either the parts of the province drilled into or
 * the lines, marks and names of the country. The pen carries the group and the kilometres of a
 * design pixel to each step, as the map is drawn in kilometres but type and line widths are given
 * in design pixels. Raster images and the clipped step lines outlive a drawing; the rest is made
 * anew.
 */
import { deb } from '../../core/basics/timing'
import { $, mk } from '../../core/markup/element'
import type { Box } from '../../core/state/records'
import { S } from '../../core/state/state'
import { cornerPath } from '../../mapview/marks/path-text'
import { bandOf, PLAIN } from './bands'
import { type BandRaster, CN_ATLAS, CN_ELEV, CN_PREC } from './base-data'
import { cnSmoothClip } from './country'
import { boxAt } from './label-box'
import { renderLegend, renderTitle } from './legend'
import { HU_COLOR, isohyetColor, STEP_COLOR } from './lines'
import { paintCities, paintProvinceNames, paintUnits } from './paint-names'
import { placeCities, placeProvinces, placeSteps, STEP_SIZE } from './place-names'
import { STEP_LINES } from './relief'
import { lineOnWhite, type Pen, path, write } from './scene'
import { isSeen, ST, V } from './state'
import { paintSubAreas } from './sub-areas'
import { designPixel } from './view-box'

const RASTERS = new Map<BandRaster, SVGImageElement>()

/** A picture of classes. It is made once: a new one would appear a moment after the map. */
function rasterImage(raster: BandRaster): SVGImageElement {
  const [x, y, width, height] = raster.rect
  const place = { x, y, width, height, preserveAspectRatio: 'none' }
  const image = RASTERS.get(raster) ?? mk('image', { href: raster.png, ...place })
  RASTERS.set(raster, image)
  return image
}

/** The picture of classes that is seen, if any. */
const seenRaster = () => (isSeen('elev') ? CN_ELEV : isSeen('band') ? CN_PREC : undefined)

/** Lies below the provinces, or over their colours and lets these through. */
function paintRaster({ scene }: Pen, raster: BandRaster) {
  const image = rasterImage(raster)
  const isOver = isSeen('popOn')
  image.classList.toggle('al-over', isOver)
  // Appending moves the one kept image out of the last scene; it lands above the provinces but
  // below what is painted later.
  if (isOver) scene.append(image)
  else scene.prepend(image)
}

function paintProvinces(pen: Pen, raster?: BandRaster) {
  const isThin = raster || ST.topic === 'climate'
  const border = isThin ? 'rgba(96,116,136,.5)' : '#fff'
  for (const { n, d, v } of CN_ATLAS.provinces) {
    const own = { class: 'al-p', 'data-p': n }
    if (V.drilled) {
      // The drilled province itself is left to paintSubAreas; the others stay as a faint ground
      // and keep their name in `data-p`.
      if (n !== V.drilled) path(pen, d, 0, { ...own, fill: PLAIN, 'fill-opacity': 0.09 })
      continue
    }
    // Without population colours the provinces aren't filled over a raster, as it lies beneath
    // them and would be hidden.
    const fill = isSeen('popOn') ? bandOf(v)[1] : raster ? 'none' : PLAIN
    const stroke = isSeen('prov') ? border : 'none'
    path(pen, d, isThin ? 0.85 : 1.1, { ...own, fill, stroke })
  }
}

let stepPaths: string[] | undefined

/** Path data of the boundaries between the steps, cut at the border once. */
function stepLines(): string[] {
  const runs = STEP_LINES.flatMap((line) => cnSmoothClip(line, 10))
  // Beyond a bend of the border a crumb of the line may lie inside again.
  const long = runs.filter(({ length }) => length > 5)
  return long.map(cornerPath)
}

function paintSteps(pen: Pen) {
  // Cutting tests the points of the curves against the provinces' rings, so the result is kept. It
  // is in kilometres and holds at any zoom; only the widths below depend on the pen.
  stepPaths ??= stepLines()
  for (const d of stepPaths) {
    lineOnWhite(pen, d, [7, 3.2], { stroke: STEP_COLOR, 'stroke-linecap': 'round', opacity: 0.85 })
  }
}

function paintIsohyets(pen: Pen) {
  const { px, scene } = pen
  for (const { mm, d } of CN_ATLAS.isohyets) {
    const dashes = `${11 * px} ${6.5 * px}`
    const own = { stroke: isohyetColor(mm), 'stroke-dasharray': dashes, 'stroke-linecap': 'round' }
    lineOnWhite(pen, d, [5.6, 2.8], { ...own, opacity: 0.96 })
  }
  // A second pass puts the numbers above all the isohyets, so no later one crosses a plate.
  for (const { mm, lb } of CN_ATLAS.isohyets) {
    for (const { x, y, a } of lb) {
      // Keeps the numbers from standing on their heads: 120° becomes -60°, and -100° becomes 80°.
      const turn = a > 90 ? a - 180 : a < -90 ? a + 180 : a
      const plate = mk('g', { transform: `translate(${x} ${y}) rotate(${turn})` }, scene)
      const [width, height] = [1.9 * 13 * px, 1.42 * 13 * px]
      const box = { x: -width / 2, y: -height / 2, width, height, rx: 3.5 * px }
      const stroke = { stroke: isohyetColor(mm), 'stroke-opacity': 0.35, 'stroke-width': 0.8 * px }
      mk('rect', { ...box, ...stroke, fill: '#fff', 'fill-opacity': 0.94 }, plate)
      const own = { fill: isohyetColor(mm) }
      // The plate's own group is the scene here, so the text is placed from the plate's middle and
      // turns with it.
      write({ scene: plate, px }, 'al-iso', String(mm), [0, 0.36 * 13 * px], 13, own)
    }
  }
}

function paintHuLine(pen: Pen) {
  const { px, scene } = pen
  const dashes = { 'stroke-dasharray': `${9 * px} ${6 * px}`, 'stroke-linecap': 'round' }
  lineOnWhite(pen, CN_ATLAS.hui, [4.62, 2.2], { ...dashes, stroke: HU_COLOR })
  const ends = [
    { name: '黑河', dx: 22, dy: -22 },
    { name: '腾冲', dx: -22, dy: 46 },
  ]
  // `ends` is matched by index, so it needs the order of `huiEnds` and an entry for each; the
  // shifts are in design pixels.
  CN_ATLAS.huiEnds.forEach(([cx, cy], n) => {
    const ring = { fill: HU_COLOR, stroke: '#0b2a33', 'stroke-width': 1.2 * px }
    mk('circle', { cx, cy, r: 5 * px, ...ring }, scene)
    mk('circle', { cx, cy, r: 1.8 * px, fill: '#0b2a33' }, scene)
    const { name, dx, dy } = ends[n]
    write(pen, 'al-end', name, [cx + dx * px, cy + dy * px], 24)
  })
}

/** What has its fixed place on the map: the names keep clear of it. */
function fixedBoxes(px: number): Box[] {
  const boxes: Box[] = []
  if (isSeen('units')) {
    for (const { text, at } of placeSteps()) {
      boxes.push(boxAt(at, text.length * STEP_SIZE * px, 1.3 * STEP_SIZE * px))
    }
  }
  if (isSeen('iso')) {
    const values = CN_ATLAS.isohyets.flatMap(({ lb }) => lb)
    boxes.push(...values.map(({ x, y }) => boxAt([x, y], 22 * px, 20 * px)))
  }
  return boxes
}

function paintCountry(pen: Pen) {
  path(pen, CN_ATLAS.outline, 1.5, { stroke: '#41556d' })
  // This list is shared and grows in order of precedence: fixed marks, dots and names of cities,
  // provinces, and last the terrain units in paintUnits. Whoever comes earlier has more room, so
  // another order would move names or drop other units. The painting below has an order of its
  // own, with the names of cities and provinces on top.
  const taken = fixedBoxes(pen.px)
  const cities = isSeen('city') ? placeCities(isSeen('name'), pen.px, taken) : []
  const withPeople = isSeen('popOn') || isSeen('city')
  const names = isSeen('name') ? placeProvinces(withPeople, pen.px, taken) : []
  if (isSeen('step')) paintSteps(pen)
  if (isSeen('units')) paintUnits(pen, taken)
  if (isSeen('iso')) paintIsohyets(pen)
  if (isSeen('hui')) paintHuLine(pen)
  if (isSeen('city')) paintCities(pen, cities)
  paintProvinceNames(pen, names)
}

/** Kilometres of a design pixel in the last drawing. */
let paintedPx = 0

/** Draws the map, its title and its legend anew from the state. */
export function paint() {
  if (!V.cur) return
  // Remembered so that paintZoomed can tell whether the scale has changed since.
  paintedPx = designPixel()
  const pen: Pen = { scene: mk('g'), px: paintedPx }
  const raster = seenRaster()
  paintProvinces(pen, raster)
  if (raster) paintRaster(pen, raster)
  if (V.drilled) paintSubAreas(pen)
  else paintCountry(pen)
  const svg = $('atlasSvg')
  svg.style.transform = ''
  svg.style.setProperty('--px', `${pen.px}px`)
  // The scene is built outside the page and swapped in whole, so a half-drawn map isn't seen.
  svg.replaceChildren(pen.scene)
  $('asBack').hidden = !V.drilled
  $('asTip').hidden = true
  renderTitle()
  renderLegend()
}

/** Gives type and lines their size again, and the names more room, after a zoom has come to rest. */
export const paintZoomed = deb(() => {
  // There is nothing to do where the atlas isn't shown, has no view yet, or was moved without a
  // change of scale.
  if (S.shown !== 'atlas' || !V.cur || designPixel() === paintedPx) return
  // Painting now would replace the scene in the middle of a drag, so it is put off again.
  if ($('atlasMap').matches('.dragging')) paintZoomed()
  else paint()
}, 200)
