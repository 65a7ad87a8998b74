import { chosenInPanels, putSettings, showSettings } from '../../core/input/panels'
import { announce, on } from '../../core/joints/announce'
import { settingsNow } from '../../core/state/layers'
import { otherSettings, PRESETS, type SettingId } from '../../core/state/settings'
import { S } from '../../core/state/state'
import { editInSeries, endSeries } from './edit-series'

/**
 * Takes what the user chooses in a control of the panels: one undo step for as long as the same control is
 * moved, with all that follows from it at once.
 */
function hearControl({ type, target }: Event) {
  const control = target as HTMLInputElement
  if (!(control.id in PRESETS)) return
  const id = control.id as SettingId
  const values = chosenInPanels([id])
  const isNew = otherSettings({ ...S.settings, ...settingsNow() }, values).length > 0
  const isMade = type === 'change'
  if (isNew) editInSeries(() => putSettings(values), undefined, id)
  // A blank may mean a number.
  if (isMade) showSettings([id])
  if (isNew || isMade) announce('settings', [id], isMade)
  // Sliders tell a change at every key.
  if (isMade && control.type !== 'range') endSeries()
}

/** Numeric fields hold their limits first. */
export function startSettings() {
  for (const type of ['input', 'change']) document.addEventListener(type, hearControl, true)
  on('layers', () => showSettings())
  showSettings()
}
