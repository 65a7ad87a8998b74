import { chosenIn, putSettings, showSettings } from '../../core/input/panels'
import { announce } from '../../core/joints/announce'
import { OF_ALL_MAPS, otherSettings, type SharedSettings } from '../../core/state/settings'
import { S } from '../../core/state/state'
import { editInSeries, endSeries } from './edit-series'

const isOfPanels = ({ id }: Element) => (OF_ALL_MAPS as string[]).includes(id)

/**
 * Takes what the user chooses in a control of the panels: one undo step for as long as the same control is
 * moved, with all that follows from it at once.
 */
function hearControl({ type, target }: Event) {
  if (!(target instanceof Element) || !isOfPanels(target)) return
  const control = target as HTMLInputElement
  const { id } = control
  const values: Partial<SharedSettings> = { [id]: chosenIn(control) }
  const isNew = otherSettings(S.settings, values).length > 0
  const isMade = type === 'change'
  if (isNew) editInSeries(() => putSettings(values), undefined, id)
  if (isNew || isMade) announce('settings', [id as keyof SharedSettings], isMade)
  // Sliders tell a change at every key.
  if (isMade && control.type !== 'range') endSeries()
}

/** Numeric fields hold their limits first. */
export function startSettings() {
  for (const type of ['input', 'change']) document.addEventListener(type, hearControl, true)
  showSettings()
}
