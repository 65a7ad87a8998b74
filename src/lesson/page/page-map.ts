import { drawOn, type Easel, type MapState, stageWidth } from '../../core/state/easel'
import type { View } from '../../core/state/records'
import { S, type ViewName } from '../../core/state/state'
import { snapView } from '../../mapview/view/ground'
import { fitViewToFrame } from '../../mapview/view/view'
import { slideBgOf } from '../records/backgrounds'
import { PAGE_H, PAGE_W } from '../records/page-scale'
import type { Env, PageState } from '../records/state'
import { putView, viewNameOf } from './page-state'

/*
 * The painters of the stage draw any page on any easel: `drawPageOn` puts the page into `S` for one
 * synchronous call. So painters take elements by `part`, settings by `settingsNow`, sizes by `stageSize`
 * and `stageWidth`; they keep what they keep by element or layer; what comes late asks `redrawLater`, and
 * what only the stage has is `ofStage`.
 */

/** Windows have no room for the sheet around a finished map: they show the plain one. */
function viewNameOn({ isWhole, unseen }: Easel, page: PageState): ViewName {
  const view = viewNameOf(page)
  const isWindow = !isWhole && unseen === undefined
  return isWindow && view === 'map' ? '2d' : view
}

/** The map of a page on a stage of the same width as the real one, so that it fits its content. */
function mapOf(easel: Easel, { layers, cur }: Env, page: PageState, ratio: number): MapState {
  const { page: curPage = 0, id = null } = layers[cur] ?? {}
  return {
    layers,
    cur,
    curPage,
    pageCur: Object.assign([...S.pageCur], { [curPage]: id }),
    views: S.views.map(() => ({ x: 0, y: 0, k: 1 })),
    shown: viewNameOn(easel, page),
    cam3d: { ...S.cam3d, ...page.cam3d },
    mapHidden: slideBgOf(page) === 'blank',
    _W: stageWidth(),
    _H: stageWidth() * ratio,
  }
}

/** The views that pages have from here: in a window too the user may leave the terrain behind. */
const chosen = new WeakSet<View>()

/** Keeps with a page what its map shows. Views are kept for the width of the stage. */
function keepView(page: PageState, env: Env) {
  fitViewToFrame(stageWidth())
  page.view = S.view
  env.ground = snapView(S.view).cells ?? null
  env.cur = S.cur
  chosen.add(S.view)
  if (S.view3d) page.cam3d = S.cam3d
}

/** The widest that a page fits into a map of this size; the map goes on beside it. */
export const fittedWidth = (W: number, H: number) => Math.min(W, (H * PAGE_W) / PAGE_H)

/**
 * Runs `draw`, usually `drawEasel`, as if the page stood on the stage, W x H pixels large, with all of
 * it in sight. What moves the map on the stage moves that of the page when it runs in here, and the
 * page keeps its new view. A page without layers of its own has no map.
 */
export function drawPageOn(
  easel: Easel,
  page: PageState,
  W: number,
  H: number,
  draw: (W: number, H: number) => void,
) {
  const { env } = page
  if (!env || !(W > 0 && H > 0)) return
  const drawPage = () => {
    putView(page, !!page.view && chosen.has(page.view))
    S.view.w ??= stageWidth()
    Object.assign(S, { _W: W, _H: H })
    fitViewToFrame(fittedWidth(W, H))
    draw(W, H)
    keepView(page, env)
  }
  drawOn(easel, mapOf(easel, env, page, H / W), drawPage)
}
