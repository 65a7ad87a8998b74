/*
 * Turns changed basemap settings into the `basemap` announcement, which redraws the map and brings
 * the status bar chip and the roads check box up to date. The chip keeps no state of its own: a
 * click on it is handed to the `bmFix` check box, and its look is read back from the settings.
 */
import { putSettings } from '../../core/input/panels'
import { announce, on } from '../../core/joints/announce'
import { redraw } from '../../core/joints/redraw'
import { $, setAttr, setText } from '../../core/markup/element'
import { settingsNow } from '../../core/state/layers'
import type { SettingId } from '../../core/state/settings'
import { S } from '../../core/state/state'
import { toast } from '../../core/windows/messages'
import { mapModeOn } from '../view/view'
import { resetMapView } from './basemap'
import { loadMissingTiles } from './load-tile'

const CHIP_ON =
  '底图纠偏已开：高德瓦片按 GCJ-02→WGS-84 换算后再摆，和 DEM 对齐。点一下关掉，偏移会立刻变大'
const CHIP_OFF = '底图纠偏已关：高德底图会整体向东偏 300~600 m（DEM 看着就偏西）。点一下打开'
const TOLD_ON =
  '底图纠偏已开：高德瓦片按 GCJ-02→WGS-84 摆位。如果画面里的地形还是向东偏，去「底图选项」点一次「DEM 纠偏」'
const TOLD_OFF =
  '底图纠偏已关：底图会整体向东偏（约 300~600 m）。只适合 DEM 和底图坐标本来就一致的情况'

/** The switch in the status bar says what the check box says. */
function renderChip() {
  const chip = $('psGcj')
  const { bmFix: isFixed } = settingsNow()
  setText(chip, `纠偏 ${isFixed ? '开' : '关'}`)
  chip.classList.toggle('on', isFixed)
  setAttr(chip, 'title', isFixed ? CHIP_ON : CHIP_OFF)
}

/** Terrain that hides the map below lets its roads and names show through. */
function letBasemapThrough() {
  // Full opacity, 1, drops to 0.8, while a chosen 0.9 stays as it is.
  if (settingsNow().baseOpacity > 0.98) putSettings({ baseOpacity: 0.8 })
}

function changeStyle() {
  const isShown = settingsNow().bmStyle !== 'none'
  // Comes before the announcement, so that the redraw finds the lowered opacity.
  if (isShown) letBasemapThrough()
  announce('basemap')
  // The style stays chosen; the user is only told why no map appears under terrain without
  // georeferencing.
  if (isShown && S.work && !S.work.geo) {
    toast('当前 DEM 没有经纬度配准信息，无法叠加地理底图', 3200, true)
  }
}

/** Roads lie over the satellite picture only: the street map has its own. */
function greyRoads() {
  $<HTMLInputElement>('bmRoadOn').disabled = settingsNow().bmStyle !== 'sat'
}

function changeCorrection() {
  announce('basemap')
  toast(settingsNow().bmFix ? TOLD_ON : TOLD_OFF, 4200)
}

function followSettings(ids: readonly SettingId[], isMade: boolean) {
  if (!isMade) return
  if (ids.includes('bmStyle')) changeStyle()
  if (ids.includes('bmFix')) changeCorrection()
  // One announcement serves both overlays, even if they change together.
  if (ids.includes('bmLabelOn') || ids.includes('bmRoadOn')) announce('basemap')
}

export function startBasemap() {
  if (mapModeOn()) resetMapView()
  on('settings', followSettings)
  $('psGcj').addEventListener('click', () => $('bmFix').click())
  on('basemap', redraw)
  window.addEventListener('online', loadMissingTiles)
  // Another layer or page can bring other settings without either check box being touched.
  for (const fact of ['basemap', 'layers', 'page'] as const) {
    on(fact, renderChip)
    on(fact, greyRoads)
  }
  // Sets the first state, before any of these facts is announced.
  greyRoads()
  renderChip()
}
