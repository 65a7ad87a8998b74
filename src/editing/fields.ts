import { writeControl } from '../core/controls'
import { readNumber } from '../core/numbers'
import { continueRun, endRun } from '../lesson/deck-history'
import { decoRedraw } from '../lesson/deco-layer'
import { kindOf, type PageObject, withPresets } from '../lesson/objects'
import { lessonSel, selectedObjects } from '../lesson/selection'

/**
 * Controls that show and edit a field of the selected objects, anywhere in the markup:
 * `<input type="range" data-field="radius">`. An `output` only shows it.
 */
type Control = HTMLInputElement

/** What absent fields mean that every type of object has. */
const COMMON = { rot: 0, flipX: false, flipY: false, hideInTeach: false, locked: false }

/** What an object has, with what its absent fields mean. */
function fieldsOf(object: PageObject): Record<string, unknown> {
  return { ...withPresets<object, object>(object, { ...COMMON, ...kindOf(object)?.presets }) }
}

function showField(control: Control, fields: Record<string, unknown>) {
  const name = control.dataset.field!
  control.disabled = !(name in fields)
  const value = fields[name]
  const shown = typeof value === 'boolean' ? value : String(value ?? '')
  const isTyping = control === document.activeElement && control.matches('[type=text], textarea')
  if (!isTyping && control.value !== shown) writeControl(control, shown)
}

function showFields() {
  const object = lessonSel()
  const fields = object ? fieldsOf(object) : {}
  document.querySelectorAll<Control>('[data-field]').forEach((control) => {
    showField(control, fields)
  })
}

/** The layer by which the controls follow the objects, also while these are dragged. */
export const thenFields = (below: () => void) => () => {
  below()
  showFields()
}

/** What a control holds, as the field has it; nothing for a number that isn't one. */
function valueIn(control: Control): string | number | boolean | undefined {
  if (control.type === 'checkbox') return control.checked
  const isNumber = control.type === 'range' || control.inputMode === 'decimal'
  return isNumber ? readNumber(control.value) : control.value
}

/** Gives all selected objects that have the field what the control holds. */
function edit(control: Control) {
  const value = valueIn(control)
  const name = control.dataset.field!
  if (value === undefined) return showFields()
  continueRun(true)
  for (const object of selectedObjects()) {
    const fields = fieldsOf(object)
    if (name in fields && fields[name] !== value) Object.assign(object, { [name]: value })
  }
  decoRedraw()
}

/** Sliders and colours are followed while they are moved; what is typed counts when it is done. */
const MOVED = 'input[type=range][data-field], input[type=color][data-field]'

export function startFields() {
  const isOne = ({ target }: Event, selector: string) =>
    target instanceof Element && target.matches(selector)
  document.addEventListener('input', (event) => {
    if (isOne(event, MOVED)) edit(event.target as Control)
  })
  document.addEventListener('change', (event) => {
    if (!isOne(event, '[data-field]')) return
    edit(event.target as Control)
    endRun()
  })
}
