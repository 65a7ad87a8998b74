/*
 * Puts functions and shared objects of the program's modules on `window`, many of them under other
 * names than the modules use. Nothing happens before `publish` is called; it then subscribes to
 * two facts and assigns group after group in one synchronous run, where a later group wins if a
 * name comes twice. `Object.assign` hands over the value of that moment, so whatever has to stay
 * current is given as a getter or as a function. Small wrappers stand between where callers write
 * into the controls directly: they carry the panels' contents into the layer before anything is
 * computed. `publish` is made to run once, with the markup already in the document.
 */
import { tolAtlas } from './cartography/atlas/atlas'
import { tolClass } from './cloud/classes/probe'
import { forgetCovers } from './cloud/panels/covers'
import { cloudProbes } from './cloud/probe'
import { gcj02ToWgs84, lat2ty, latOfPx, wgs84ToGcj } from './core/basics/geodesy'
import { clamp, fmt, fmtInt, lerp } from './core/basics/numbers'
import { chosenInPanels, putSettings, showSettings } from './core/input/panels'
import { announce, on } from './core/joints/announce'
import { DEM } from './core/state/dem'
import {
  curLayer,
  findLayerById,
  layerG,
  moveLayer,
  newLayer,
  pageCurLayer,
  removeLayer,
  setPageCurLayer,
  syncLayerDom,
} from './core/state/layers'
import { OF_LAYER, settingTexts } from './core/state/settings'
import { makeLayer, S } from './core/state/state'
import { tolConfirm, tolPrompt } from './core/windows/dialogs'
import { tip, toast } from './core/windows/messages'
import { toggleSide } from './core/windows/sides'
import { hideLoading, showLoading } from './core/work/busy'
import { alignSelected } from './editing/align'
import { cmPerPx, objCm, setCm } from './editing/fields/place'
import { openStyle } from './editing/fields/properties'
import { groupSelected, ungroupSelected } from './editing/group'
import { exportPDF, pdfHTML } from './editing/handout/handout'
import { exitInnerPage } from './embeds/inner/exit-bar'
import { enterInnerPage, renameInnerPage, tolSubLive, tolSubPage } from './embeds/inner/inner-page'
import { tolLive } from './embeds/live/live'
import { modelHooks } from './embeds/models/hooks'
import { landLegendRows } from './geodata/land/land-legend'
import { landToggleType, openLandPanel } from './geodata/land/land-panel'
import { landHitAt, landSelDelete, landSelect } from './geodata/land/parcels'
import { placeJump, placeQuery } from './geodata/place-search'
import {
  lessonEndTeach,
  lessonEnterPrep,
  lessonExitPrep,
  lessonStartTeach,
} from './lesson/deck/modes'
import { pageClip } from './lesson/deck/page-clipboard'
import { addSlide, lessonApply, lessonGo, renderSlideList } from './lesson/deck/pages'
import { renderObjects } from './lesson/page/draw-objects'
import { addObject } from './lesson/page/edit-objects'
import { objectAt } from './lesson/page/object-box'
import { lessonCaptureState } from './lesson/page/page-state'
import { lessonSel, selectedObjects, selectObjects } from './lesson/page/selection'
import { aboveObjects, objectKinds, type PageObject } from './lesson/records/objects'
import { canvasWH } from './lesson/records/page-scale'
import { pageParams } from './lesson/records/page-settings'
import { activePage, LESSON, slideObjects, slideOf } from './lesson/records/state'
import { drawPfChart, pfViewReset, pfYScale, pfZoomAt } from './mapview/analysis/profile-chart'
import { refreshProfile } from './mapview/analysis/profile-window'
import { setCurLayer } from './mapview/hand/current-layer'
import { fitAllLayers } from './mapview/hand/fits'
import { clearAllSel, setTool, setView } from './mapview/hand/tools'
import { buildVectorAnno } from './mapview/marks/annotations'
import { splinePath } from './mapview/marks/path-text'
import { draw3dTo, exportPNG } from './mapview/pictures/export-png'
import { scaleStrokesForExport } from './mapview/pictures/vector-picture'
import { pushUndo, redoStep, undoStep } from './mapview/undo/history'
import { draw2d, draw3d } from './mapview/view/frame'
import { tolChart } from './objects/chart/chart'
import { insertShape } from './objects/snode/shape-library'
import { tableHooks } from './objects/table/table'
import { animationHooks } from './present/animations/waiting'
import { autoPlayHooks } from './present/clock/auto-play'
import { deckPreview, exportDeck } from './present/courseware/export'
import { formatBrush } from './present/page/brush'
import { showKeys } from './present/page/shortcuts'
import { applyTeachTools } from './present/settings/settings'
import { projSave } from './project/dialogs/save'
import { projAutosave } from './project/stores/autosave'
import { hasUnsavedWork, outdatedFile } from './project/workspace/changes'
import { projFile, projId, setProject } from './project/workspace/current'
import { projRestore } from './project/workspace/restore'
import { projSnapshot } from './project/workspace/snapshot'
import { pageHooks, searchHooks, shellHooks } from './shell/hooks'
import { contourParams, computeContours as traceContours } from './terrain/contours/contours'
import { cropToSelection } from './terrain/cut/crop'
import { loadDEMFile } from './terrain/files/read-dem'
import { genTerrain } from './terrain/files/sample-terrain'
import { demToASCBlob, demToGeoTIFF } from './terrain/files/write-dem'
import { affineBetween, geoLayerCount, IDENT_AFF, layerAffine } from './terrain/grid/affine'
import { sampleGrid } from './terrain/grid/sample-grid'
import { buildBase } from './terrain/ground/base-raster'
import { hexRGB, rampColor, SCHEMES, schemeStops } from './terrain/ground/schemes'
import { computeShade } from './terrain/ground/shade'
import { computeLOS } from './terrain/ground/sight-line'
import { computeViewshed } from './terrain/ground/viewshed'
import { autoAlignLayer } from './terrain/layer/auto-align'
import { recompute as computeAnew } from './terrain/layer/pipeline'
import { setDEM } from './terrain/layer/set-dem'
import { fetchChinaDEM } from './terrain/online/online-dem'
import { updatePanels } from './terrain/panels/status-panels'
import { readTIFF } from './terrain/read/read-tiff'
import { d3Pick } from './terrain3d/pick'
import { tolPickerShow } from './tutor/classroom/picker'
import { tolProfileStart } from './tutor/classroom/profile'
import { tolQuizStart } from './tutor/classroom/quiz'
import { tolSlopeToggle } from './tutor/classroom/slope-colours'
import { tolStatsShow } from './tutor/classroom/stats'
import { tolTimerShow } from './tutor/classroom/timer'
import { tutorHooks } from './tutor/hooks'
import { regionKind } from './tutor/region/landform'
import { aiRegionBrief } from './tutor/region/region-brief'
import { regionStats } from './tutor/region/region-stats'
import { currentWorkflow, wfApply } from './tutor/workflow/apply'
import { wfOpenEditor } from './tutor/workflow/editor'
import { WF_PRESETS } from './tutor/workflow/workflows'
import { allowUpdates, areUpdatesAllowed } from './update/hot-switch'
import { tolVer } from './update/version-reminder'
import { aiGuideRun, aiGuideTo } from './workbench/guide'
import { showHome } from './workbench/home'
import { renderLayerPanel } from './workbench/layer-panel'

/** Scripts from outside write into the controls without telling a change. */
function snapshotLayerUI(layer = curLayer()) {
  // The default applies when the argument is left out or `undefined`; an explicit `null` is passed
  // on to `putSettings` as it is.
  putSettings(chosenInPanels(OF_LAYER), layer)
}

/**
 * The wrapper drops whatever arguments a caller gives, so `showSettings` runs with its own
 * defaults.
 */
const restoreLayerUI = () => showSettings()

/**
 * The layer passed in decides the answer alone; `showSettings` is called without it. The answer is
 * true when that layer has contours, and false for a missing layer.
 */
function syncContourUIFromLayer(layer = curLayer()): boolean {
  showSettings()
  return !!layer?.contours
}

/**
 * This one goes on `window` in place of the pipeline's function, which is imported as
 * `computeAnew` to keep the two apart. The snapshot has to come first: without it, values that a
 * script wrote into the controls would not be in the layer's settings when the computation starts.
 * The returned promise is the pipeline's, so callers can await the end of the work.
 */
function recompute(fit?: boolean): Promise<void> {
  snapshotLayerUI()
  return computeAnew(fit)
}

/** Traces the current layer with the values of the panel, on the page's own thread. */
function computeContours() {
  // `contourParams` reads `layer.settings` below, not the controls, so these must be brought up to
  // date before.
  snapshotLayerUI()
  const layer = curLayer()
  // Without a current layer or without data in its `work`, nothing is traced and the caller gets
  // an empty value. The traced result is only returned; it isn't stored in the layer here.
  return layer?.work?.data && traceContours(layer.work, contourParams(layer.settings))
}

/** Layers and pages tell their settings under the names that these have in files. */
function publishSettings() {
  // This runs again at every announcement, so a record that already has the name is skipped, be it
  // from an earlier round or its own. The getter works out the value at each reading, so it never
  // lags behind the settings. A property defined this way is not enumerable: `JSON.stringify` and
  // spreading leave it out, and a copied layer gets its own in the next round. It has no setter,
  // so it can be read but not assigned.
  const tell = (record: object, name: string, get: () => unknown) =>
    name in record || Object.defineProperty(record, name, { get, configurable: true })
  for (const layer of S.layers) tell(layer, 'ui', () => settingTexts(layer.settings))
  // A page without `env` answers with that empty value instead of calling `pageParams`.
  for (const page of LESSON.slides) tell(page, 'params', () => page.env && pageParams(page.env))
}

const parseGeoTIFF = (file: File) => readTIFF(file, file.name)

/** The selection under the names that it had: both can also be set. */
function publishSelection() {
  // Gaps are filtered out, so `selectObjects` gets a list of real objects. Called with nothing, it
  // passes an empty list.
  const select = (objects?: (PageObject | null | undefined)[]) =>
    selectObjects((objects ?? []).filter((object) => !!object))
  // One object is wrapped into a list: `LESSON.sel = null` becomes `select([null])` and, after the
  // filter, `selectObjects([])`.
  const one = { get: lessonSel, set: (object?: PageObject | null) => select([object]) }
  // A property created here is not configurable, and each call of this function makes new setters,
  // so a second run would throw a TypeError.
  Object.defineProperty(LESSON, 'sel', one)
  // An accessor rather than `Object.assign`, which would store the selection of this moment and
  // never follow it.
  Object.defineProperty(window, 'MSEL', { get: selectedObjects, set: select })
  Object.assign(window, { msSetSelection: select })
  Object.assign(window, { __groupSel: groupSelected, __ungroupSel: ungroupSelected })
  Object.assign(window, { __alignSel: alignSelected, dsStyleOpen: openStyle })
  Object.assign(window, { __imgToolOpen: openStyle, __shapeToolOpen: openStyle })
  // Looked up once and then kept in `__textTool`. If the markup isn't there yet, `pane` stays
  // `null`.
  const pane = document.querySelector('.rb-pane[data-pane="texttool"]')
  Object.assign(window, { __textTool: { sync: renderObjects, pane } })
  Object.assign(window, { __objCm: objCm, __setCm: setCm, __cmPerPx: cmPerPx })
}

/**
 * Makes new objects at each call, with just these four fields. A preset without `lt` gets an empty
 * string, so callers need not test for it.
 */
const wfPresets = () => WF_PRESETS.map(({ id, name, lt = '', d }) => ({ id, name, lt, d }))
const wfCurrent = () => currentWorkflow().id
/**
 * Only the name changes. `projId` and `projFile` are live imports, read when this is called, so
 * the project open at that time keeps its id and its file. A missing name or `null` becomes an
 * empty string, while 0 becomes "0".
 */
const nameProject = (name?: unknown) =>
  setProject({ name: String(name ?? ''), id: projId, file: projFile })

const wfShowHome = () => showHome(true)

/**
 * The names that stand on `window`: for the host's self-test and whoever measures the program from
 * outside. The program itself imports.
 */
export function publish() {
  // Layers and pages that are added later get their `ui` and `params` at the next of these
  // announcements, not at the moment they are made.
  for (const fact of ['layers', 'page'] as const) on(fact, publishSettings)
  // The records that exist already have to be served without waiting for an announcement.
  publishSettings()
  // `S` is the object that the modules work with, not a copy: a change to its fields from outside
  // reaches them. Assigning another object to `window.S` does not, as they hold their own import.
  Object.assign(window, { S, clamp, fmt, fmtInt, hideLoading, lerp, showLoading, tip, toast })
  Object.assign(window, { curLayer, findLayerById, layerG, makeLayer, moveLayer, newLayer })
  Object.assign(window, { pageCurLayer, removeLayer, setPageCurLayer, syncLayerDom })
  Object.assign(window, { affineBetween, autoAlignLayer, geoLayerCount, IDENT_AFF, layerAffine })
  Object.assign(window, { DEM, fetchChinaDEM, genTerrain, loadDEMFile, parseGeoTIFF, setDEM })
  // `recompute` here is the wrapper above, which takes over the controls first.
  Object.assign(window, { cropToSelection, demToASCBlob, demToGeoTIFF, fitAllLayers, recompute })
  Object.assign(window, { restoreLayerUI, snapshotLayerUI, syncContourUIFromLayer, updatePanels })
  Object.assign(window, { buildBase, hexRGB, rampColor, SCHEMES, schemeStops })
  Object.assign(window, { computeContours, computeLOS, computeShade, computeViewshed, sampleGrid })
  Object.assign(window, { gcj02ToWgs84, lat2ty, latOfPx, wgs84ToGcj })
  Object.assign(window, { buildVectorAnno, draw2d, draw3d, draw3dTo, d3Pick, splinePath })
  Object.assign(window, { tolPickerShow, tolTimerShow, tolQuizStart, tolSlopeToggle })
  // Spreading copies the hooks that exist now, each under its own key; one added to `tutorHooks`
  // later would not reach `window`.
  Object.assign(window, { tolProfileStart, tolStatsShow, ...tutorHooks, __tolChart: tolChart })
  Object.assign(window, { wfApply, wfCurrent, wfOpenEditor, wfPresets, wfShowHome })
  Object.assign(window, { aiRegionBrief, regionKind, regionStats })
  Object.assign(window, { clearAllSel, exportPNG, scaleStrokesForExport, setTool, setView })
  Object.assign(window, { drawPfChart, pfViewReset, pfYScale, pfZoomAt, refreshProfile })
  Object.assign(window, { aiGuideRun, aiGuideTo, renderLayerPanel, setCurLayer })
  Object.assign(window, {
    LESSON,
    activePage,
    slideOf,
    slideDeco: slideObjects,
    canvasWH,
    lessonSel,
  })
  const kinds = Object.entries(objectKinds)
  // Turns the kinds into a table from type to drawing function: `{ a: { draw: f } }` becomes `{ a:
  // f }`. The functions are taken out of their kinds, so they can't rely on `this` being the kind.
  // Kinds that join `objectKinds` after this point are missing from the table.
  const DECO_DRAW = Object.fromEntries(kinds.map(([type, { draw }]) => [type, draw]))
  Object.assign(window, {
    DECO_DRAW,
    DECO_OVERLAY: aboveObjects,
    lessonAddDeco: addObject,
    renderDecoLayer: renderObjects,
    decoHit: objectAt,
  })
  publishSelection()
  Object.assign(window, { __insertShape: insertShape, ...tableHooks })
  Object.assign(window, { lessonApply, lessonGo, addSlide, lessonCaptureState, renderSlideList })
  // The animation hooks become names of their own on `window`, while those for auto-play stay
  // together under one.
  Object.assign(window, { ...animationHooks, applyTeachTools, __ppt50: autoPlayHooks })
  Object.assign(window, { pushUndo, __undo: undoStep, __redo: redoStep })
  Object.assign(window, { lessonEnterPrep, lessonExitPrep, lessonStartTeach, lessonEndTeach })
  Object.assign(window, {
    hasUnsavedWork,
    outdatedFile,
    projAutosave,
    projRestore,
    projSave,
    projSnapshot,
  })
  // The spreads come last, so a hook with the same name as one listed above would replace it.
  Object.assign(window, {
    showHome,
    tolConfirm,
    tolPrompt,
    toggleSide,
    ...shellHooks,
    ...searchHooks,
  })
  Object.assign(window, { landLegendRows })
  Object.assign(window, { __exportPDF: exportPDF, __pdfHTML: pdfHTML })
  // Both names lead to the same function; a caller gets no different export by choosing one.
  Object.assign(window, { __pptExportDeck: exportDeck, __pptExportDeckInteractive: exportDeck })
  Object.assign(window, { __deckHTMLPreview: deckPreview, __setDocName: nameProject })
  // It touches no title itself: it announces `saved` and leaves the rest to whoever listens for
  // that.
  Object.assign(window, { __syncDocTitle: () => announce('saved') })
  Object.assign(window, { landHitAt, landSelect, landSelDelete, landToggleType, openLandPanel })
  Object.assign(window, { __placeQuery: placeQuery, __placeJump: placeJump })
  Object.assign(window, { tolLive, tolSubPage, tolSubLive, lessonEnterSub: enterInnerPage })
  Object.assign(window, { lessonExitSub: exitInnerPage, lessonRenameSub: renameInnerPage })
  Object.assign(window, modelHooks)
  Object.assign(window, { __pptBrush: formatBrush, __pageClip: pageClip })
  Object.assign(window, { __ppt47: { showKeys, brush: formatBrush }, __ppt57: pageHooks })
  Object.assign(window, { tolAtlas, tolVer })
  Object.assign(window, { ...cloudProbes, tolClass, __clsInvalidateCover: forgetCovers })
  Object.assign(window, { __tolHotSet: allowUpdates, __tolHotState: areUpdatesAllowed })
}
