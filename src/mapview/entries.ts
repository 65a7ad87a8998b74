import { losTool, observerTool, startAnalysisTools } from './analysis/analysis-tools'
import { profileTool, startProfileWindow } from './analysis/profile-window'
import { startSightPanel } from './analysis/sight-panel'
import { startBasemap } from './basemap/basemap-panel'
import { handTool } from './hand/hand'
import { startPointer } from './hand/pointer'
import { startTools } from './hand/tools'
import { startTouch } from './hand/touch'
import { startEasels } from './pictures/easels'
import { creditMark } from './screen/data-credit'
import { findPin } from './screen/find-pin'
import { scaleBar } from './screen/scale-bar'
import {
  boxMark,
  newSightMark,
  observerMark,
  profileMark,
  queryMark,
  sightMark,
} from './screen/screen-marks'
import { eraseTool, shapeTool } from './tools/annotate'
import { boxTool, startBoxTool } from './tools/box-tool'
import { startDatum } from './tools/datum'
import { queryTool, startPointQuery } from './tools/point-query'
import { textTool } from './tools/text-input'
import { startSettings } from './undo/choose-settings'
import { startCorners } from './undo/corners'
import { startEditSeries } from './undo/edit-series'
import { startHistory } from './undo/history'
import { startHistoryMemory } from './undo/history-memory'
import { startFrames } from './view/frame'

/** The map and the tools that work on it. */
export const mapModules = {
  // Before anything is drawn.
  easels: startEasels,
  settings: startSettings,
  basemap: startBasemap,
  'map frames': startFrames,
  'terrain places': startDatum,
  pointer: startPointer,
  touch: startTouch,
  tools: startTools,
  history: startHistory,
  'memory of the history': startHistoryMemory,
  'series of edits': startEditSeries,
  'corners to undo': startCorners,
  'box selection': startBoxTool,
  'analysis tools': startAnalysisTools,
  'line of sight': startSightPanel,
  'point query': startPointQuery,
  profile: startProfileWindow,
}

/** What a press on the map does with each tool of this folder. */
export const ownTools = {
  pan: handTool,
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
}

/** The marks above the map in stage pixels, lowest first. */
export const mapMarks = [
  scaleBar,
  creditMark,
  boxMark,
  observerMark,
  sightMark,
  queryMark,
  newSightMark,
  profileMark,
  findPin,
]
