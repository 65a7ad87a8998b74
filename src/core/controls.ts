import { $ } from './element'

/** What a control of the panels holds: its text, or whether its box is ticked. */
export type ControlValue = string | boolean

const isBox = (control: HTMLInputElement) => control.type === 'checkbox'

const held = (control: HTMLInputElement) => (isBox(control) ? control.checked : control.value)

/** What controls hold, by element id; those that the page lacks are left out. */
export function readControls(ids: readonly string[]): Record<string, ControlValue> {
  const controls = ids.map((id) => $<HTMLInputElement>(id)).filter(Boolean)
  return Object.fromEntries(controls.map((control) => [control.id, held(control)]))
}

/** Sets a control without running its change handlers. */
export function writeControl(control: HTMLInputElement, value: ControlValue | undefined) {
  if (isBox(control)) control.checked = value === true
  else control.value = String(value ?? '')
}

/** Sets the controls that have another value. Answers which ones. */
export function writeControls(
  ids: readonly string[],
  values: Record<string, ControlValue>,
): string[] {
  const now = readControls(ids)
  const changed = ids.filter((id) => id in now && id in values && now[id] !== values[id])
  for (const id of changed) writeControl($(id), values[id])
  return changed
}

/** Whether a box is ticked. One that the page lacks counts as ticked. */
export function isTicked(id: string): boolean {
  return $<HTMLInputElement>(id)?.checked ?? true
}
