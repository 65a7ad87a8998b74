import { tip, toast } from '../../core/messages'
import { growth } from '../../mapview/contour-labels'
import type { HitTest, MapHit } from '../../mapview/hit-tests'
import { evPos } from '../../mapview/pointer'
import { askForText } from '../../mapview/text-input'
import { selectOnMap } from '../../mapview/tools'
import { moveOnSheet } from './drag'
import { drawAround, findPlaced, ON_SHEET, onSheet } from './draw'
import type { LegendText } from './map-legend'
import { northStyle } from './north-arrow'
import type { Place, Rect } from './pieces'
import {
  FX_NAMES,
  type FxKey,
  mapAuthor,
  mapFx,
  mapTitle,
  setMapAuthor,
  setMapFx,
  setMapTitleUser,
} from './settings'
import { toSheet } from './window'

interface TextDef {
  label: string
  get(): string
  /** An empty text brings the automatic one back. */
  set(text: string): void
}

/** The texts around the map that can be typed over. */
const TEXTS: Partial<Record<FxKey, TextDef>> = {
  title: { label: '图名', get: mapTitle, set: setMapTitleUser },
  scale: {
    label: '比例尺标注',
    get: () => mapFx().texts.scaleLabel ?? '',
    set: (text) => setMapFx(({ texts }) => (texts.scaleLabel = text)),
  },
  credit: { label: '制图人', get: mapAuthor, set: setMapAuthor },
}

/** Asks for a text in a box with its corner at a place of the sheet. */
function askAt({ x, y }: Place, { label, get, set }: TextDef, name: string) {
  const value = get()
  askForText(x * growth(), y * growth(), {
    value,
    ...{ placeholder: `输入${label}文字，回车确认`, label, keeps: true },
    done(text) {
      if (text === value) return
      set(text)
      drawAround()
      toast(`「${name}」已更新`)
    },
  })
}

/** The text of the legend under a stage pixel. */
function legendTextAt(sx: number, sy: number): LegendText | undefined {
  const legend = findPlaced('legend')?.rect
  const at = toSheet(sx, sy)
  if (!legend) return undefined
  const [x, y] = [at.x - legend.x, at.y - legend.y]
  return onSheet.legendTexts.find(
    (text) => x >= text.x && y >= text.y && x <= text.x + text.w && y <= text.y + text.h,
  )
}

function editLegendText({ key, text, x, y }: LegendText, legend: Rect) {
  const def = {
    label: '图例',
    get: () => text,
    set: (typed: string) => setMapFx(({ rows }) => (rows[key] = typed)),
  }
  askAt({ x: legend.x + x + 18, y: legend.y + y - 3 }, def, FX_NAMES.legend)
}

function nextNorthStyle() {
  setMapFx(({ north }) => {
    north.style = (northStyle(north.style) + 1) % 4
  })
  drawAround()
  tip('指北针样式已切换（双击继续换，或点控制条上的缩略图）', 2200)
}

function edit(hit: MapHit, event: MouseEvent) {
  const key = hit.ref as FxKey
  const { rect } = findPlaced(key)!
  const legendText = key === 'legend' && legendTextAt(...evPos(event))
  const text = TEXTS[key]
  selectOnMap(hit)
  if (legendText) editLegendText(legendText, rect)
  else if (text) askAt({ x: rect.x, y: rect.y + rect.h + 6 }, text, FX_NAMES[key])
  else if (key === 'north') nextNorthStyle()
  else tip('双击图例里的文字可以改字，拖动可以挪位', 2400)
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
    selectOnMap(hit)
    return moveOnSheet(hit.ref as FxKey, at)
  },
  edit,
}
