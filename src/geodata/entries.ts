import landSvg from 'lucide-static/icons/land-plot.svg?raw'
import boundarySvg from 'lucide-static/icons/vector-square.svg?raw'
import type { Command } from '../core/joints/commands'
import { openDataWindow } from '../core/joints/data-window'
import { S, type Tool } from '../core/state/state'
import type { MapTool } from '../mapview/hand/pointer'
import { startBorderPanel } from './borders/border-panel'
import { startBorderRows } from './borders/border-rows'
import { borders } from './borders/draw'
import { featureCommands, featureHits, featureModules, featureTools } from './features/entries'
import { landUse } from './land/draw'
import { startLand } from './land/land'
import { isLandOpen, startLandPanel, toggleLandPanel } from './land/land-panel'
import { landHits, newParcel } from './land/parcels'
import { startOnlinePanel } from './online/online-panel'
import { outlineMark, selectTool, startOutlines } from './outline/outlines'
import { findPin3d } from './place-search'
import { newRegion, newRegion3d } from './region'
import { routeHits } from './routes/route-hits'
import { newRouteMark, routeMarks } from './routes/route-marks'
import { routeCommand, routeTool, startRoutes } from './routes/route-tool'
import { newRoute } from './routes/routes'
import { newRoute3d } from './routes/routes-3d'

/** Rivers, roads, borders and land use on the map. */
export const geodataModules: Record<string, () => void> = {
  'outlines on the map': startOutlines,
  routes: startRoutes,
  'land use': startLand,
  'land-use panel': startLandPanel,
  'border panel': startBorderPanel,
  'border rows': startBorderRows,
  ...featureModules,
  'online data': startOnlinePanel,
}

export const geodataCommands: Command[] = [
  {
    act: 'openBoundary',
    label: '行政边界',
    title: '行政边界：省 / 市 / 县',
    icon: boundarySvg,
    opens: 'boundary',
    run: () => openDataWindow('boundary'),
  },
  routeCommand,
  {
    act: 'tLand',
    label: '用地类型',
    title: '用地类型：先选一个类型，再在图上依次点击围出地块。不用载入地形也能画',
    icon: landSvg,
    hint: '圈地块 / 命名',
    run: toggleLandPanel,
    on: isLandOpen,
    needs: 'map',
  },
  ...featureCommands,
]

/** What is drawn corner by corner: an area goes on before a route that waits. */
export const geodataOutlines = [newRegion, newParcel, newRoute]

/** The corners of these. */
export const geodataCorners = [
  () => S.symArea,
  () => (S.land.active ? S.land.pend : undefined),
  () => S.routePend,
]

/** What a press on the map does with the tools of this folder. */
export const geodataTools: Partial<Record<Tool, MapTool>> = {
  ...featureTools,
  select: selectTool,
  route: routeTool,
}

/** What can be taken hold of, topmost first. */
export const geodataHits = [...featureHits, routeHits, landHits]

/** What lies below the contours. */
export const groundPainters = [borders, landUse]

/** The marks of this folder in stage pixels, lowest first. */
export const geodataMarks = [routeMarks, newRouteMark, outlineMark]

/** The marks of the tools over the terrain of the 3D view. */
export const geodataTools3d = [newRoute3d, newRegion3d, findPin3d]
