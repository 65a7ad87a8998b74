import { heldBy, writeControl } from '../markup/controls'
import { $, setText } from '../markup/element'
import { onStage } from '../state/easel'
import { pickFields } from '../state/layer-fields'
import { curLayer, settingsNow } from '../state/layers'
import {
  OF_LAYER,
  otherSettings,
  PRESETS,
  type SettingId,
  type Settings,
  settingText,
} from '../state/settings'
import { S } from '../state/state'
import { readSetting } from './read-settings'
import { isBeingTyped } from './typing'

const ALL = Object.keys(PRESETS) as SettingId[]

/** What is chosen in the panels, for the settings whose controls the page has. */
export function chosenInPanels(ids: readonly SettingId[]): Partial<Settings> {
  const controls = ids.map((id) => [id, $<HTMLInputElement>(id)] as const)
  const values = controls.flatMap(([id, control]) =>
    control ? [[id, readSetting(id, heldBy(control))]] : [],
  )
  return Object.fromEntries(values)
}

/** What stands beside the sliders. */
const WORDS: { [Id in SettingId]?: (value: Settings[Id]) => string } = {
  baseOpacity: (share) => `${Math.round(share * 100)}%`,
  ctSmooth: String,
  d3Exag: (times) => times.toFixed(1),
  d3Smooth: String,
  mapBaseOp: (percent) => `${percent}%`,
}

/** Shows the settings of the map on the stage in the panels, but for the field in which somebody types. */
export function showSettings(ids: readonly SettingId[] = ALL) {
  if (!onStage()) return
  const now: Settings = { ...S.settings, ...settingsNow() }
  for (const id of ids) {
    const control = $<HTMLInputElement>(id)
    if (!control) continue
    const text = settingText(now[id])
    if (heldBy(control) !== text && !isBeingTyped(control)) writeControl(control, text)
    const words = WORDS[id] as ((value: unknown) => string) | undefined
    if (words) setText($(`${id}V`), words(now[id]))
  }
}

/**
 * Gives settings other values: those of all maps, and those of a layer. The panels show them; nothing is
 * made of them by that.
 */
export function putSettings(values: Partial<Settings>, layer = curLayer()) {
  const now: Partial<Settings> = { ...S.settings, ...layer?.settings }
  const changed = otherSettings(now, values)
  const ofLayer = changed.filter((id) => (OF_LAYER as SettingId[]).includes(id))
  const ofAll = changed.filter((id) => !ofLayer.includes(id))
  if (layer && ofLayer.length) {
    layer.settings = { ...layer.settings, ...pickFields(values, ofLayer) }
  }
  if (ofAll.length) S.settings = { ...S.settings, ...pickFields(values, ofAll) }
  if (layer === curLayer()) showSettings(changed)
}

/** Chooses a setting as a user does, in its control. */
export function chooseInPanel(id: SettingId, value: Settings[SettingId]) {
  const control = $<HTMLInputElement>(id)
  writeControl(control, settingText(value))
  control.dispatchEvent(new Event('change', { bubbles: true }))
}
