import viewSvg from 'lucide-static/icons/map-pinned.svg?raw'
import panelSvg from 'lucide-static/icons/notebook-pen.svg?raw'
import type { Command } from '../core/commands'
import { S } from '../core/state'
import type { FramePainter } from '../mapview/frame'
import { setView } from '../mapview/tools'
import { fxBar, startFxBar } from './around/bar'
import { aroundMap } from './around/draw'
import { legendPainter, startLegendBox } from './legend/legend-box'
import { startMapPanel } from './map-panel'
import { openMapPanel, startMapView } from './map-view'

/** Finished maps: what stands on and around them, and the atlas. */
export const cartographyModules: Record<string, () => void> = {
  'legend box': startLegendBox,
  'controls of the sheet': startFxBar,
  'map panel': startMapPanel,
  'cartography view': startMapView,
}

export const cartographyPainters: FramePainter[] = [legendPainter, aroundMap, fxBar]

export const cartographyCommands: Command[] = [
  {
    act: 'viewMap',
    label: '制图',
    title: '制图：给地图配上图名、图例、比例尺和经纬度，导出成图',
    icon: viewSvg,
    run: () => setView('map'),
    on: () => S.mapMode,
  },
  {
    act: 'openMap',
    label: '制图设置',
    title: '制图设置：图名、图例、图廓等图面要素',
    icon: panelSvg,
    opens: 'map',
    run: openMapPanel,
  },
]
