import { startFieldKeys } from './input/field-keys'
import { startFingerPresses } from './input/finger-presses'
import { startFingerPulls } from './input/finger-pulls'
import { startFingerSliders } from './input/finger-sliders'
import { startFingers } from './input/fingers'
import { startHeldPresses } from './input/held'
import { startIncoming } from './input/incoming'
import { startInput } from './input/input'
import { startNumericFields } from './input/numeric-fields'
import { startSecondPress } from './input/second-press'
import { startTyping } from './input/typing'
import { startServer } from './outside/server'
import { startAudience } from './state/audience'
import { syncLayerDom } from './state/layers'
import { startDrops } from './windows/drops'
import { startMessages } from './windows/messages'
import { startPopups } from './windows/popup'
import { startBusy } from './work/busy'
import { startFailures } from './work/failures'

/** What everything builds on. */
export const coreModules = {
  failures: startFailures,
  'busy overlay': startBusy,
  messages: startMessages,
  fingers: startFingers,
  'sliders under fingers': startFingerSliders,
  'pulls of fingers': startFingerPulls,
  'numeric fields': startNumericFields,
  layers: syncLayerDom,
  'held presses': startHeldPresses,
  input: startInput,
  'keys of fields': startFieldKeys,
  typing: startTyping,
  popups: startPopups,
  'drops below buttons': startDrops,
  // Counts the presses.
  'buttons under fingers': startFingerPresses,
  'double presses': startSecondPress,
  'drops and pastes': startIncoming,
  'sign-in': startServer,
  audience: startAudience,
}
