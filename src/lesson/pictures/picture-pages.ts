import { pause } from '../../core/basics/timing'
import { operation } from '../../core/joints/operation'
import { redraw } from '../../core/joints/redraw'
import { S } from '../../core/state/state'
import { hideLoading, showLoading, updateLoading } from '../../core/work/busy'
import { basemapImages } from '../../mapview/basemap/basemap'
import type { MapHit } from '../../mapview/hand/hit-tests'
import { selectOnMap, switchView } from '../../mapview/hand/tools'
import { commitTextInput } from '../../mapview/tools/text-input'
import { settleEdit } from '../../mapview/undo/history'
import { isComputing } from '../../terrain/layer/pipeline'
import { whyNoSatellite } from '../../terrain3d/satellite'
import { d3Work } from '../../terrain3d/terrain-grid'
import { renderObjects } from '../page/draw-objects'
import { applyPageState, keepFitted, lessonCaptureState } from '../page/page-state'
import { selectedObjects, selectObjects } from '../page/selection'
import { activePage, LESSON, type Page } from '../records/state'
import { pagePicture } from './page-picture'

/**
 * Settles when all has come that the page on the stage shows; false when a part can't be had. Whoever
 * shows something that comes late puts a wrapper around this.
 */
export const pageComes = operation(async (): Promise<boolean> => {
  while (isComputing()) await pause(50)
  if (S.mapHidden) return true
  if (S.view3d) return !S.settings.d3Sat || !d3Work()?.geo || !(await whyNoSatellite())
  const tiles = await Promise.allSettled(basemapImages().map((tile) => tile.decode()))
  return tiles.every(({ status }) => status === 'fulfilled')
})

/** Puts the page of `LESSON` on the stage, by itself: panels and cards don't follow. */
function showPage() {
  const page = activePage()!
  applyPageState(page)
  // A caption takes room from the page on the stage, too.
  keepFitted(page)
  renderObjects()
  redraw()
}

/** How a page was looked at, before its picture is taken. */
function keepPage(page: Page): () => void {
  const before = { ...page }
  return () => {
    for (const key of Object.keys(page) as (keyof Page)[]) if (!(key in before)) delete page[key]
    Object.assign(page, before)
  }
}

/** Keeps what the workbench shows. The answer brings it back. */
function keepStage(): () => void {
  commitTextInput()
  settleEdit()
  lessonCaptureState()
  const { cur, sub, slides } = LESSON
  const { shown, selObj } = S
  const [view, cam3d] = [{ ...S.view }, { ...S.cam3d }]
  const selected = selectedObjects()
  const pages = slides.map(keepPage)
  const putPages = () => {
    for (const putBack of pages) putBack()
  }
  return () => {
    putPages()
    Object.assign(LESSON, { cur, sub })
    applyPageState(activePage()!)
    // The page that was left has just been told how it was seen.
    putPages()
    // The atlas may have lain over the page, and the map workspace shows it in its own way.
    if (shown !== S.shown) switchView(shown)
    Object.assign(S, { view, cam3d })
    renderObjects()
    redraw()
    if (selObj) selectOnMap(selObj as MapHit)
    else selectObjects(selected)
  }
}

/** Whether the stage shows pages only for their pictures. */
export const isPicturing = () => !!LESSON.isPictured

/** So long is waited for the map of a page, in ms. */
const LONGEST = 20_000

/**
 * Takes a picture of each page, so many pixels wide: shows it until its map is complete, then the
 * page from before. `isWhole` tells whether all of the map has come. The program is covered
 * meanwhile; false when the user cancelled.
 */
export async function picturePages(
  pages: readonly Page[],
  width: number,
  take: (picture: HTMLCanvasElement, page: Page, isWhole: boolean) => void,
): Promise<boolean> {
  const putBack = keepStage()
  let cancel = () => {}
  const stop = new Promise<'stop'>((resolve) => {
    cancel = () => resolve('stop')
  })
  const work = showLoading('', cancel)
  LESSON.isPictured = true
  try {
    for (const [index, page] of pages.entries()) {
      updateLoading(work, `正在准备页面图片 ${index + 1} / ${pages.length}…`)
      Object.assign(LESSON, { cur: LESSON.slides.indexOf(page), sub: undefined })
      showPage()
      const came = await Promise.race([pageComes(), stop, pause(LONGEST).then(() => false)])
      if (came === 'stop') return false
      redraw()
      let isWhole = came
      const missing = (error: unknown) => {
        console.error('A part of the map is missing in a page picture', error)
        isWhole = false
      }
      const picture = await Promise.race([pagePicture(width, missing), stop])
      if (picture === 'stop') return false
      take(picture, page, isWhole)
    }
    return true
  } finally {
    LESSON.isPictured = false
    putBack()
    hideLoading(work)
  }
}
