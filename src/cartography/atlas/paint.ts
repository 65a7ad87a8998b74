import { deb } from '../../core/basics/timing'
import { $, mk } from '../../core/markup/element'
import type { Box } from '../../core/state/records'
import { S } from '../../core/state/state'
import { cornerPath } from '../../mapview/marks/path-text'
import { bandOf } from './bands'
import { type BandRaster, CN_ATLAS, CN_ELEV, CN_PREC } from './base-data'
import { cnSmoothClip } from './country'
import { boxAt } from './label-box'
import { renderLegend, renderTitle } from './legend'
import { paintCities, paintProvinceNames, paintUnits } from './paint-names'
import { placeCities, placeProvinces, placeSteps, STEP_SIZE } from './place-names'
import { STEP_LINES } from './relief'
import { lineOnWhite, type Pen, path, write } from './scene'
import { hasLayer, ST, V } from './state'
import { PLAIN, paintSubAreas } from './sub-areas'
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

/** The picture of classes below the provinces. */
function shownRaster(): BandRaster | undefined {
  if (V.drilled) return undefined
  return hasLayer('elev') ? CN_ELEV : hasLayer('band') ? CN_PREC : undefined
}

function paintProvinces(pen: Pen, raster?: BandRaster) {
  const isThin = raster || ST.topic === 'climate'
  const border = isThin ? 'rgba(96,116,136,.5)' : '#fff'
  for (const { n, d, v } of CN_ATLAS.provinces) {
    const own = { class: 'al-p', 'data-p': n }
    if (V.drilled) {
      if (n !== V.drilled) path(pen, d, 0, { ...own, fill: PLAIN, 'fill-opacity': 0.09 })
      continue
    }
    const fill = hasLayer('popOn') ? bandOf(v)[1] : raster ? 'none' : PLAIN
    const stroke = hasLayer('prov') ? border : 'none'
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
  stepPaths ??= stepLines()
  for (const d of stepPaths) {
    lineOnWhite(pen, d, [7, 3.2], { stroke: '#b02a5b', 'stroke-linecap': 'round', opacity: 0.85 })
  }
}

const ISOHYET_COLOR: Record<number, string> = {
  200: '#d1452f',
  400: '#e2871c',
  800: '#1f9d63',
  1600: '#1d6fd1',
}

function paintIsohyets(pen: Pen) {
  const { px, scene } = pen
  const colorOf = (mm: number) => (ST.topic === 'climate' ? '#a8206b' : ISOHYET_COLOR[mm])
  for (const { mm, d } of CN_ATLAS.isohyets) {
    const dashes = `${11 * px} ${6.5 * px}`
    const own = { stroke: colorOf(mm), 'stroke-dasharray': dashes, 'stroke-linecap': 'round' }
    lineOnWhite(pen, d, [5.6, 2.8], { ...own, opacity: 0.96 })
  }
  for (const { mm, lb } of CN_ATLAS.isohyets) {
    for (const { x, y, a } of lb) {
      const turn = a > 90 ? a - 180 : a < -90 ? a + 180 : a
      const plate = mk('g', { transform: `translate(${x} ${y}) rotate(${turn})` }, scene)
      const [width, height] = [1.9 * 13 * px, 1.42 * 13 * px]
      const box = { x: -width / 2, y: -height / 2, width, height, rx: 3.5 * px }
      const stroke = { stroke: colorOf(mm), 'stroke-opacity': 0.35, 'stroke-width': 0.8 * px }
      mk('rect', { ...box, ...stroke, fill: '#fff', 'fill-opacity': 0.94 }, plate)
      const own = { fill: colorOf(mm) }
      write({ scene: plate, px }, 'al-iso', String(mm), [0, 0.36 * 13 * px], 13, own)
    }
  }
}

function paintHuLine(pen: Pen) {
  const { px, scene } = pen
  const dashes = { 'stroke-dasharray': `${9 * px} ${6 * px}`, 'stroke-linecap': 'round' }
  lineOnWhite(pen, CN_ATLAS.hui, [4.62, 2.2], { ...dashes, stroke: '#00e5ff' })
  const ends = [
    { name: '黑河', dx: 22, dy: -22 },
    { name: '腾冲', dx: -22, dy: 46 },
  ]
  CN_ATLAS.huiEnds.forEach(([cx, cy], n) => {
    const ring = { fill: '#00e5ff', stroke: '#0b2a33', 'stroke-width': 1.2 * px }
    mk('circle', { cx, cy, r: 5 * px, ...ring }, scene)
    mk('circle', { cx, cy, r: 1.8 * px, fill: '#0b2a33' }, scene)
    const { name, dx, dy } = ends[n]
    write(pen, 'al-end', name, [cx + dx * px, cy + dy * px], 24)
  })
}

/** What has its fixed place on the map: the names keep clear of it. */
function fixedBoxes(px: number): Box[] {
  const boxes: Box[] = []
  if (hasLayer('units')) {
    for (const { text, at } of placeSteps()) {
      boxes.push(boxAt(at, text.length * STEP_SIZE * px, 1.3 * STEP_SIZE * px))
    }
  }
  if (hasLayer('iso')) {
    const values = CN_ATLAS.isohyets.flatMap(({ lb }) => lb)
    boxes.push(...values.map(({ x, y }) => boxAt([x, y], 22 * px, 20 * px)))
  }
  return boxes
}

function paintCountry(pen: Pen, raster?: BandRaster) {
  const withRain = hasLayer('popOn') && raster === CN_PREC
  if (withRain) {
    const rain = rasterImage(CN_PREC).cloneNode() as SVGImageElement
    rain.setAttribute('class', 'al-rain')
    pen.scene.append(rain)
  }
  path(pen, CN_ATLAS.outline, 1.5, { stroke: '#41556d' })
  const taken = fixedBoxes(pen.px)
  const cities = hasLayer('city') ? placeCities(hasLayer('name'), pen.px, taken) : []
  const withPeople = hasLayer('popOn') || hasLayer('city')
  const names = hasLayer('name') ? placeProvinces(withPeople, pen.px, taken) : []
  if (hasLayer('step')) paintSteps(pen)
  if (hasLayer('units')) paintUnits(pen, taken)
  if (hasLayer('iso')) paintIsohyets(pen)
  if (hasLayer('hui')) paintHuLine(pen)
  if (hasLayer('city')) paintCities(pen, cities)
  paintProvinceNames(pen, names)
}

/** Kilometres of a design pixel in the last drawing. */
let paintedPx = 0

/** Draws the map, its title and its legend anew from the state. */
export function paint() {
  if (!V.cur) return
  paintedPx = designPixel()
  const pen: Pen = { scene: mk('g'), px: paintedPx }
  const raster = shownRaster()
  if (raster) pen.scene.append(rasterImage(raster))
  paintProvinces(pen, raster)
  if (V.drilled) paintSubAreas(pen)
  else paintCountry(pen, raster)
  const svg = $('atlasSvg')
  svg.style.transform = ''
  svg.style.setProperty('--px', `${pen.px}px`)
  svg.replaceChildren(pen.scene)
  $('asBack').hidden = !V.drilled
  $('asTip').hidden = true
  renderTitle()
  renderLegend()
}

/** Gives type and lines their size again, and the names more room, after a zoom has come to rest. */
export const paintZoomed = deb(() => {
  if (S.shown !== 'atlas' || !V.cur || designPixel() === paintedPx) return
  if ($('atlasMap').matches('.dragging')) paintZoomed()
  else paint()
}, 200)
