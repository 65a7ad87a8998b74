import { type ControlValue, held, writeControl } from '../markup/controls'
import { $, setText } from '../markup/element'
import { onStage } from '../state/easel'
import { OF_ALL_MAPS, otherSettings, type SettingId, type SharedSettings } from '../state/settings'
import { S } from '../state/state'
import { readSetting, settingText } from './read-settings'
import { isBeingTyped } from './typing'

/** What the control of a setting means. */
export const chosenIn = (control: HTMLInputElement) =>
  readSetting(control.id as SettingId, held(control))

/** What stands beside the sliders. */
const WORDS: Partial<Record<SettingId, (value: never) => string>> = {
  mapBaseOp: (percent: number) => `${percent}%`,
  d3Smooth: String,
}

/**
 * Shows the settings of the map on the stage in the panels. A control that means the same already stays as
 * it is, and so does a field in which somebody types.
 */
export function showSettings(ids: readonly (keyof SharedSettings)[] = OF_ALL_MAPS) {
  if (!onStage()) return
  for (const id of ids) {
    const control = $<HTMLInputElement>(id)
    if (!control) continue
    const value = S.settings[id]
    if (chosenIn(control) !== value && !isBeingTyped(control)) {
      writeControl(control, settingText(value) as ControlValue)
    }
    const words = WORDS[id]
    if (words) setText($(`${id}V`), words(value as never))
  }
}

/** Gives settings other values, also in the panels. Nothing is made of them by that. */
export function putSettings(values: Partial<SharedSettings>) {
  const changed = otherSettings(S.settings, values) as (keyof SharedSettings)[]
  if (changed.length) S.settings = { ...S.settings, ...values }
  showSettings(changed)
}
