import { startClipPanel } from './cut/clip-panel'
import { startCrop } from './cut/crop'
import { startSampleTerrain } from './files/sample-terrain'
import { startSaveDem } from './files/save-dem'
import { startSourcePanel } from './files/source-panel'
import { startOnlineDem } from './online/online-dem-panel'
import { startContourPanel } from './panels/contour-panel'
import { startStatusPanels } from './panels/status-panels'

/** The panels of the terrain. */
export const terrainModules = {
  'data source': startSourcePanel,
  clipping: startClipPanel,
  'online terrain': startOnlineDem,
  'saving terrain': startSaveDem,
  'sample terrain': startSampleTerrain,
  'contour panel': startContourPanel,
  cropping: startCrop,
  'status panels': startStatusPanels,
}
