import { losTool, observerTool, startAnalysisTools } from './analysis-tools'
import { eraseTool, shapeTool } from './annotate'
import { startBasemap } from './basemap-panel'
import { boxTool, startBoxTool } from './box-tool'
import { startDatum } from './datum'
import { startEditSeries } from './edit-series'
import { findPin } from './find-pin'
import { startFrames } from './frame'
import { handTool } from './hand'
import { startHistory } from './history'
import { startHistoryMemory } from './history-memory'
import { queryTool, startPointQuery } from './point-query'
import { startPointer } from './pointer'
import { profileTool, startProfileWindow } from './profile-window'
import { scaleBar } from './scale-bar'
import {
  boxMark,
  newSightMark,
  observerMark,
  profileMark,
  queryMark,
  sightMark,
} from './screen-marks'
import { startSheets } from './sheets'
import { startSightPanel } from './sight-panel'
import { textTool } from './text-input'
import { startTools } from './tools'
import { startTouch } from './touch'

/** The map and the tools that work on it. */
export const mapModules = {
  // Before anything is drawn.
  sheets: startSheets,
  basemap: startBasemap,
  'map frames': startFrames,
  'terrain places': startDatum,
  pointer: startPointer,
  touch: startTouch,
  tools: startTools,
  history: startHistory,
  'memory of the history': startHistoryMemory,
  'series of edits': startEditSeries,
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
  boxMark,
  observerMark,
  sightMark,
  queryMark,
  newSightMark,
  profileMark,
  findPin,
]
