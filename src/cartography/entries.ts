/*
 * Gathers what the rest of the program needs for map making: start functions by name, frame
 * painters and commands. Loading it calls none of the start functions; they are only listed, for a
 * caller to run. The commands written out here keep no state of their own: where they have an
 * `on`, it reads the shared `S` whenever asked, so it follows changes made elsewhere.
 */
import markSvg from 'lucide-static/icons/map-pin.svg?raw'
import viewSvg from 'lucide-static/icons/map-pinned.svg?raw'
import panelSvg from 'lucide-static/icons/notebook-pen.svg?raw'
import type { Command } from '../core/joints/commands'
import { S } from '../core/state/state'
import { setView } from '../mapview/hand/tools'
import type { FramePainter } from '../mapview/view/frame'
import { fxBar, startFxBar } from './around/bar'
import { aroundMap } from './around/draw'
import { atlasCommand, startAtlas } from './atlas/atlas'
import { legendPainter, startLegendBox } from './legend/legend-box'
import { startMapPanel } from './map-panel'
import { openMapPanel, startMapView } from './map-view'
import { startSelection } from './objects/hits'
import { mapObjects } from './objects/map-objects'
import { startNameBox } from './objects/name-box'
import { startObjectBox } from './objects/object-box'
import { startPinPane } from './objects/pin-pane'
import { chooseMark, startSymbolPanel } from './objects/symbol-panel'

/** Finished maps: what stands on and around them, and the atlas. */
export const cartographyModules: Record<string, () => void> = {
  'selected things': startSelection,
  'name box': startNameBox,
  'symbol panel': startSymbolPanel,
  'pin pane': startPinPane,
  'object box': startObjectBox,
  'legend box': startLegendBox,
  'controls of the sheet': startFxBar,
  'map panel': startMapPanel,
  'cartography view': startMapView,
  atlas: startAtlas,
}

/** What the map shows of all this. The controls look where the sheet has put its things. */
export const cartographyPainters: FramePainter[] = [mapObjects, legendPainter, aroundMap, fxBar]

export const cartographyCommands: Command[] = [
  {
    act: 'viewMap',
    label: '制图',
    title: '制图：给地图配上图名、图例、比例尺和经纬度，导出成图',
    icon: viewSvg,
    // Wrapped so that `setView` gets just 'map', whatever `run` is called with.
    run: () => setView('map'),
    // Both flags count: with `mapMode` and `mapHidden` both true this answers false, though the
    // mode itself stays set.
    on: () => S.mapMode && !S.mapHidden,
    needs: 'map',
  },
  {
    act: 'openMap',
    label: '制图设置',
    title: '制图设置：图名、图例、图廓、符号等图面要素',
    icon: panelSvg,
    opens: 'map',
    run: openMapPanel,
    needs: 'map',
  },
  {
    act: 'tMark',
    label: '高度标记',
    title: '高度标记：点击等高线，在那里标上高程',
    icon: markSvg,
    run: chooseMark,
    // Goes by the tool now set in `S`, so choosing another one turns this off without a call from
    // here.
    on: () => S.tool === 'mark',
    needs: 'terrain',
  },
  atlasCommand,
]
