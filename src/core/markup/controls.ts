import { $ } from './element'

/** What a control of the panels holds: its text, or whether its box is ticked. */
export type ControlValue = string | boolean

export type ControlValues = Readonly<Record<string, ControlValue>>

const isBox = (control: HTMLInputElement) => control.type === 'checkbox'

/** What a control holds. */
export const held = (control: HTMLInputElement): ControlValue =>
  isBox(control) ? control.checked : control.value

/** What stands for the panels while the map of another page is drawn. */
let standIns: ControlValues = {}

/** Runs `act` as if controls held these values. Others keep theirs. */
export function withControls<R>(values: ControlValues, act: () => R): R {
  const before = standIns
  standIns = values
  try {
    return act()
  } finally {
    standIns = before
  }
}

/** What a control holds, by its id; nothing when the page lacks it. */
export function readControl(id: string): ControlValue | undefined {
  if (id in standIns) return standIns[id]
  const control = $<HTMLInputElement>(id)
  return control ? held(control) : undefined
}

/** What controls hold, by element id; those that the page lacks are left out. */
export function readControls(ids: readonly string[]): Record<string, ControlValue> {
  const values = ids.map((id) => [id, readControl(id)] as const)
  return Object.fromEntries(values.filter(([, value]) => value !== undefined)) as ControlValues
}

/** Sets a control without running its change handlers. */
export function writeControl(control: HTMLInputElement, value: ControlValue | undefined) {
  if (isBox(control)) control.checked = value === true
  else control.value = String(value ?? '')
}

/** Sets the controls that have another value. Answers which ones. */
export function writeControls(ids: readonly string[], values: ControlValues): string[] {
  const now = readControls(ids)
  const changed = ids.filter((id) => id in now && id in values && now[id] !== values[id])
  for (const id of changed) writeControl($(id), values[id])
  return changed
}

/** Whether a box is ticked. One that the page lacks counts as ticked. */
export function isTicked(id: string): boolean {
  return readControl(id) !== false
}
