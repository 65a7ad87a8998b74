import { affineBetween, geoLayerCount, IDENT_AFF, layerAffine } from './core/affine'
import { computeContours } from './core/contours'
import { cropToSelection } from './core/crop'
import { DEM } from './core/dem'
import { tolConfirm, tolPrompt } from './core/dialogs'
import { gcj02ToWgs84, wgs84ToGcj } from './core/geodesy'
import { layerG } from './core/layers'
import { fmt, fmtInt } from './core/numbers'
import { fetchChinaDEM } from './core/online-dem'
import { recompute, setDEM } from './core/pipeline'
import { computeShade } from './core/shade'
import { toggleSide } from './core/sides'
import { S } from './core/state'
import { computeViewshed } from './core/viewshed'
import { demToASCBlob, demToGeoTIFF } from './core/write-dem'
import { lessonEndTeach, lessonEnterPrep, lessonExitPrep, lessonStartTeach } from './lesson/modes'
import { lessonApply, lessonGo } from './lesson/pages'
import { activePage, LESSON } from './lesson/state'
import { buildVectorAnno } from './mapview/annotations'
import { draw3dTo, exportPNG } from './mapview/export-png'
import { draw2d, draw3d } from './mapview/frame'
import { splinePath } from './mapview/path-text'
import { drawPfChart, pfViewReset, pfYScale, pfZoomAt } from './mapview/profile-chart'
import { refreshProfile } from './mapview/profile-window'
import { clearAllSel, setTool, setView } from './mapview/tools'
import { scaleStrokesForExport } from './mapview/vector-picture'
import { shellHooks } from './shell/hooks'
import { d3Pick } from './terrain3d/pick'
import { setCurLayer } from './workbench/current-layer'
import { showHome } from './workbench/home'
import { renderLayerPanel } from './workbench/layer-panel'

/**
 * The names that stand on `window`: for the host's self-test, the start script of an exported
 * courseware and whoever measures the program from outside. The program itself imports.
 */
export function publish() {
  Object.assign(window, { S, fmt, fmtInt })
  Object.assign(window, { fetchChinaDEM, gcj02ToWgs84, wgs84ToGcj })
  Object.assign(window, { computeContours, computeShade, cropToSelection })
  Object.assign(window, { computeViewshed, DEM, demToASCBlob, demToGeoTIFF, recompute, setDEM })
  Object.assign(window, { affineBetween, geoLayerCount, IDENT_AFF, layerAffine, layerG })
  Object.assign(window, { buildVectorAnno, draw2d, draw3d, draw3dTo, d3Pick, splinePath })
  Object.assign(window, { clearAllSel, exportPNG, scaleStrokesForExport, setTool, setView })
  Object.assign(window, { drawPfChart, pfViewReset, pfYScale, pfZoomAt, refreshProfile })
  Object.assign(window, { renderLayerPanel, setCurLayer })
  Object.assign(window, { LESSON, activePage, lessonApply, lessonGo })
  Object.assign(window, { lessonEnterPrep, lessonExitPrep, lessonStartTeach, lessonEndTeach })
  Object.assign(window, { showHome, tolConfirm, tolPrompt, toggleSide, ...shellHooks })
}
