/*
 * Defines the commands for data windows, files and the basemap as plain objects. Many of them do
 * no work of their own: they press a control that is already in the page or open a data window, so
 * that a button and its command take the same path. Functions such as `on`, `enabled` and `exists`
 * read the state when they are called, so their answers follow the current layer's settings.
 */
import alignSvg from 'lucide-static/icons/align-horizontal-justify-center.svg?raw'
import saveSvg from 'lucide-static/icons/download.svg?raw'
import openSvg from 'lucide-static/icons/file-up.svg?raw'
import terrainSvg from 'lucide-static/icons/globe.svg?raw'
import sourceSvg from 'lucide-static/icons/hard-drive-upload.svg?raw'
import datumSvg from 'lucide-static/icons/locate-fixed.svg?raw'
import noneSvg from 'lucide-static/icons/map-minus.svg?raw'
import basemapSvg from 'lucide-static/icons/map-plus.svg?raw'
import sampleSvg from 'lucide-static/icons/mountain-snow.svg?raw'
import toolsSvg from 'lucide-static/icons/pencil-ruler.svg?raw'
import streetSvg from 'lucide-static/icons/route.svg?raw'
import satelliteSvg from 'lucide-static/icons/satellite.svg?raw'
import settings3dSvg from 'lucide-static/icons/sliders-horizontal.svg?raw'
import contoursSvg from 'lucide-static/icons/spline.svg?raw'
import labelSvg from 'lucide-static/icons/tags.svg?raw'
import boundarySvg from 'lucide-static/icons/vector-square.svg?raw'
import roadSvg from 'lucide-static/icons/waypoints.svg?raw'
import { chooseInPanel } from '../core/input/panels'
import type { Command } from '../core/joints/commands'
import { hasDataWindow, openDataWindow } from '../core/joints/data-window'
import { $ } from '../core/markup/element'
import { settingsNow } from '../core/state/layers'
import { S } from '../core/state/state'
import { setView } from '../mapview/hand/tools'
import { pushUndo } from '../mapview/undo/history'

/** A command that opens a data window. */
function opens(key: string, act: string, label: string, title: string, icon: string): Command {
  // Asked at each call, not once while this list is built, so windows registered later are found
  // too.
  const exists = () => hasDataWindow(key)
  return { act, label, title, icon, opens: key, exists, run: () => openDataWindow(key) }
}

/** A command that chooses a basemap, as the list in the basemap options does. */
function basemap(style: string, act: string, label: string, icon: string): Command {
  // Compares the setting alone. It stays true while the map is hidden, which is why `on` below
  // checks `mapHidden` as well.
  const isOn = () => settingsNow().bmStyle === style
  const run = () => {
    // Chosen again, it still shows through the terrain.
    if (isOn()) pushUndo()
    chooseInPanel('bmStyle', style)
  }
  const title = `地理底图：${label}`
  // A blank page shows none.
  return { act, label, title, icon, run, on: () => !S.mapHidden && isOn(), needs: 'map' }
}

/** A command that switches a check box of the basemap options. */
function basemapSwitch(
  id: 'bmLabelOn' | 'bmRoadOn' | 'bmFix',
  label: string,
  icon: string,
): Command {
  // The one id serves as command name, element id and settings key, so all three have to stay the
  // same. Clicking the box lets its own listeners do the work.
  return { act: id, label, icon, run: () => $(id).click(), on: () => settingsNow()[id] }
}

const isSatellite = () => settingsNow().bmStyle === 'sat'

const roads = basemapSwitch('bmRoadOn', '路网叠加', roadSvg)
const roadSwitch: Command = {
  ...roads,
  enabled: isSatellite,
  whyNot: '只叠加在高德影像上；高德路网本身就有道路',
  // The setting can stay on under another basemap. With 'street' chosen and `bmRoadOn` true, the
  // button is still shown as off.
  on: () => isSatellite() && roads.on!(),
}

/** Where terrain and maps come from, and what is done with them. */
export const dataCommands: Command[] = [
  opens('src', 'openSrc', '数据源', '打开本地高程文件，或载入示例地形', sourceSvg),
  {
    act: 'sample',
    label: '示例地形',
    title: '载入山地示例地形（约 15 × 15 km）',
    icon: sampleSvg,
    // Does nothing if the page has no such preset.
    run: () => document.querySelector<HTMLElement>('.preset[data-preset="mountain"]')?.click(),
  },
  {
    act: 'openDEM',
    label: '导入 DEM',
    title: '打开 DEM 高程文件（Ctrl+O）',
    icon: openSvg,
    hint: 'Ctrl+O',
    // Browsers open the file picker only in answer to a user's action, so this shouldn't be put
    // off behind a long wait.
    run: () => $('fileInput').click(),
  },
  {
    act: 'openSHP',
    label: '导入 SHP',
    title: '导入 SHP 边界，按它裁剪地形',
    icon: boundarySvg,
    opens: 'shp',
    run() {
      openDataWindow('shp')
      $('shpInput').click()
    },
  },
  {
    act: 'saveDEM',
    label: '保存 DEM',
    title: '把当前 DEM 存到本地',
    icon: saveSvg,
    run: () => $('btnSaveDEM').click(),
    // Looked up at each call, so saving follows whether there is a DEM at the moment.
    enabled: () => !!S.dem,
    whyNot: '当前图层没有地形',
  },
  opens('cn', 'openCn', '地形', '地形：按行政区下载 DEM', terrainSvg),
  opens('ct', 'openCt', '等高线处理', '在数据里打开等高线处理', contoursSvg),
  opens('align', 'openAlign', '图层对齐', '把不同来源的图层按地面对齐', alignSvg),
  opens('tools', 'openTools', '制图工具', '剖面、裁切、标注、路线等工具', toolsSvg),
  opens('bm', 'openBm', '底图选项', '底图的全部选项与纠偏', basemapSvg),
  {
    ...opens('d3', 'openD3', '三维设置', '三维视图的高度、光照、等高线与配色', settings3dSvg),
    // On the flat map nobody sees what they change.
    run() {
      // This `run` replaces the one spread in from `opens`, so it has to open the window itself
      // before it turns to the 3D view.
      openDataWindow('d3')
      if (!S.view3d) setView('3d')
    },
    needs: 'map',
  },
]

/** The basemap's style and switches, as quick buttons. */
export const basemapCommands: Command[] = [
  basemap('none', 'bmNone', '不叠加', noneSvg),
  basemap('street', 'bmStreet', '高德路网', streetSvg),
  basemap('sat', 'bmSat', '高德影像', satelliteSvg),
  basemapSwitch('bmLabelOn', '地名标注', labelSvg),
  roadSwitch,
  basemapSwitch('bmFix', '底图纠偏', datumSvg),
]
