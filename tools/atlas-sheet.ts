/*
 * Puts three maps on the page as soon as it loads: one shaded by population, then one over each
 * band picture. Each is a single SVG in the atlas's own units, where later shapes cover earlier
 * ones, so the names are drawn last.
 */
import { type BandRaster, CN_ATLAS, CN_ELEV, CN_PREC } from '../src/cartography/atlas/base-data'
import { h, mk } from '../src/core/markup/element'

const [x, y, width, height] = CN_ATLAS.viewBox
/**
 * Sizes follow the view's width: on a map 1150 pixels wide a unit is 1.15 pixels, so type of 13
 * units stands about 15 high.
 */
const unit = width / 1000

function drawNames(map: SVGElement) {
  for (const province of CN_ATLAS.provinces) {
    const text = { x: province.x, y: province.y + 5 * unit, 'font-size': 13 * unit }
    const label = mk('text', { ...text, 'text-anchor': 'middle', fill: '#2f3d4d' }, map)
    label.textContent = province.n.replace(/(维吾尔|壮族|回族)?自治区|特别行政区|省|市/, '')
  }
}

function drawIsohyets(map: SVGElement) {
  for (const { mm, d, lb } of CN_ATLAS.isohyets) {
    mk('path', { d, fill: 'none', stroke: '#a8206b', 'stroke-width': 2.5 * unit }, map)
    for (const { x, y, a } of lb) {
      // Keeps numbers from standing on their heads: 170 degrees becomes -10, the same slope read
      // from the other end.
      const turn = a > 90 ? a - 180 : a < -90 ? a + 180 : a
      const place = `translate(${x} ${y}) rotate(${turn})`
      const text = { transform: place, 'text-anchor': 'middle', 'font-size': 13 * unit }
      // This shift is in the turned frame, so it lifts the number off its line at any angle.
      mk('text', { ...text, fill: '#a8206b', y: -3 * unit }, map).textContent = String(mm)
    }
  }
}

/** China from the shipped data alone: over a picture of bands, or shaded by population. */
function mapOf(raster?: BandRaster): SVGElement {
  const map = mk('svg', { viewBox: `${x} ${y} ${width} ${height}`, width: 1150 })
  if (raster) {
    const [x, y, width, height] = raster.rect
    mk('image', { href: raster.png, x, y, width, height, preserveAspectRatio: 'none' }, map)
  }
  for (const { d, v } of CN_ATLAS.provinces) {
    // 5500 gives an opacity of 0.55; from 10450 up it is full.
    const fill = raster ? 'none' : `rgba(190, 80, 30, ${Math.min(1, v / 11000 + 0.05)})`
    mk('path', { d, fill, stroke: raster ? '#8a97a6' : '#fff', 'stroke-width': unit }, map)
  }
  const outline = { d: CN_ATLAS.outline, fill: 'none', stroke: '#41556d' }
  mk('path', { ...outline, 'stroke-width': 1.5 * unit, 'stroke-linejoin': 'round' }, map)
  if (raster === CN_PREC) drawIsohyets(map)
  if (!raster) {
    mk('path', { d: CN_ATLAS.hui, stroke: '#008c9e', 'stroke-width': 2 * unit }, map)
    for (const { x, y } of CN_ATLAS.cities) mk('circle', { cx: x, cy: y, r: 3 * unit }, map)
  }
  drawNames(map)
  return map
}

document.body.append(
  ...[undefined, CN_PREC, CN_ELEV].map((raster) => h('section', {}, mapOf(raster))),
)
