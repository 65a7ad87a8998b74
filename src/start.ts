import './app/app.css'
import './mapview/stage.css'
import { buildBase } from './core/base-raster'
import { startBusy } from './core/busy'
import { startClipPanel } from './core/clip-panel'
import { startContourPanel } from './core/contour-panel'
import { startCrop } from './core/crop'
import { openDataWindow } from './core/data-window'
import { dropLayers, startDrop } from './core/drop'
import { closeTopmost } from './core/escape'
import { startFailures } from './core/failures'
import { startHints } from './core/hints'
import { updateHud } from './core/hud'
import { keyLayers, pointerLayers, startInput } from './core/input'
import { syncLayerDom } from './core/layers'
import { reason, toast } from './core/messages'
import { startNumericFields } from './core/numeric-fields'
import { startOnlineDem } from './core/online-dem-panel'
import { pasteLayers, startPaste } from './core/paste'
import { chooseFirstExaggeration, terrainSteps } from './core/pipeline'
import { redraw } from './core/redraw'
import { startSampleTerrain } from './core/sample-terrain'
import { startSaveDem } from './core/save-dem'
import { startSourcePanel, terrainDrop } from './core/source-panel'
import { S } from './core/state'
import { startStatusPanels } from './core/status-panels'
import { startBackgrounds } from './lesson/backgrounds'
import { afterEdits, afterRun, deckPart } from './lesson/deck-history'
import { decoPaste, startDecoClipboard } from './lesson/deco-clipboard'
import { decoCommands, pageCommands } from './lesson/deco-commands'
import { dragKeys, startDecoDrag } from './lesson/deco-drag'
import { drawImage } from './lesson/deco-image'
import { decoKeys } from './lesson/deco-keys'
import { renderDecoLayer, startDecoLayer } from './lesson/deco-layer'
import { pasteHere } from './lesson/deco-menu'
import { pictureDrop, picturePaste, startDecoPictures } from './lesson/deco-pictures'
import { decoPointer, startDecoPointer } from './lesson/deco-pointer'
import { startDecoRibbon } from './lesson/deco-ribbon'
import { drawShape } from './lesson/deco-shape'
import { drawText } from './lesson/deco-text'
import {
  lessonEndTeach,
  lessonEnterPrep,
  lessonExitPrep,
  lessonStartTeach,
  prepareAfterHome,
  prepareFirst,
} from './lesson/modes'
import { DECO_DRAW } from './lesson/objects'
import { clearObjectSel, lessonApply, lessonEnterSub, renderSlideList } from './lesson/pages'
import { slideKeys, startSlideList, thenCards } from './lesson/slide-list'
import { newPageKey, startTeaching, startTeachKeys, teachKeys, teachMenu } from './lesson/teach'
import { teachCommands } from './lesson/teach-commands'
import { beforeTurn, startThumbs, thenPicture } from './lesson/thumbs'
import { losTool, observerTool, startAnalysisTools } from './mapview/analysis-tools'
import { eraseTool, shapeTool } from './mapview/annotate'
import { drawAnnotations } from './mapview/annotations'
import { renderBasemap } from './mapview/basemap'
import { startBasemap } from './mapview/basemap-panel'
import { boxTool, startBoxTool } from './mapview/box-tool'
import { renderLabels } from './mapview/contour-labels'
import { drawContours } from './mapview/contour-lines'
import { startDatum, terrainPlaces } from './mapview/datum'
import { draw3dTo } from './mapview/export-png'
import { findPin } from './mapview/find-pin'
import { showTerrain } from './mapview/fits'
import { draw2d, draw3d, framePainters, startFrames } from './mapview/frame'
import { gestureCommit, pushUndoRaw, redoStep, startHistory, undoStep } from './mapview/history'
import { mapKeys, undoKeys } from './mapview/keys'
import { placeLayerGroups } from './mapview/layer-groups'
import { queryTool, startPointQuery } from './mapview/point-query'
import { mapPointer, mapTools, menuAfterDrag, startPointer } from './mapview/pointer'
import { profileTool, startProfileWindow } from './mapview/profile-window'
import { placeDemRasters } from './mapview/rasters'
import { scaleBar } from './mapview/scale-bar'
import { renderScreenLayer, screenPainters } from './mapview/screen-layer'
import {
  boxMark,
  newSightMark,
  observerMark,
  profileMark,
  queryMark,
  sightMark,
} from './mapview/screen-marks'
import { startSightPanel } from './mapview/sight-panel'
import { textTool } from './mapview/text-input'
import { clearAllSel, setView, startTools } from './mapview/tools'
import { mapTouch, startTouch } from './mapview/touch'
import { historyParts } from './mapview/undo-map'
import { viewLayer } from './mapview/view'
import { projAutosave, startAutosave } from './project/autosave'
import { startChanges } from './project/changes'
import { afterReturn, coverAfterHome, startLastWorkspace } from './project/last-workspace'
import { startLibrary } from './project/library'
import { openProjectFromShell } from './project/open'
import { projectCommands, saveKey } from './project/project-commands'
import { startColumns } from './shell/columns'
import { startCommandButtons } from './shell/command-buttons'
import { showDataWindow, startDataWindows } from './shell/data-windows'
import { startPageFrame } from './shell/page-frame'
import { pageZoomKeys, startPageZoom } from './shell/page-zoom'
import { startRibbon } from './shell/ribbon'
import { startSaveMark, whileSwitchedOn } from './shell/save-mark'
import { startThemes } from './shell/themes'
import { startWindowButtons } from './shell/window-buttons'
import { annotations3d } from './terrain3d/annotations-3d'
import { drawTerrain } from './terrain3d/frame-3d'
import { legend } from './terrain3d/legend'
import { levelLabels } from './terrain3d/level-labels'
import { overlayPainters } from './terrain3d/overlay'
import { drawPicture } from './terrain3d/picture-3d'
import { menuAfterMove, startPointer3d, terrainPointer } from './terrain3d/pointer-3d'
import { frameTerrain, startFromFront, startSettings3d } from './terrain3d/settings-panel'
import { toolMarks3d } from './terrain3d/tool-marks'
import { aboutCommand, startVersionReminder } from './update/version-reminder'
import { startAlignPanel } from './workbench/align-panel'
import { startAnnoPanel } from './workbench/anno-panel'
import { firstPageForMap, startCanvasPages } from './workbench/canvas-pages'
import { commands } from './workbench/commands'
import { stageEntries, stageMenu } from './workbench/context-menu'
import { basemapCommands, dataCommands } from './workbench/data-commands'
import { guideKeys, startGuide } from './workbench/guide'
import { homeKeys, showHome, startHome, startPreparing } from './workbench/home'
import { layerOffsets } from './workbench/layer-offsets'
import { startLayerPanel } from './workbench/layer-panel'
import { mapCommands } from './workbench/map-commands'
import { siteCommands, startSiteLinks } from './workbench/site-links'
import { toolCommands } from './workbench/tool-commands'
import { startToolWindows } from './workbench/tool-windows'
import { tourCommand } from './workbench/tour'

/** What starts, in this order. Each module starts in its own guard. */
const modules: [name: string, start: () => void][] = [
  ['failures', startFailures],
  ['busy overlay', startBusy],
  ['numeric fields', startNumericFields],
  ['layers', syncLayerDom],
  ['input', startInput],
  ['columns', startColumns],
  ['page zoom', startPageZoom],
  ['page frame', startPageFrame],
  ['basemap', startBasemap],
  ['map frames', startFrames],
  ['terrain places', startDatum],
  ['pointer', startPointer],
  ['touch', startTouch],
  ['tools', startTools],
  ['history', startHistory],
  ['box selection', startBoxTool],
  ['analysis tools', startAnalysisTools],
  ['line of sight', startSightPanel],
  ['point query', startPointQuery],
  ['profile', startProfileWindow],
  ['3D settings', startSettings3d],
  ['3D pointer', startPointer3d],
  ['data windows', startDataWindows],
  ['layer panel', startLayerPanel],
  ['canvas pages', startCanvasPages],
  ['layer alignment', startAlignPanel],
  ['tool windows', startToolWindows],
  ['annotation panel', startAnnoPanel],
  ['guide', startGuide],
  ['page backgrounds', startBackgrounds],
  ['page objects', startDecoLayer],
  ['object drags', startDecoDrag],
  ['object pointer', startDecoPointer],
  ['copied objects', startDecoClipboard],
  ['pictures', startDecoPictures],
  ['look of texts', startDecoRibbon],
  ['slide list', startSlideList],
  ['page pictures', startThumbs],
  ['teaching', startTeaching],
  ['hints', startHints],
  ['command buttons', startCommandButtons],
  ['ribbon', startRibbon],
  ['save mark', startSaveMark],
  ['colour themes', startThemes],
  ['window buttons', startWindowButtons],
  ['home page', startHome],
  ['website', startSiteLinks],
  ['version reminder', startVersionReminder],
  ['drop', startDrop],
  ['paste', startPaste],
  ['data source', startSourcePanel],
  ['clipping', startClipPanel],
  ['online terrain', startOnlineDem],
  ['saving terrain', startSaveDem],
  ['sample terrain', startSampleTerrain],
  ['contour panel', startContourPanel],
  ['cropping', startCrop],
  ['status panels', startStatusPanels],
  ['changes', startChanges],
  ['project library', startLibrary],
  ['last workspace', startLastWorkspace],
  ['autosave', startAutosave],
  ['handed projects', openProjectFromShell],
]

/** Everything the user can have done by name. */
commands.push(
  ...mapCommands,
  ...toolCommands,
  ...dataCommands,
  ...basemapCommands,
  ...siteCommands,
  tourCommand,
  aboutCommand,
)
commands.push(...projectCommands, ...decoCommands, ...pageCommands, ...teachCommands)

openDataWindow.extend(() => showDataWindow)

redraw.extend(() => () => (S.view3d ? draw3d() : draw2d()))

draw3d.extend(() => drawTerrain)
draw3dTo.extend(() => drawPicture)
setView.extend(startFromFront, firstPageForMap)

/** What an undo step keeps beside the layers. The deck comes first: it shows the page of the step. */
historyParts.push(deckPart, terrainPlaces, layerOffsets)
for (const record of [pushUndoRaw, gestureCommit]) record.extend(afterRun)
for (const step of [undoStep, redoStep]) step.extend(afterEdits)

for (const draw of [draw2d, draw3d, renderDecoLayer]) draw.extend(thenPicture)
renderSlideList.extend(thenCards)

clearAllSel.extend(clearObjectSel)
lessonApply.extend(beforeTurn, afterEdits)
lessonEnterSub.extend(beforeTurn)
for (const change of [lessonEnterPrep, lessonExitPrep, lessonStartTeach, lessonEndTeach]) {
  change.extend(afterEdits)
}
showHome.extend(prepareAfterHome, coverAfterHome)
startPreparing.extend(prepareFirst)
lessonStartTeach.extend(afterReturn)
projAutosave.extend(whileSwitchedOn)
stageEntries.extend(pasteHere)

/** What draws each type of page object. */
Object.assign(DECO_DRAW, { text: drawText, shape: drawShape, img: drawImage })

/** What draws an exact frame of the map, in this order. */
framePainters.push(
  { name: 'terrain rasters', paint: placeDemRasters, ofMap: true },
  { name: 'basemap', paint: renderBasemap, ofMap: true },
  { name: 'contour lines', paint: drawContours, ofMap: true, rests: true },
  { name: 'elevation labels', paint: renderLabels, ofMap: true, rests: true },
  { name: 'annotations', paint: drawAnnotations },
  { name: 'layer groups', paint: placeLayerGroups },
  { name: 'screen layer', paint: renderScreenLayer },
  { name: 'scale and extent', paint: () => updateHud(viewLayer()?.work), moves: true },
)

/** The marks above the map in stage pixels, lowest first. */
screenPainters.push(
  scaleBar,
  boxMark,
  observerMark,
  sightMark,
  queryMark,
  newSightMark,
  profileMark,
  findPin,
)

/** What lies over the terrain of the 3D view, lowest first. */
overlayPainters.push(levelLabels, annotations3d, legend, ...toolMarks3d)

/** What follows when a layer has a new work grid and new contours, in this order. */
terrainSteps.push(
  { name: 'terrain raster', busy: '渲染地形底图…', run: (layer) => buildBase(layer) },
  { name: '3D exaggeration', run: chooseFirstExaggeration },
  { name: '3D camera', run: frameTerrain },
  { name: 'view', run: showTerrain },
)

/** What a press on the map does with each tool; tools that aren't named move the map. */
Object.assign(mapTools, {
  box: boxTool,
  query: queryTool,
  observer: observerTool,
  los: losTool,
  profile: profileTool,
  draw: shapeTool('draw'),
  line: shapeTool('line'),
  arrow: shapeTool('arrow'),
  rect: shapeTool('rect'),
  ellipse: shapeTool('ellipse'),
  text: textTool,
  erase: eraseTool,
})

/** Who hears a press on the stage first. */
pointerLayers.push(
  menuAfterDrag,
  menuAfterMove,
  teachMenu,
  decoPointer,
  stageMenu,
  mapTouch,
  mapPointer,
  terrainPointer,
)

/** Who hears a key first. */
keyLayers.push({
  name: 'escape',
  inFields: true,
  key: (event) => event.key === 'Escape' && closeTopmost(),
})
keyLayers.push(
  dragKeys,
  guideKeys,
  homeKeys,
  pageZoomKeys,
  undoKeys,
  saveKey,
  startTeachKeys,
  teachKeys,
  slideKeys,
  decoKeys,
  newPageKey,
  mapKeys,
)

/** Who is asked first about what is dropped on the stage, and about what is pasted. */
dropLayers.push(pictureDrop, terrainDrop)
pasteLayers.push(picturePaste, decoPaste)

export function start() {
  for (const [name, startModule] of modules) {
    try {
      startModule()
    } catch (error) {
      console.error(`"${name}" did not start`, error)
      toast(`初始化失败：${reason(error)}`, 9000, true)
    }
  }
}
