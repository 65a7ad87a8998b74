import { $ } from '../core/markup/element'
import { S } from '../core/state/state'
import { type Area, elementsOnPage, type PageSize } from '../core/windows/in-sight'
import { growth } from '../mapview/contours/contour-labels'
import { legend3dPlace } from '../terrain3d/legend'
import { findPlaced } from './around/draw'
import type { FxKey } from './around/settings'

/** Where something on the sheet of the finished map is. */
function onSheet(key: FxKey): Area[] {
  const rect = findPlaced(key)?.rect
  if (!rect || !S.mapMode) return []
  const [left, top, right, bottom] = [rect.x, rect.y, rect.x + rect.w, rect.y + rect.h].map(
    (side) => side * growth(),
  )
  return [{ left, top, right, bottom }]
}

/** The legend of the view that is shown: each has its own. */
export function legendPlaces(page: PageSize): Area[] {
  if (S.view3d) return legend3dPlace(page)
  return S.mapMode ? onSheet('legend') : elementsOnPage($('legendFloat'))
}

/** With the credit that stands under it. */
export const scaleBarPlaces = () =>
  S.mapMode ? onSheet('scale') : elementsOnPage($('scaleBar'), $('dataCredit'))

/** Other views have none. */
export const mapTitlePlaces = () => onSheet('title')
