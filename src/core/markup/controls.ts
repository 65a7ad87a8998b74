/** What a control of the panels holds: its text, or whether its box is ticked. */
export type ControlValue = string | boolean

export type ControlValues = Readonly<Record<string, ControlValue>>

const isBox = (control: HTMLInputElement) => control.type === 'checkbox'

export const heldBy = (control: HTMLInputElement): ControlValue =>
  isBox(control) ? control.checked : control.value

/** Sets a control without running its change handlers. */
export function writeControl(control: HTMLInputElement, value: ControlValue | undefined) {
  if (isBox(control)) control.checked = value === true
  else control.value = String(value ?? '')
}
