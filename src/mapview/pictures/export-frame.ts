import { settingsNow } from '../../core/state/layers'
import { type Layer, S } from '../../core/state/state'
import { intervalsOf, linedLands } from '../contours/land-seen'
import { FONT } from '../marks/style'
import { autoMapTitle } from '../view/map-name'
import { viewLayer } from '../view/view'

type Pen = CanvasRenderingContext2D

interface Words {
  size: number
  color: string
  weight?: number
  align?: CanvasTextAlign
  baseline?: CanvasTextBaseline
}

function setFont(pen: Pen, { weight = 400, size }: Words) {
  pen.font = `${weight} ${size}px ${FONT}`
}

function widthOf(pen: Pen, text: string, words: Words): number {
  setFont(pen, words)
  return pen.measureText(text).width
}

/** Writes a text with its upper left corner at a place, unless it says otherwise. */
function write(pen: Pen, text: string, x: number, y: number, words: Words) {
  setFont(pen, words)
  pen.textAlign = words.align ?? 'left'
  pen.textBaseline = words.baseline ?? 'top'
  pen.fillStyle = words.color
  pen.fillText(text, x, y)
}

/** A text on a plate of its own width. */
function writeTitle(pen: Pen, text: string, y: number, height: number, words: Words) {
  const width = widthOf(pen, text, words)
  pen.fillStyle = 'rgba(255,255,255,.93)'
  pen.fillRect(14, y, width + 20, height)
  write(pen, text, 24, y + height / 2, { ...words, baseline: 'middle' })
}

function subtitle({ dem }: Layer): string {
  if (S.view3d) {
    return `三维地形图 · 垂直夸张 ×${settingsNow().d3Exag.toFixed(1)}`
  }
  const source = `基于 DEM（${dem ? `${dem.cols}×${dem.rows}` : '—'}）`
  const intervals = intervalsOf(linedLands())
  return intervals ? `等高距 ${intervals} · ${source}· 矢量等高线` : source
}

/** Where north lies in the picture: radians from its top, clockwise. */
function northOf({ view3d, cam3d: { yaw, pitch } }: typeof S): number {
  return view3d ? Math.atan2(Math.sin(yaw), Math.sin(pitch) * Math.cos(yaw)) : 0
}

function drawNorth(pen: Pen, W: number) {
  const x = W - 40
  const y = 30
  pen.fillStyle = 'rgba(255,255,255,.92)'
  pen.beginPath()
  pen.arc(x, y, 20, 0, 2 * Math.PI)
  pen.roundRect(x - 8, y + 17, 16, 17, 5)
  pen.fill()
  pen.fillStyle = '#2b3440'
  pen.save()
  pen.translate(x, y)
  pen.rotate(northOf(S))
  pen.beginPath()
  pen.moveTo(0, -15)
  pen.lineTo(6, 8)
  pen.lineTo(0, 3)
  pen.lineTo(-6, 8)
  pen.fill()
  pen.restore()
  write(pen, 'N', x, y + 22, { size: 9.5, weight: 600, color: '#2b3440', align: 'center' })
}

/** Draws title, north arrow and frame around a map, in stage pixels. */
export function drawExportFrame(pen: Pen, W: number, H: number) {
  const layer = viewLayer()
  if (!layer) return
  pen.strokeStyle = '#2b3440'
  pen.lineWidth = 1.2
  pen.strokeRect(6, 6, W - 12, H - 12)
  writeTitle(pen, autoMapTitle(), 14, 30, { size: 15, weight: 600, color: '#1a2432' })
  writeTitle(pen, subtitle(layer), 48, 22, { size: 10.5, color: '#4a5768' })
  drawNorth(pen, W)
  // The 3D view has a legend of its own at that place.
  if (S.view3d || !layer.dem?.source) return
  const words: Words = { size: 9, color: '#6b7787', baseline: 'bottom' }
  write(pen, `数据来源：${layer.dem.source}`, 20, H - 12, words)
}
