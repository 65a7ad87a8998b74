import { readNumber } from '../basics/numbers'
import type { ControlValues } from '../markup/controls'
import { $ } from '../markup/element'
import { PRESETS, type SettingId, type Settings } from '../state/settings'
import { withinLimits } from './numeric-fields'

/** What blank fields mean: no lines, automatic heights, none of it. In others a blank is the preset. */
const BLANK: Partial<Settings> = {
  ctInterval: undefined,
  ctBase: undefined,
  ctTop: undefined,
  ctSmooth: 0,
  ctIndex: 0,
}

/** Copies of the controls of the panels, which stay as they are while one of these takes a text. */
const copies = new Map<SettingId, HTMLInputElement>()

function copyOfControl(id: SettingId): HTMLInputElement | undefined {
  const copy = copies.get(id) ?? ($(id)?.cloneNode(true) as HTMLInputElement | undefined)
  if (copy) copies.set(id, copy)
  return copy
}

/** A word that the control of a setting takes; else nothing. */
function readWord(id: SettingId, text: string): string {
  const control = copyOfControl(id)
  if (!control) return text
  control.value = text
  // What is no colour becomes black.
  return control.type === 'color' && control.value !== text.toLowerCase() ? '' : control.value
}

/** A number as the control of a setting takes it: it rounds and holds limits. */
function readAmount(id: SettingId, text: string): number | undefined {
  const number = readNumber(text)
  const control = copyOfControl(id)
  if (number === undefined || !control) return number
  control.value = String(number)
  const taken = readNumber(control.value)
  return taken === undefined ? undefined : withinLimits(control, taken)
}

/** The value of a setting by what a control holds, or a file. What makes no sense becomes the preset. */
export function readSetting<Id extends SettingId>(id: Id, held: unknown): Settings[Id] {
  const preset: Settings[SettingId] = PRESETS[id]
  const read = (): Settings[SettingId] => {
    if (typeof preset === 'boolean') return typeof held === 'boolean' ? held : preset
    const text = String(held ?? '').trim()
    if (!text) return id in BLANK ? BLANK[id] : preset
    return typeof preset === 'string'
      ? readWord(id, text) || preset
      : (readAmount(id, text) ?? preset)
  }
  return read() as Settings[Id]
}

/** Settings by the texts of a file. Those that it lacks are as `others` have them. */
export function readSettings<Id extends SettingId>(
  ids: readonly Id[],
  texts: ControlValues = {},
  others: Partial<Settings> = PRESETS,
): Pick<Settings, Id> {
  const values = ids.map((id) => [id, id in texts ? readSetting(id, texts[id]) : others[id]])
  return Object.fromEntries(values) as Pick<Settings, Id>
}
