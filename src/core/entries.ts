import { startAudience } from './audience'
import { startBusy } from './busy'
import { startClipPanel } from './clip-panel'
import { startContourPanel } from './contour-panel'
import { startCrop } from './crop'
import { startDrops } from './drops'
import { startFailures } from './failures'
import { startIncoming } from './incoming'
import { startInput } from './input'
import { syncLayerDom } from './layers'
import { startMessages } from './messages'
import { startNumericFields } from './numeric-fields'
import { startOnlineDem } from './online-dem-panel'
import { startSampleTerrain } from './sample-terrain'
import { startSaveDem } from './save-dem'
import { startSecondPress } from './second-press'
import { startServer } from './server'
import { startSourcePanel } from './source-panel'
import { startStatusPanels } from './status-panels'

/** What everything builds on, and the panels of the terrain. */
export const coreModules = {
  failures: startFailures,
  'busy overlay': startBusy,
  messages: startMessages,
  'numeric fields': startNumericFields,
  layers: syncLayerDom,
  input: startInput,
  'drops below buttons': startDrops,
  'double presses': startSecondPress,
  'drops and pastes': startIncoming,
  'data source': startSourcePanel,
  clipping: startClipPanel,
  'online terrain': startOnlineDem,
  'saving terrain': startSaveDem,
  'sample terrain': startSampleTerrain,
  'contour panel': startContourPanel,
  cropping: startCrop,
  'sign-in': startServer,
  audience: startAudience,
  'status panels': startStatusPanels,
}
