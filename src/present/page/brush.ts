import brushSvg from 'lucide-static/icons/paintbrush-vertical.svg?raw'
import { closesOnEscape } from '../../core/input/escape'
import type { PointerHandler } from '../../core/input/input'
import { announce, on } from '../../core/joints/announce'
import type { Command } from '../../core/joints/commands'
import { $ } from '../../core/markup/element'
import { toast } from '../../core/windows/messages'
import { withRoom } from '../../editing/fields/room'
import { deckBefore, recordDeckEdit } from '../../lesson/deck/deck-history'
import { redrawObjects } from '../../lesson/page/draw-objects'
import { objectAt } from '../../lesson/page/object-box'
import { lessonSel, selectObjects } from '../../lesson/page/selection'
import { kindOf, type PageObject, type TextObject } from '../../lesson/records/objects'
import { screenToPage } from '../../lesson/records/page-scale'
import { LESSON } from '../../lesson/records/state'
import { lettersOf, putLetters } from '../../objects/table/styles'

/** How an object lies on the page. The brush takes it along, but leaves it where the source has none. */
const TURN = ['rot', 'flipX', 'flipY']

/** What makes the look of an object, whatever its type. */
const STYLE_KEYS = [
  ...['font', 'size', 'color', 'bold', 'italic', 'underline', 'strike', 'baseline', 'textCase'],
  ...['list', 'indent', 'textShadow', 'align', 'bg', 'bgAlpha', 'hilite', 'hiliteAlpha'],
  ...['borderColor', 'borderWidth', 'borderStyle', 'radius', 'padding', 'lineHeight'],
  ...['letterSpacing', 'textAlpha', 'fill', 'fillAlpha', 'stroke', 'strokeWidth', 'dash', 'alpha'],
  ...['shadow', 'fBright', 'fContrast', 'fSat', 'fGray', 'fSepia'],
  ...['outline', 'outlineColor', 'outlineWidth', 'tbStyle', 'tbHead', ...TURN],
]

interface Brush {
  /** What the look is from. */
  type: PageObject['type']
  look: Record<string, unknown>
  /** Of a table, what texts can take from it. */
  letters?: Partial<TextObject>
  /** Escape no longer drops it. */
  forget(): void
}

let brush: Brush | undefined

function drop() {
  brush?.forget()
  brush = undefined
  announce('tool')
}

function cancel() {
  drop()
  toast('已取消格式刷', 1800)
}

/** Takes the look of the selected object, for the next one that is pressed. */
export function formatBrush() {
  const object = lessonSel()
  if (!object) return toast('先选中一个对象，再点格式刷', 2200)
  drop()
  const styles = Object.entries(object).filter(([key]) => STYLE_KEYS.includes(key))
  if (!styles.length) return toast('这个对象没有可复制的样式', 2200)
  const look = structuredClone(Object.fromEntries(styles))
  const letters = object.type === 'table' ? lettersOf(object) : undefined
  brush = { type: object.type, look, letters, forget: closesOnEscape($('pageWrap'), cancel) }
  announce('tool')
  toast('格式刷已拿起：点一下目标对象，或按 Esc 取消', 3000)
}

/**
 * Gives an object what it can have of the look; within one type also what the source has by its presets alone.
 */
function paint(object: PageObject, { type, look, letters }: Brush) {
  const record = object as unknown as Record<string, unknown>
  if (object.type === type) {
    for (const key of STYLE_KEYS) if (!(key in look) && !TURN.includes(key)) delete record[key]
    Object.assign(record, structuredClone(look))
  } else {
    const has = ([key]: [string, unknown]) =>
      TURN.includes(key) || key in (kindOf(object)?.presets ?? {})
    Object.assign(record, Object.fromEntries(Object.entries({ ...look, ...letters }).filter(has)))
    if (object.type === 'table' && type === 'text') putLetters(object, look)
  }
}

/** While the brush is held, the next press on the page is its own. */
export const brushPointer: PointerHandler = {
  press({ button, clientX, clientY, target }) {
    if (!brush || button !== 0 || !$('desk').contains(target as Node)) return false
    const object = objectAt(...screenToPage(clientX, clientY))
    if (!object) {
      cancel()
      return true
    }
    const before = deckBefore()
    const held = brush
    withRoom([object], () => paint(object, held))
    const isPainted = recordDeckEdit(before) || object.type === held.type
    drop()
    selectObjects([object])
    redrawObjects()
    toast(isPainted ? '格式已套用' : '这两个对象没有可以套用的相同格式', isPainted ? 1800 : 2600)
    return true
  },
}

export const brushCommand: Command = {
  act: 'fmtBrush',
  label: '格式刷',
  title: '把选中对象的字体/颜色/边框/填充/滤镜套到下一个对象',
  icon: brushSvg,
  run: formatBrush,
  on: () => !!brush,
  enabled: () => LESSON.mode === 'prep',
}

export function startBrush() {
  on('mode', () => brush && drop())
}
