import { pause } from '../../core/basics/timing'
import { $, mk } from '../../core/markup/element'
import type { Easel } from '../../core/state/easel'
import { S } from '../../core/state/state'
import { drawEasel, newEasel } from '../../mapview/pictures/easels'
import { unseen } from '../../mapview/pictures/vector-picture'
import { isComputing } from '../../terrain/layer/pipeline'
import { whileEdited } from '../deck/late-pages'
import { drawPageObjects } from '../page/draw-objects'
import { drawPageOn } from '../page/page-map'
import { layersFor } from '../records/environments'
import { PAGE_H, PAGE_W } from '../records/page-scale'
import { LESSON, type Page } from '../records/state'
import { pagePicture } from './page-picture'
import { pageComes } from './picture-pages'

/** Whether the terrain of a page is there. Else it is computed when the page is shown. */
export const hasTerrain = ({ env }: Page) =>
  !env || (!isComputing(env.layers) && env.layers.every(({ dem, contours }) => !dem || contours))

/** An easel for the map of a page with what stands around it, and for its objects. */
function pageEasel(): Easel {
  const easel = { ...newEasel(() => {}), isWhole: true }
  const drawing = unseen.adoptNode(mk('svg', { viewBox: `0 0 ${PAGE_W} ${PAGE_H}` }))
  easel.parts.set('decoSvg', drawing)
  easel.parts.set('decoCuts', mk('defs', {}, drawing))
  for (const id of ['decoObjects', 'decoAbove']) easel.parts.set(id, mk('g', {}, drawing))
  easel.parts.set('aroundMap', mk('svg'))
  return easel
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
  const easel = pageEasel()
  const onEasel = (act: () => void) => {
    const env = { ...layersFor(page) }
    const cur = LESSON.slides.indexOf(page)
    const { clientWidth, clientHeight } = $('pageWrap')
    drawPageOn(easel, { ...page, env }, clientWidth, clientHeight, (W, H) =>
      // A class can have begun since the picture was: it hides objects.
      whileEdited({ cur, sub: undefined, mode: 'prep' }, () => {
        if (!S.view3d && !S.mapHidden) drawEasel(W, H)
        act()
      }),
    )
  }
  let comes: Promise<boolean> | undefined
  onEasel(() => {
    comes = pageComes()
  })
  await Promise.race([comes, pause(LONGEST)])
  let picture: Promise<HTMLCanvasElement> | undefined
  onEasel(() => {
    drawPageObjects()
    picture = pagePicture(width)
  })
  begin()
  return picture!
}
