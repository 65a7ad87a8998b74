import { operation } from '../../core/joints/operation'
import { mk } from '../../core/markup/element'
import { isWholePage, onStage } from '../../core/state/easel'
import { S } from '../../core/state/state'
import { type Area, type PageSize, standAbove } from '../../core/windows/in-sight'
import { growth } from '../contours/contour-labels'
import type { ScreenPainter } from './screen-layer'
import { markText, widthOf } from './screen-marks'

/** Whom the licence of what the map shows wants named on it. The features put their source on this. */
export const dataCredit = operation((): string | undefined => undefined)

/** Pixels of a plain stage. */
const SIZE = 9.5
const HEIGHT = 13
const FROM_EDGE = { right: 15, bottom: 9 }

/** The lower right corner of a plain map, where the credit stands when one is due. */
export function creditPlace({ W, H }: PageSize): Area | undefined {
  const text = S.mapMode ? undefined : dataCredit()
  if (!text) return undefined
  const unit = growth()
  const right = W - FROM_EDGE.right * unit
  const bottom = H - FROM_EDGE.bottom * unit
  const left = right - widthOf(text, SIZE) * unit
  const home = { left, right, top: bottom - HEIGHT * unit, bottom }
  return isWholePage() ? standAbove(home, { W, H }) : home
}

/**
 * Maps in windows have it, too: their data needn't be that of the page. Finished maps have it beside their
 * author.
 */
export const creditMark: ScreenPainter = {
  name: 'credit of the data',
  paint(group, { W, H }) {
    const place = creditPlace({ W, H })
    if (!place) return
    const unit = growth()
    const host = mk('g', onStage() ? { id: 'dataCredit' } : {}, group)
    const letters = { size: SIZE * unit, weight: 400, edge: 2.5 * unit, anchor: 'end' } as const
    markText(host, place.right, place.bottom - 3 * unit, dataCredit()!, '#4a5768', letters)
  },
}
