/*
 * Lets the user load a boundary file, pick one of its areas and cut the current layer's terrain to
 * it. An import fills `S.shp` and `S.shpLabels` and lists the areas; clipping reads both by the
 * chosen option's index, so they must stay in the same order. Removing the boundary empties them
 * again.
 */
import { fmtInt } from '../../core/basics/numbers'
import { $, h } from '../../core/markup/element'
import type { DEM } from '../../core/state/dem'
import { curLayer } from '../../core/state/layers'
import type { Shapefile } from '../../core/state/records'
import { S } from '../../core/state/state'
import { reason, toast } from '../../core/windows/messages'
import { hideLoading, runBusy, showLoading } from '../../core/work/busy'
import { onFilesChosen } from '../../core/work/files'
import { refusesTools } from '../layer/locked'
import { cutTerrain } from '../layer/set-dem'
import { clipDEMByRings } from './clip'
import { type AttributeTable, featureLabels, parseDBF, parseShapefile } from './shapefile'

function describe({ feats, bbox: [west, south, east, north] }: Shapefile): [string, string] {
  // Degrees are guessed from size alone: 116 to 117 by 39 to 40 gets the sign, while an x of
  // 500,000 does not.
  const inDegrees = Math.max(Math.abs(west), Math.abs(east)) <= 180
  const unit = inDegrees && Math.max(Math.abs(south), Math.abs(north)) <= 90 ? '°E' : ''
  const range = `${west.toFixed(3)}~${east.toFixed(3)}${unit}`
  const match = S.dem?.geoInfo()
    ? 'DEM 为经纬度配准，将按经纬度对应。'
    : '当前 DEM 无地理配准信息，无法按边界裁剪。'
  return [`共 ${feats.length} 个面/线要素，范围 ${range}`, match]
}

/** The table only gives names: without it the areas are numbered. */
async function readTable(file: File | undefined): Promise<AttributeTable | null> {
  try {
    return file ? parseDBF(new Uint8Array(await file.arrayBuffer())) : null
  } catch {
    return null
  }
}

async function importBoundary(files: File[]) {
  const withEnding = (ending: string) =>
    files.find(({ name }) => name.toLowerCase().endsWith(ending))
  const main = withEnding('.shp')
  if (!main) return toast('请选择 .shp 文件（可同时选中 .dbf）', 3000)
  const busy = showLoading(`解析边界 ${main.name} …`)
  try {
    const shape = parseShapefile(new Uint8Array(await main.arrayBuffer()))
    // Labels and shape are set only after parsing and the wait for the table, with no pause
    // between them. A file that can't be parsed thus leaves the former boundary usable.
    S.shpLabels = featureLabels(shape.feats, await readTable(withEnding('.dbf')))
    S.shp = shape
    const options = S.shpLabels.map((label, n) => h('option', { value: n }, label))
    $('shpFeature').replaceChildren(...options)
    const [range, match] = describe(shape)
    $('shpStat').replaceChildren(range, h('br'), match)
    $('shpBox').hidden = false
    toast(`已载入边界：${shape.feats.length} 个要素`)
  } catch (error) {
    toast(`边界解析失败：${reason(error)}`, 4200, true)
  } finally {
    hideLoading(busy)
  }
}

/** What clipped terrains were cut from: the next area is cut from that, too. */
const uncut = new WeakMap<DEM, DEM>()

/** Cuts the current layer's terrain to the area that the list shows. */
function clipToShp() {
  if (refusesTools()) return
  const layer = curLayer()
  // After a cut to one area, a second area is again taken from the whole terrain; otherwise only
  // their overlap would be left.
  const whole = layer?.dem && (uncut.get(layer.dem) ?? layer.dem)
  if (!whole || !S.shp) return toast('请先导入 SHP 边界文件', 2600)
  const chosen = Number($<HTMLSelectElement>('shpFeature').value)
  const { rings } = S.shp.feats[chosen]
  // Layer, source and rings are settled before the work starts, so a later choice in the list
  // doesn't change which area is cut.
  const clip = () => {
    const { dem, inside } = clipDEMByRings(whole, rings, S.shpLabels[chosen])
    // Points to `whole`, not to the terrain just replaced, so one lookup finds the source after
    // any number of cuts.
    uncut.set(dem, whole)
    cutTerrain(layer, dem)
    toast(`已按边界裁剪：${dem.cols} × ${dem.rows} 格网，界内 ${fmtInt(inside)} 点`)
  }
  runBusy('按边界裁剪…', clip, '边界裁剪失败', 4200)
}

/**
 * Only the boundary goes; a terrain that was already clipped stays as it is.
 */
function removeBoundary() {
  S.shp = undefined
  S.shpLabels = []
  $('shpBox').hidden = true
  $('shpFeature').replaceChildren()
  toast('已移除边界')
}

/**
 * Looks the elements up at once, so the panel's markup must exist before the call.
 */
export function startClipPanel() {
  $('shpDrop').addEventListener('click', () => $('shpInput').click())
  onFilesChosen('shpInput', importBoundary)
  $('btnShpClip').addEventListener('click', clipToShp)
  $('btnShpClear').addEventListener('click', removeBoundary)
}
