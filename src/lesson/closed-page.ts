import { $, mk } from '../core/element'
import { isComputing } from '../core/pipeline'
import type { Sheet } from '../core/sheet'
import { S } from '../core/state'
import { pause } from '../core/timing'
import { drawSheet, newSheet } from '../mapview/sheets'
import { drawDeco } from './deco-layer'
import { envClone } from './environments'
import { whileEdited } from './late-pages'
import { drawPageOn } from './page-map'
import { pagePicture } from './page-picture'
import { PAGE_H, PAGE_W } from './page-scale'
import { pageComes } from './picture-pages'
import { LESSON, type Page } from './state'

/** Whether the terrain of a page is there. Else it is computed when the page is shown. */
export const hasTerrain = ({ env }: Page) =>
  !env || (!isComputing(env.layers) && env.layers.every(({ dem, contours }) => !dem || contours))

/** A sheet for the map of a page, and for its objects. */
function pageSheet(): Sheet {
  const sheet = { ...newSheet(() => {}), isWhole: true }
  const drawing = mk('svg', { viewBox: `0 0 ${PAGE_W} ${PAGE_H}` })
  sheet.parts.set('decoSvg', drawing)
  sheet.parts.set('decoCuts', mk('defs', {}, drawing))
  for (const id of ['decoObjects', 'decoAbove']) sheet.parts.set(id, mk('g', {}, drawing))
  return sheet
}

/** So long is waited for the map of a page, in ms. */
const LONGEST = 5000

/**
 * A picture of a page that isn't on the stage, so many pixels wide; the page stays as it is. `begin` is
 * called at the moment that it shows.
 */
export async function closedPicture(
  page: Page,
  width: number,
  begin: () => void,
): Promise<HTMLCanvasElement> {
  const sheet = pageSheet()
  const onSheet = (act: () => void) => {
    const env = page.env ? { ...page.env } : envClone()
    const cur = LESSON.slides.indexOf(page)
    const { clientWidth, clientHeight } = $('pageWrap')
    drawPageOn(sheet, { ...page, env }, clientWidth, clientHeight, (W, H) =>
      // A class can have begun since the picture was: it hides objects.
      whileEdited({ cur, sub: undefined, mode: 'prep' }, () => {
        if (!S.view3d && !S.mapHidden) drawSheet(W, H)
        act()
      }),
    )
  }
  let comes: Promise<boolean> | undefined
  onSheet(() => {
    comes = pageComes()
  })
  await Promise.race([comes, pause(LONGEST)])
  let picture: Promise<HTMLCanvasElement> | undefined
  onSheet(() => {
    drawDeco()
    picture = pagePicture(width)
  })
  begin()
  return picture!
}
