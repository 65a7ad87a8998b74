import { S } from '../../core/state/state'
import { tip, toast } from '../../core/windows/messages'
import { growth } from '../../mapview/contours/contour-labels'
import type { HitTest, MapHit } from '../../mapview/hand/hit-tests'
import { evPos } from '../../mapview/hand/pointer'
import { selectOnMap } from '../../mapview/hand/tools'
import { askForText } from '../../mapview/tools/text-input'
import { moveOnSheet } from './drag'
import { editSheet, findPlaced, ON_SHEET, onSheet } from './draw'
import type { LegendText } from './legend-plate'
import { NORTH_STYLES, northStyle } from './north-arrow'
import type { Place, Rect } from './pieces'
import {
  FX_NAMES,
  type FxKey,
  mapAuthor,
  mapFx,
  mapTitle,
  setMapAuthor,
  setMapTitleUser,
  typedAuthor,
  typedTitle,
} from './settings'
import { toSheet } from './window'

/** A text around the map that the user can type over. */
interface TextDef {
  label: string
  /** What the map shows. */
  shown(): string
  /** The user's own text; while it is empty the map has one by itself. */
  typed(): string
  set(text: string): void
}

const scaleLabel = () => mapFx().texts.scaleLabel ?? ''

const TEXTS: Partial<Record<FxKey, TextDef>> = {
  title: { label: '图名', shown: mapTitle, typed: typedTitle, set: setMapTitleUser },
  scale: {
    label: '比例尺标注',
    shown: scaleLabel,
    typed: scaleLabel,
    set(text) {
      mapFx().texts.scaleLabel = text
    },
  },
  credit: { label: '制图人', shown: mapAuthor, typed: typedAuthor, set: setMapAuthor },
}

/** Asks for a text in a box with its corner at a place of the sheet. */
function askAt({ x, y }: Place, { label, shown, typed, set }: TextDef, name: string) {
  const value = shown()
  askForText(x * growth(), y * growth(), {
    value,
    placeholder: `输入${label}文字，回车确认`,
    label,
    done(text) {
      if (text === value) return
      editSheet(() => set(text))
      toast(`「${name}」已更新`)
    },
    lend(text) {
      const before = typed()
      if (text !== value) set(text)
      return () => set(before)
    },
  })
}

/** The text of the legend under a stage pixel. */
function legendTextAt(sx: number, sy: number, legend: Rect): LegendText | undefined {
  const at = toSheet(sx, sy)
  const [x, y] = [at.x - legend.x, at.y - legend.y]
  return onSheet.legend?.texts.find(
    (text) => x >= text.x && y >= text.y && x <= text.x + text.w && y <= text.y + text.h,
  )
}

function editLegendText({ key, text, x, y }: LegendText, legend: Rect) {
  const def = {
    label: '图例',
    shown: () => text,
    typed: () => mapFx().rows[key] ?? '',
    set(typed: string) {
      mapFx().rows[key] = typed
    },
  }
  askAt({ x: legend.x + x + 18, y: legend.y + y - 3 }, def, FX_NAMES.legend)
}

function nextNorthStyle() {
  editSheet(() => {
    const { north } = mapFx()
    north.style = (northStyle(north.style) + 1) % NORTH_STYLES.length
  })
  tip('指北针样式已切换（双击继续换，或点控制条上的缩略图）', 2200)
}

function edit(hit: MapHit, event: MouseEvent) {
  const key = hit.ref as FxKey
  const { rect } = findPlaced(key)!
  const legendText = key === 'legend' && legendTextAt(...evPos(event), rect)
  // Beside the author, who may be left out, stands whose data is on the map.
  const isFixed = key === 'credit' && !S.settings.mapCredit
  const text = isFixed ? undefined : TEXTS[key]
  selectOnMap(hit)
  if (legendText) editLegendText(legendText, rect)
  else if (text) {
    // Beside the scale bar lie the controls of its size.
    const below = key === 'scale' ? 0 : rect.h + 6
    askAt({ x: rect.x, y: rect.y + below }, text, FX_NAMES[key])
  } else if (key === 'north') nextNorthStyle()
  else if (key === 'legend') tip('双击图例里的文字可以改字，拖动可以挪位', 2400)
}

/** What stands on the sheet is taken hold of before all that lies below it. */
export const sheetHits: HitTest = {
  kind: ON_SHEET,
  hit(sx, sy) {
    const at = toSheet(sx, sy)
    const found = onSheet.placed.findLast(
      ({ rect: { x, y, w, h } }) =>
        at.x >= x - 2 && at.y >= y - 2 && at.x <= x + w + 2 && at.y <= y + h + 2,
    )
    return found && { kind: ON_SHEET, ref: found.piece.key }
  },
  press(hit, at) {
    if (at.event.button) return false
    selectOnMap(hit)
    return moveOnSheet(hit.ref as FxKey, at)
  },
  edit,
}
