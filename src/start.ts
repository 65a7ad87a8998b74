import './styles.css'
import { coveredBySheet } from './cartography/around/covered'
import { sheetHits } from './cartography/around/edit'
import { pictureLegend } from './cartography/around/map-legend'
import { sheetPart } from './cartography/around/settings'
import { belowSheet, sheetDrop, sheetPointer } from './cartography/around/window'
import {
  atlasKeys,
  atlasPointer,
  atlasTakes,
  leaveAtlas,
  showAtlas,
} from './cartography/atlas/atlas'
import { cartographyCommands, cartographyModules, cartographyPainters } from './cartography/entries'
import { legendParts, ownLegendParts } from './cartography/legend/parts'
import { fitIntoFrame } from './cartography/map-view'
import { areaHits, objectHits } from './cartography/objects/hits'
import { mapObjects3d } from './cartography/objects/marks-3d'
import { putAwayFirst, symbolDrop } from './cartography/objects/place'
import { regionOutline } from './cartography/objects/symbol-panel'
import { placingTools } from './cartography/objects/tools'
import { legendPlaces, mapTitlePlaces, scaleBarPlaces } from './cartography/places'
import { toMapWorkspace } from './cloud/account/student-edition'
import { withLostAnswer } from './cloud/classes/hand-in'
import { cloudCommands, cloudModules } from './cloud/entries'
import { coreModules } from './core/entries'
import { advisers } from './core/input/brought'
import { escapeKey } from './core/input/escape'
import { fieldKeys } from './core/input/field-keys'
import { copyHandlers, dropHandlers, pasteHandlers } from './core/input/incoming'
import { keyHandlers, pointerHandlers } from './core/input/input'
import { commands, runCommand, whereSeen } from './core/joints/commands'
import { openDataWindow } from './core/joints/data-window'
import { redraw } from './core/joints/redraw'
import { $ } from './core/markup/element'
import { makeWayFor } from './core/outside/server'
import { elsewhere } from './core/state/easel'
import { S } from './core/state/state'
import { barPlaces } from './core/windows/bars'
import { startHints } from './core/windows/hints'
import { elementsOnPage, whereIs } from './core/windows/in-sight'
import { reason, toast } from './core/windows/messages'
import { actOn } from './core/work/landing'
import { thenBars } from './editing/bars'
import { objectCopy, objectPaste, withCopied } from './editing/clipboard'
import { dragKeys } from './editing/drag'
import { editingCommands, editingModules } from './editing/entries'
import { thenFields } from './editing/fields/fields'
import { thenProperties } from './editing/fields/properties'
import { makeGroup } from './editing/group'
import { captionPlace, lessonName } from './editing/handout/handout'
import { objectKeys } from './editing/keys'
import { thenMarks } from './editing/marks'
import { marqueeKeys } from './editing/marquee'
import { thenObjectList } from './editing/object-list'
import { objectEntries, pasteHere } from './editing/object-menu'
import { objectPointer } from './editing/pointer'
import { embedCommands, embedKinds, embedModules, embedWindows } from './embeds/entries'
import { innerKeys } from './embeds/inner/exit-bar'
import { keptPresses } from './embeds/models/kept-presses'
import { modelButtons } from './embeds/models/keys'
import { thenCopies } from './embeds/models/live-copies'
import { withModelCard } from './embeds/models/model-pages'
import { windowPointer, windowTouch } from './embeds/windows/inside'
import { thenWindows, windowKinds, withTheirMaps, withWindows } from './embeds/windows/windows'
import { withBorderLists } from './geodata/borders/border-panel'
import {
  geodataCommands,
  geodataCorners,
  geodataHits,
  geodataMarks,
  geodataModules,
  geodataOutlines,
  geodataTools,
  geodataTools3d,
  groundPainters,
} from './geodata/entries'
import {
  featurePainters,
  featureRows,
  featureSource,
  takenByFeatures,
} from './geodata/features/entries'
import { landPart } from './geodata/land/land'
import { landLegend } from './geodata/land/land-legend'
import { endAreas, outlineKeys, outlinePointer, outlines } from './geodata/outline/outlines'
import { outlineRegions } from './geodata/region'
import { routeLegend } from './geodata/routes/route-legend'
import { routeTool3d } from './geodata/routes/route-tool'
import { routes3d } from './geodata/routes/routes-3d'
import { afterEdits, afterTyping, deckPart } from './lesson/deck/deck-history'
import { onItsPage } from './lesson/deck/late-pages'
import {
  lessonEndTeach,
  lessonEnterPrep,
  lessonExitPrep,
  lessonStartTeach,
  prepareAfterHome,
  prepareFirst,
} from './lesson/deck/modes'
import { lessonApply, lessonEnterSub, renderSlideList, stepOf } from './lesson/deck/pages'
import { withPage } from './lesson/deck/slide-actions'
import { showMapFor, showTerrainPage } from './lesson/deck/terrain-page'
import { lessonCommands, lessonKeys, lessonModules } from './lesson/entries'
import { drawCards, thenCards } from './lesson/list/slide-list'
import { beforeTurn, thenPicture, thenRenewal } from './lesson/list/thumbs'
import { renderObjects } from './lesson/page/draw-objects'
import { copyObjects } from './lesson/page/edit-objects'
import { withGroups } from './lesson/page/groups'
import { isShown, objectPlaces } from './lesson/page/object-box'
import { pageFirst, revealPage } from './lesson/page/page-first'
import { countView, keepPageView, showPageView } from './lesson/page/page-state'
import { prepareTerrain } from './lesson/page/prepared'
import { clearObjectSel, selectObjects } from './lesson/page/selection'
import { seeTerrainWhole } from './lesson/page/workspace'
import { drawWindows, withObjects, withPageAlone } from './lesson/pictures/page-picture'
import { pageComes } from './lesson/pictures/picture-pages'
import { aboveObjects, objectKinds } from './lesson/records/objects'
import { teachEntries, teachMenu } from './lesson/teach/teach'
import { renderBasemap } from './mapview/basemap/basemap'
import { overTerrain, placeDemRasters } from './mapview/basemap/rasters'
import { alsoTaken, renderLabels } from './mapview/contours/contour-labels'
import { drawContours } from './mapview/contours/contour-lines'
import { layLand } from './mapview/contours/land-above'
import { mapMarks, mapModules, ownTools } from './mapview/entries'
import { keepFit, showTerrain } from './mapview/hand/fits'
import { hitTests } from './mapview/hand/hit-tests'
import { mapPointer, mapTools, menuAfterDrag } from './mapview/hand/pointer'
import {
  clearAllSel,
  selectNothingBefore,
  setTool,
  setView,
  switchView,
} from './mapview/hand/tools'
import { mapTouch } from './mapview/hand/touch'
import { drawingKeys, mapKeys, undoKeys } from './mapview/keys'
import { drawAnnotations, drawPending } from './mapview/marks/annotations'
import { draw3dTo, keepOnMap, legendOfPicture, pageOverMap } from './mapview/pictures/export-png'
import { reveal } from './mapview/reveal'
import { dataCredit } from './mapview/screen/data-credit'
import { updateHud } from './mapview/screen/scale-bar'
import { renderScreenLayer, screenPainters } from './mapview/screen/screen-layer'
import { terrainPlaces } from './mapview/tools/datum'
import { cornerLists, cornersAfter, cornersBefore } from './mapview/undo/corners'
import { pushUndo, redoStep, undoStep, withArrivals } from './mapview/undo/history'
import {
  layersInUse,
  redoAfterTerrain,
  storeSamples,
  undoAfterTerrain,
} from './mapview/undo/history-memory'
import { withoutIdle } from './mapview/undo/steps-apart'
import { historyParts } from './mapview/undo/undo-map'
import { draw2d, draw3d, framePainters, takeFrameSize } from './mapview/view/frame'
import { carryDrawings } from './mapview/view/ground'
import { groundKey } from './mapview/view/ground-key'
import { placeLayerGroups } from './mapview/view/layer-groups'
import { adviseOnPageFile, objectDrop, picturePaste } from './objects/brought'
import { belowObjects, classPress } from './objects/class-press'
import { objectCommands, objectModules, ownObjects } from './objects/entries'
import { withLink } from './objects/link/link'
import { thenMarkCell } from './objects/table/after-undo'
import { cellCopy, cellPaste, tablePaste } from './objects/table/clipboard'
import { cellKeys } from './objects/table/keys'
import { thenWriteOn, whileWriting } from './objects/text/while-writing'
import { withOneEntrance, withOwnSets } from './present/animations/edit'
import { afterEntrances, onceAppeared, waitOnTurn } from './present/animations/waiting'
import { presentCommands, presentKeys, presentModules } from './present/entries'
import { pastHidden, thenHiddenMarks } from './present/hidden-pages'
import { drawAids } from './present/page/aids'
import { brushPointer } from './present/page/brush'
import { focusPointer } from './present/page/focus'
import { drawFooter, lastLinePlace } from './present/page/footer'
import { thenOutline } from './present/page/outline'
import { shortcutsKey } from './present/page/shortcuts'
import { thenTransition } from './present/page/transitions'
import { unlessPutAway } from './present/settings/settings'
import { laserPointer } from './present/tools/held'
import { penPointer } from './present/tools/pen'
import { screenPointer } from './present/tools/screen'
import { afterOtherPupil, isHandedIn } from './project/dialogs/next-pupil'
import { adviseOnProject, fileDrop, homeDrop } from './project/dialogs/open'
import { projectModules } from './project/entries'
import { afterReturn, coverAfterHome } from './project/last-workspace'
import { projectCommands, saveKey } from './project/project-commands'
import { projAutosave } from './project/stores/autosave'
import { storeForUndo } from './project/stores/undo-store'
import { withClassEdits } from './project/workspace/class-edits'
import { projName } from './project/workspace/current'
import { showDataWindow } from './shell/data-windows'
import { frameModules, shellModules } from './shell/entries'
import { pageZoomKeys } from './shell/page-zoom'
import { whileSwitchedOn } from './shell/save-mark'
import { terrainModules } from './terrain/entries'
import { adviseOnTerrain } from './terrain/files/read-dem'
import { chooseFirstExaggeration, terrainSteps } from './terrain/layer/pipeline'
import { beforeOtherTerrain, setDEM } from './terrain/layer/set-dem'
import { terrain3dModules, terrainMarks } from './terrain3d/entries'
import { drawTerrain } from './terrain3d/frame-3d'
import { landPlaces, lineEndPlaces, linePlaces } from './terrain3d/ground-places'
import { groundTools } from './terrain3d/ground-tools'
import { levelLabels } from './terrain3d/level-labels'
import { lineHits } from './terrain3d/line-hits'
import { overlayPainters } from './terrain3d/overlay'
import { drawPicture } from './terrain3d/picture-3d'
import { menuAfterMove, terrainPointer, terrainTouch } from './terrain3d/pointer-3d'
import { frameTerrain, startFromFront } from './terrain3d/settings-panel'
import { withAids } from './tutor/class-menu'
import { profilePoints } from './tutor/classroom/profile'
import { questionPlace, quizMark } from './tutor/classroom/quiz'
import { slopeKeyOnMap, withSlopeKey, withSlopes } from './tutor/classroom/slope-colours'
import { tutorCommands, tutorModules } from './tutor/entries'
import { startWorkflows } from './tutor/workflow/entry'
import { untrim } from './tutor/workflow/trim'
import { hotToggle, startHotSwitch } from './update/hot-switch'
import { aboutCommand, startVersionReminder } from './update/version-reminder'
import { firstPageForMap } from './workbench/canvas-pages'
import { stageEntries, stageMenu } from './workbench/context-menu'
import { workbenchCommands, workbenchModules } from './workbench/entries'
import { guideKeys } from './workbench/guide'
import { homeKeys, showHome, startPreparing } from './workbench/home'
import { layerPlaces } from './workbench/layer-places'

/**
 * What starts, each module in its own guard; `entries.ts` of each folder names its part. The order is
 * free but where a reason stands.
 */
const modules: Record<string, () => void>[] = [
  coreModules,
  terrainModules,
  // The page has its size before the first map is drawn on it.
  frameModules,
  mapModules,
  terrain3dModules,
  cartographyModules,
  geodataModules,
  workbenchModules,
  lessonModules,
  objectModules,
  editingModules,
  embedModules,
  presentModules,
  tutorModules,
  cloudModules,
  // Buttons ask those before what they are to show.
  shellModules,
  // Hints go beside the heads that others have made.
  {
    hints: startHints,
    'interface updates': startHotSwitch,
    'version reminder': startVersionReminder,
  },
  // Brings the last workspace back into all this.
  projectModules,
  // Trims the screen once all of it is there.
  { workflows: startWorkflows },
]

/** Everything the user can have done by name. */
commands.push(
  ...cartographyCommands,
  ...geodataCommands,
  ...workbenchCommands,
  ...lessonCommands,
  ...objectCommands,
  ...editingCommands,
  ...embedCommands,
  ...projectCommands,
  ...presentCommands,
  ...tutorCommands,
  ...cloudCommands,
  aboutCommand,
  hotToggle,
)
/*
 * What higher folders put around operations. The last wrapper is the outermost: it is called first, and
 * decides whether those before it are.
 */

// Outermost: who comes back from the atlas sees the page as it is.
runCommand.extend(whileWriting, pageFirst)
whereSeen.extend(showMapFor)
reveal.extend(revealPage, untrim)

openDataWindow.extend(() => showDataWindow, withBorderLists)

redraw.extend(() => () => (S.view3d ? draw3d() : draw2d()))
takeFrameSize.extend(keepFit)

setDEM.extend(selectNothingBefore, showTerrainPage)
beforeOtherTerrain.extend(() => () => pushUndo())
actOn.extend(onItsPage, withArrivals)
setTool.extend(endAreas)
regionOutline.extend(outlineRegions)

draw3d.extend(() => drawTerrain)
for (const draw of [draw2d, draw3d]) draw.extend(elsewhere)
draw3dTo.extend(() => drawPicture)
legendOfPicture.extend(() => pictureLegend)
keepOnMap.extend(withObjects)
pageOverMap.extend(withPageAlone)
dataCredit.extend(() => featureSource)
// The order is free: none needs what another does.
switchView.extend(startFromFront, keepPageView, showAtlas)
setView.extend(firstPageForMap, fitIntoFrame, countView)
leaveAtlas.extend(() => showPageView)

/** What an undo step keeps beside the layers. The deck comes first: it shows the page of the step. */
historyParts.push(deckPart, terrainPlaces, layerPlaces, landPart, sheetPart)
undoStep.extend(withoutIdle, thenMarkCell, undoAfterTerrain, afterEdits, thenWriteOn)
redoStep.extend(withoutIdle, thenMarkCell, redoAfterTerrain, afterEdits, thenWriteOn)
storeSamples.extend(() => storeForUndo)
layersInUse.extend(withCopied)
// Outermost: a corner of what is being drawn is no edit yet.
undoStep.extend(cornersBefore)
redoStep.extend(cornersAfter)
undoStep.extend(putAwayFirst)

// The order is free.
renderObjects.extend(
  thenWindows,
  thenMarks,
  thenFields,
  thenProperties,
  thenObjectList,
  thenBars,
  thenOutline,
)
for (const draw of [draw2d, draw3d, renderObjects]) draw.extend(thenPicture)
drawCards.extend(thenCopies)
// The cards come first: the others write on them.
renderSlideList.extend(thenCards, thenHiddenMarks, thenOutline, thenRenewal)

clearAllSel.extend(clearObjectSel)
selectObjects.extend(withGroups)
copyObjects.extend(withOwnSets)
makeGroup.extend(withOneEntrance)
// Outermost: what is being typed belongs to the page that is left, and into its picture.
lessonApply.extend(waitOnTurn, thenTransition, beforeTurn, afterTyping)
// What waits appears on the last page, too, where no step leads on.
stepOf.extend(pastHidden, afterEntrances)
isShown.extend(onceAppeared, unlessPutAway)
lessonEnterSub.extend(beforeTurn)
for (const change of [lessonEnterPrep, lessonExitPrep, lessonStartTeach, lessonEndTeach]) {
  change.extend(withClassEdits, afterEdits)
}
showHome.extend(prepareAfterHome, coverAfterHome)
startPreparing.extend(prepareFirst)
lessonStartTeach.extend(afterReturn)
// Outermost: pupils neither prepare nor teach.
for (const begin of [lessonEnterPrep, lessonStartTeach]) begin.extend(toMapWorkspace)
projAutosave.extend(whileSwitchedOn)
lessonName.extend(() => () => projName)
makeWayFor.extend(afterOtherPupil)
isHandedIn.extend(withLostAnswer)
stageEntries.extend(withPage, pasteHere)
objectEntries.extend(withLink)
teachEntries.extend(withAids)

/** Every type of page object. */
Object.assign(objectKinds, ownObjects, embedKinds)
Object.assign(windowKinds, embedWindows)
drawWindows.extend(withModelCard, withWindows)
pageComes.extend(withTheirMaps)

/** What lies above the objects of every page, lowest first. */
aboveObjects.push(drawFooter, drawAids)

/**
 * What draws an exact frame of the map. The markup of the stage says what lies above what: the order is
 * free but where a reason stands.
 */
framePainters.push(
  // First: all others draw where it brings things.
  { name: 'drawings on their ground', paint: carryDrawings, ofMap: true },
  // Lines, numbers and legends ask it.
  { name: 'land above other land', paint: layLand, ofMap: true },
  { name: 'terrain rasters', paint: placeDemRasters, ofMap: true },
  { name: 'basemap', paint: renderBasemap, ofMap: true },
  ...groundPainters,
  { name: 'contour lines', paint: drawContours, ofMap: true, rests: true },
  ...featurePainters,
  { name: 'annotations', paint: drawAnnotations },
  { name: 'shape being drawn', paint: drawPending, ofStage: true },
  { name: 'layer groups', paint: placeLayerGroups },
  { name: 'screen layer', paint: renderScreenLayer },
  ...cartographyPainters,
  // These keep off the names of features, and off what stands on the finished map.
  { name: 'elevation labels', paint: renderLabels, ofMap: true, rests: true },
  { name: 'scale and extent', paint: updateHud, moves: true, ofStage: true },
)

overTerrain.extend(withSlopes)
groundKey.extend(withSlopeKey)

alsoTaken.push(takenByFeatures, coveredBySheet)

/** What the legends list, in this order. */
legendParts.push(ownLegendParts.terrain, featureRows, ownLegendParts.objects, routeLegend)
legendParts.push(landLegend, ownLegendParts.analyses)

/** The marks above the map in stage pixels, lowest first. */
screenPainters.push(...geodataMarks, ...mapMarks, slopeKeyOnMap, quizMark)

/** What lies over the terrain of the 3D view, lowest first. */
overlayPainters.push(levelLabels, mapObjects3d, routes3d, ...terrainMarks, ...geodataTools3d)

/** Where everything is that must stay in sight. */
Object.assign(whereIs, {
  bars: barPlaces,
  question: questionPlace,
  lines: linePlaces,
  'ends of lines': lineEndPlaces,
  legend: legendPlaces,
  objects: objectPlaces,
  'map title': mapTitlePlaces,
  'scale bar': scaleBarPlaces,
  'zoom buttons': () => elementsOnPage($('zoomCtl')),
  land: landPlaces,
  'last line': lastLinePlace,
  caption: captionPlace,
} satisfies typeof whereIs)

/** What follows when a layer has new terrain. A class keeps with its page where that is shown. */
terrainSteps.push(chooseFirstExaggeration, frameTerrain, showTerrain)
terrainSteps.push(prepareTerrain, seeTerrainWhole)

/** What the user draws corner by corner, and where undo finds the last one. */
outlines.push(...geodataOutlines)
cornerLists.push(...geodataCorners)

/** What can be taken hold of on the map, topmost first. */
const chartLines = lineHits.map(belowObjects)
hitTests.push(
  sheetHits,
  ...[...objectHits, ...chartLines, ...areaHits, ...geodataHits].map(belowSheet),
)

/** What a press on the map does with each tool; tools that aren't named move the map. */
Object.assign(mapTools, ownTools, placingTools, geodataTools)
groundTools.route = routeTool3d

/** Who hears a press on the stage first. Within a line the order is free. */
pointerHandlers.push(menuAfterDrag, menuAfterMove) // Hear every press: after a drag no menu opens.
pointerHandlers.push(screenPointer, penPointer, laserPointer, atlasPointer) // Cover the page and its links.
pointerHandlers.push(profilePoints, modelButtons, keptPresses) // Take presses above objects.
pointerHandlers.push(teachMenu, classPress) // Listen only.
pointerHandlers.push(windowTouch, mapTouch, terrainTouch) // Two fingers zoom, whatever lies below them.
pointerHandlers.push(brushPointer, focusPointer) // Act before an object does.
pointerHandlers.push(objectPointer) // Objects lie above the map.
pointerHandlers.push(windowPointer, stageMenu) // For what no object took.
pointerHandlers.push(outlinePointer, sheetPointer) // Close an outline; refuse what the sheet hides.
pointerHandlers.push(mapPointer, terrainPointer)

/** Who hears a key first. Within a line the order is free. */
keyHandlers.push(dragKeys, marqueeKeys, drawingKeys) // Escape gives up a drag before it closes a window.
keyHandlers.push(escapeKey) // Also closes what keeps the keys from all below.
keyHandlers.push(guideKeys, homeKeys) // Cover the workbench.
keyHandlers.push(pageZoomKeys) // A school's own atlas lies on the page and grows with it.
keyHandlers.push(atlasKeys) // Covers the page.
keyHandlers.push(undoKeys, saveKey, fieldKeys, outlineKeys) // Escape ends an outline before the class.
keyHandlers.push(...presentKeys) // Auto play ends with the Escape that ends the class.
keyHandlers.push(...lessonKeys) // A card that has the focus comes before what is selected.
keyHandlers.push(cellKeys) // Marked cells come before their table.
keyHandlers.push(objectKeys, innerKeys) // Before the map, which takes every Escape.
keyHandlers.push(mapKeys, shortcutsKey)

/**
 * Who is asked first about what is dropped on the stage, about a copy, and about what is pasted. What
 * is marked inside an object comes before the object. `fileDrop` takes any file that is left; spreadsheets
 * put a picture beside a table.
 */
dropHandlers.push(homeDrop, atlasTakes, sheetDrop, symbolDrop, objectDrop, fileDrop)
copyHandlers.push(cellCopy, objectCopy)
pasteHandlers.push(atlasTakes, cellPaste, tablePaste, picturePaste, objectPaste)

/** Who says what to do with a file that was left out. Pictures can be terrain. */
advisers.push(adviseOnProject, adviseOnTerrain, adviseOnPageFile)

export function start() {
  for (const [name, startModule] of modules.flatMap(Object.entries<() => void>)) {
    try {
      startModule()
    } catch (error) {
      console.error(`"${name}" did not start`, error)
      toast(`初始化失败：${reason(error)}`, 9000, true)
    }
  }
}
