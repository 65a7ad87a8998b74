/*
 * Cuts a rectangle out of a DEM and keeps the panel for that rectangle up to date. cropToSelection
 * turns the layer's box from cells of the work grid into cells of the DEM, refuses what is missing
 * or too small, and hands the cut by cropDEM to runBusy; cutTerrain then puts the part into the
 * layer. The DEM first loaded stays in _original, from which showWholeTerrain brings it back.
 * syncBoxUI just reads S and rewrites the panel, so it has to run after a change of the box or the
 * terrain.
 */
import { clamp, fmt } from '../../core/basics/numbers'
import { redraw } from '../../core/joints/redraw'
import { $, h } from '../../core/markup/element'
import { DEM } from '../../core/state/dem'
import { curLayer } from '../../core/state/layers'
import type { Box, Extent, WorkGrid } from '../../core/state/records'
import { type Layer, S } from '../../core/state/state'
import { dropTip, tip, toast } from '../../core/windows/messages'
import { runBusy } from '../../core/work/busy'
import { cellPitch } from '../grid/affine'
import { type GroundSize, groundSize, ifAssumed, terrainSize } from '../grid/ground-size'
import { refusesTools } from '../layer/locked'
import { recompute } from '../layer/pipeline'
import { beforeOtherTerrain, cutTerrain } from '../layer/set-dem'

/** The part of a DEM that a box in its cells touches, at least 2 x 2 cells. */
export function cropDEM(dem: DEM, box: Box): DEM {
  // The start stays two cells short of the far edge, so that two cells are left to take. In 100
  // columns a box from 98.7 to 98.9 gives x = 98 and cols = 100 − 98 = 2. The DEM itself must have
  // at least two cells each way.
  const x = clamp(Math.floor(box.x0), 0, dem.cols - 2)
  const y = clamp(Math.floor(box.y0), 0, dem.rows - 2)
  const cols = clamp(Math.ceil(box.x1), x + 2, dem.cols) - x
  const rows = clamp(Math.ceil(box.y1), y + 2, dem.rows) - y
  const data = new Float32Array(cols * rows)
  for (let row = 0; row < rows; row++) {
    const start = (y + row) * dem.cols + x
    // subarray is a view on the old heights and set copies from it, so the part has heights of its
    // own.
    data.set(dem.data.subarray(start, start + cols), row * cols)
  }
  // The order matters: the new extent, origin and name replace those spread from the DEM. The
  // origin adds up, so a part cut at column 5 of a part cut at column 10 starts at column 15 of
  // the same grid.
  return new DEM(cols, rows, data, {
    ...dem,
    ...partExtent(dem, x, y, cols, rows),
    origin: { grid: dem.origin.grid, x: dem.origin.x + x, y: dem.origin.y + y },
    name: `${dem.name}（选区）`,
  })
}

/**
 * Rows count from the north, so both latitudes are measured down from yur. With a pitch of 0.001°,
 * x = 20 and 60 columns, a west edge of 118 becomes 118.02 and the east edge 118.08. Without a
 * place the result is empty and changes nothing when spread.
 */
function partExtent(dem: DEM, x: number, y: number, cols: number, rows: number): Partial<Extent> {
  const geo = dem.geoInfo()
  if (!geo) return {}
  const pitch = cellPitch({ cols: dem.cols, rows: dem.rows, geo })
  return {
    xll: geo.xll + x * pitch.x,
    xur: geo.xll + (x + cols) * pitch.x,
    yll: geo.yur - (y + rows) * pitch.y,
    yur: geo.yur - y * pitch.y,
  }
}

/** The box selection in cells of the DEM, its corners in order. */
function selectionInDem(box: Box, { step, stepX }: WorkGrid): Box {
  // A drag may end on either side of its start, hence the sorting. One work cell spans stepX
  // columns and step rows of the DEM, and the two may differ.
  return {
    x0: Math.min(box.x0, box.x1) * stepX,
    y0: Math.min(box.y0, box.y1) * step,
    x1: Math.max(box.x0, box.x1) * stepX,
    y1: Math.max(box.y0, box.y1) * step,
  }
}

/**
 * Counted in cells of the DEM, before cropDEM rounds the box outward.
 */
const LEAST_CELLS = 4

/** Crops the current layer to its box selection. False when that was refused, with a message. */
export function cropToSelection(): boolean {
  if (refusesTools()) return false
  const layer = curLayer()
  const refuse = (text: string, ms: number) => {
    toast(text, ms)
    return false
  }
  if (!layer?.dem || !layer.work) return refuse('请先载入 DEM 数据', 2400)
  if (!layer.boxSel) return refuse('请先点「① 框选区域」，再在图上拖出矩形', 2800)
  const box = selectionInDem(layer.boxSel, layer.work)
  const [width, height] = [box.x1 - box.x0, box.y1 - box.y0]
  if (Math.min(width, height) < LEAST_CELLS) {
    const size = `${Math.round(width)}×${Math.round(height)} 个 DEM 格网`
    return refuse(`选区太小（${size}），请拖一个更大的矩形`, 3000)
  }
  // Terrain, layer and box are settled here, so the work given to runBusy does not depend on what
  // is selected by the time it runs.
  const { dem } = layer
  const crop = () => {
    const part = cropDEM(dem, box)
    cutTerrain(layer, part)
    dropTip()
    toast(`已裁剪到选区：${part.name}（${part.cols}×${part.rows}）`)
  }
  runBusy('裁剪区域…', crop, '裁剪失败')
  // True tells that the cut was handed over, not that it succeeded.
  return true
}

/** Whether there is more of the terrain than the layer shows. A project holds that part alone. */
const isCut = ({ dem, _original }: Pick<Layer, 'dem' | '_original'>) =>
  !!dem && !!_original && dem !== _original

/** Shows the whole DEM again that was first loaded. */
export function showWholeTerrain() {
  const layer = curLayer()
  if (!layer || !isCut(layer) || refusesTools()) return
  beforeOtherTerrain()
  layer.dem = layer._original
  // The box counts in work cells of the part and would mark another place on the whole terrain.
  layer.boxSel = undefined
  recompute(true)
  toast('已恢复全域')
}

const bold = (text: string) => h('b', {}, text)

function sizeTexts({ width, height, area }: GroundSize): (Node | string)[] {
  const km = (metres: number) => `${fmt(metres / 1000, 2)} km`
  return [bold(km(width)), ' × ', bold(km(height)), `（${fmt(area / 1e6)} km²）${ifAssumed(S.dem)}`]
}

/** Brings the panel of the box selection in line with the current layer. */
export function syncBoxUI() {
  const status = $('boxStat')
  const { dem, work, boxSel: box } = S
  // These two follow the box alone, even while there is no work grid to measure it by.
  for (const id of ['btnCrop', 'btnClearBox']) $<HTMLButtonElement>(id).disabled = !box
  $<HTMLButtonElement>('btnFull').disabled = !isCut(S)
  $('btnPickBox').classList.toggle('on', S.tool === 'box')
  if (box && work) {
    status.replaceChildren(
      '已选定 ',
      ...sizeTexts(groundSize(work, box)),
      h('br'),
      '点「② 裁剪到此区域」完成裁剪，或重新点「①」重画。',
    )
  } else if (dem) {
    const extent = isCut(S) ? '已裁剪的部分' : '全域'
    status.replaceChildren(`当前范围：${extent} `, ...sizeTexts(terrainSize(dem)))
  } else status.replaceChildren('当前范围：全域')
}

/**
 * The box goes first, since syncBoxUI reads it to disable the buttons and change the text.
 */
function clearBox() {
  S.boxSel = undefined
  redraw()
  syncBoxUI()
  tip('已清除选区', 2000)
}

export function startCrop() {
  $('btnCrop').addEventListener('click', cropToSelection)
  $('btnClearBox').addEventListener('click', clearBox)
  $('btnFull').addEventListener('click', showWholeTerrain)
}
