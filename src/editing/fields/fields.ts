import { halfWidth } from '../../core/basics/full-width'
import { clamp, readNumber } from '../../core/basics/numbers'
import { isBeingTyped, lendsTyped } from '../../core/input/typing'
import type { Command } from '../../core/joints/commands'
import { writeControl } from '../../core/markup/controls'
import { h, setAttr } from '../../core/markup/element'
import {
  changeWhileMoved,
  deckBefore,
  exchange,
  recordDeckEdit,
} from '../../lesson/deck/deck-history'
import { redrawObjects } from '../../lesson/page/draw-objects'
import { editedObjects, lessonSel } from '../../lesson/page/selection'
import { kindOf, type PageObject, withPresets } from '../../lesson/records/objects'
import { LESSON } from '../../lesson/records/state'
import { type Field, fieldTable, type Look } from './field-table'
import { withRoom } from './room'

/**
 * Controls that show and edit a field of the selected objects, anywhere in the markup:
 * `<input type="range" data-field="radius">`. An `output` only shows it. Range, step, unit and
 * choices come from the table of fields.
 */
type Control = HTMLInputElement

const rowOf = (name: string): Field => fieldTable[name] ?? {}

/** What absent fields mean that every type of object has. */
const COMMON = { rot: 0, hideInTeach: false, locked: false }

const lookOf = (object: PageObject): Look => ({
  ...withPresets<object, object>(object, { ...COMMON, ...kindOf(object)?.presets }),
})

/** What an object has in a field; nothing when it has no such field. */
function fieldOf(object: PageObject, name: string, look = lookOf(object)): unknown {
  const { read } = rowOf(name)
  return read ? read(object, look) : look[name]
}

/** What the leading object has in a field, as its record holds it; nothing without such a field. */
export function selectedValue(name: string): unknown {
  const object = lessonSel()
  return object && fieldOf(object, name)
}

/** Gives a value to those of the objects that have the field. */
function give(objects: readonly PageObject[], name: string, value: unknown) {
  const { write, along } = rowOf(name)
  for (const object of objects) {
    const look = lookOf(object)
    const now = fieldOf(object, name, look)
    if (now === undefined || now === value) continue
    if (write) write(object, value as never, look)
    else Object.assign(object, along?.(look, value as never), { [name]: value })
  }
}

/**
 * Changes the selected objects, or the pressed member of a group, as one undo step. False when that
 * made no difference.
 */
export function changeSelected(change: (objects: readonly PageObject[]) => void): boolean {
  const before = deckBefore()
  const objects = editedObjects()
  withRoom(objects, () => change(objects))
  redrawObjects()
  return recordDeckEdit(before)
}

/** Gives a value to those of the selected objects that have the field, as one undo step. */
export const setField = (name: string, value: unknown) =>
  changeSelected((objects) => give(objects, name, value))

/** Makes a number of each selected object larger by so much, within its range. */
export function stepField(name: string, step: number): boolean {
  const [low, high] = rowOf(name).range ?? [-Infinity, Infinity]
  return changeSelected((objects) => {
    for (const object of objects) {
      const now = fieldOf(object, name)
      if (typeof now === 'number') give([object], name, clamp(now + step, low, high))
    }
  })
}

/**
 * A command that gives a field this value. With `off` it is a switch: pressed again, it gives that.
 * Objects without such a field can't have it.
 */
export function fieldCommand(
  { name, value, off }: { name: string; value: unknown; off?: unknown },
  command: Omit<Command, 'run' | 'on' | 'enabled'>,
): Command {
  const on = () => selectedValue(name) === value
  return {
    ...command,
    on,
    enabled: () => LESSON.mode === 'prep' && selectedValue(name) !== undefined,
    run: () => setField(name, on() && off !== undefined ? off : value),
  }
}

const factorOf = ({ unit }: Field) => (unit === '%' ? 100 : 1)

const HEX = /^#([\da-f]{3}|[\da-f]{6})$/i

/** A colour as colour fields take it. */
function asHex(color: unknown): string | undefined {
  const text = String(color)
  if (HEX.test(text)) return text.length > 4 ? text : text.replace(/[^#]/g, '$&$&')
  const channels = /^rgba?\(([^)]*)\)$/
    .exec(text)?.[1]
    .split(/[\s,/]+/)
    .slice(0, 3)
    .map(Number)
  return channels?.length === 3
    ? `#${channels.map((channel) => clamp(Math.round(channel), 0, 255).toString(16).padStart(2, '0')).join('')}`
    : undefined
}

/** What a control shows for a value: in its unit, with the decimals of the step. */
function shownIn(control: Control, value: unknown, row: Field): string | boolean {
  if (typeof value === 'boolean' && control.type === 'checkbox') return value
  if (control.type === 'color') return asHex(value) ?? row.color ?? '#000000'
  if (typeof value !== 'number' || !row.range) return String(value ?? '')
  const rounded = Number((value * factorOf(row)).toFixed(row.range[2] < 1 ? 2 : 0))
  const unit = control.localName === 'output' ? (row.unit ?? '') : ''
  return `${rounded}${unit}`
}

/** A list has no place for what another program chose; it then shows that by its name. */
function offer(list: HTMLSelectElement, value: string) {
  const isOffered = [...list.options].some((option) => option.value === value)
  if (!isOffered && value) list.add(h('option', { value }, value))
}

function showField(control: Control, object?: PageObject, look?: Look) {
  const name = control.dataset.field!
  const value = object && fieldOf(object, name, look)
  if (control.disabled !== (value === undefined)) control.disabled = value === undefined
  const shown = shownIn(control, value, rowOf(name))
  const held = control.type === 'checkbox' ? control.checked : control.value
  if (isBeingTyped(control) || held === shown) return
  if (control.localName === 'select') offer(control as unknown as HTMLSelectElement, String(shown))
  writeControl(control, shown)
}

const controls = () => document.querySelectorAll<Control>('[data-field]')

function showFields() {
  const object = lessonSel()
  const look = object && lookOf(object)
  for (const control of controls()) showField(control, object, look)
}

/** The wrapper by which the controls follow the objects, also while these are dragged. */
export const thenFields = (below: () => void) => () => {
  below()
  showFields()
}

/** What a control holds, as the record has it; nothing for a number that isn't one. */
function valueIn(control: Control, row: Field): unknown {
  if (control.type === 'checkbox') return control.checked
  if (row.choices) {
    const chosen = row.choices.find(([value]) => String(value) === control.value)
    return chosen ? chosen[0] : control.value
  }
  if (!row.range) return control.value
  const number = readNumber(halfWidth(control.value))
  return number === undefined
    ? undefined
    : clamp(number, row.range[0], row.range[1]) / factorOf(row)
}

/** What a control changes: all selected objects, or only the leading one. */
const editedBy = ({ isOwn }: Field) => (isOwn ? editedObjects().slice(-1) : editedObjects())

/** Gives the objects that have the field what the control holds. */
function edit(control: Control) {
  const name = control.dataset.field!
  const row = rowOf(name)
  const value = valueIn(control, row)
  const objects = editedBy(row)
  const change = () => withRoom(objects, () => give(objects, name, value))
  if (value !== undefined) changeWhileMoved(objects, change)
  redrawObjects()
}

/** Does the same for a while. Answers the call that takes it back. */
function lend(control: Control): () => void {
  const name = control.dataset.field!
  const row = rowOf(name)
  const value = valueIn(control, row)
  const starts = editedBy(row).map((object) => [object, { ...object }] as const)
  if (value !== undefined) withRoom(editedBy(row), () => give(editedBy(row), name, value))
  return () => {
    for (const [object, start] of starts) exchange(object, start)
  }
}

/** Gives a control what the table says of its field. */
function prepare(control: Control) {
  const { range, choices } = rowOf(control.dataset.field!)
  if (range && control.type === 'range') {
    for (const [index, name] of ['min', 'max', 'step'].entries())
      setAttr(control, name, range[index])
  }
  if (range && control.type === 'text') {
    control.inputMode = 'decimal'
    lendsTyped(control, () => lend(control))
  }
  if (!(control instanceof HTMLSelectElement) || control.options.length) return
  for (const [value, label] of choices ?? []) {
    control.add(h('option', { value: String(value) }, label))
  }
}

/** Sliders, colours and texts are followed while they change; a number counts when it is typed. */
const MOVED = ':is(input[type=range], input[type=color], textarea)[data-field]'

export function startFields() {
  controls().forEach(prepare)
  const isOne = ({ target }: Event, selector: string) =>
    target instanceof Element && target.matches(selector)
  document.addEventListener('input', (event) => {
    if (isOne(event, MOVED)) edit(event.target as Control)
  })
  document.addEventListener('change', (event) => {
    if (isOne(event, '[data-field]') && !isOne(event, MOVED)) edit(event.target as Control)
  })
}
