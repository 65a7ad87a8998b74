import { showSettings } from '../../core/input/panels'
import { readSettings, settingTexts } from '../../core/input/read-settings'
import { readControls } from '../../core/markup/controls'
import { $ } from '../../core/markup/element'
import { pickFields } from '../../core/state/layer-fields'
import { OF_ALL_MAPS, settingsWith } from '../../core/state/settings'
import { S } from '../../core/state/state'
import { syncParamLabels } from '../../terrain/contours/layer-ui'
import type { Snapshot } from './records'

/** Controls whose values the record of a project has. The title is that of the terrain shown. */
const PROJ_UI_IDS = ['mapTitle', ...settingsWith('saved', 'layer')]

/** Settings of all maps that belong to a project. */
const SHARED = settingsWith('saved').filter((id) =>
  (OF_ALL_MAPS as string[]).includes(id),
) as typeof OF_ALL_MAPS

type Control = HTMLInputElement | HTMLSelectElement

const controls = () => PROJ_UI_IDS.map((id) => $<HTMLElement>(id) as Control).filter(Boolean)

const isBox = (control: Control): control is HTMLInputElement => control.type === 'checkbox'

export const controlValues = () => ({
  ...readControls(PROJ_UI_IDS),
  ...settingTexts(pickFields(S.settings, SHARED)),
})

/** The value that the markup gives a control. */
function presetOf(control: Control): string {
  if (control instanceof HTMLInputElement) return control.defaultValue
  const options = [...control.options]
  return (options.find((option) => option.defaultSelected) ?? options[0])?.value ?? ''
}

/** Puts the values of a project into the panels. What it lacks starts as the program does. */
export function putControls(values: Snapshot['ui'] = {}) {
  S.settings = { ...S.settings, ...readSettings(SHARED, values) }
  for (const control of controls()) {
    const value = values[control.id]
    if (isBox(control))
      control.checked = typeof value === 'boolean' ? value : control.defaultChecked
    else control.value = value === undefined ? presetOf(control) : String(value)
    if (control instanceof HTMLSelectElement && control.selectedIndex < 0) {
      control.value = presetOf(control)
    }
  }
  showSettings()
  syncParamLabels()
}
