/*
 * Drives `picturePages` over a real workbench with five pages and checks what it hands out and
 * what it leaves behind. The set-up gives each page a corner mark in its own colour, so a pixel
 * tells which page a picture shows. Both tests share that deck, and the second changes the views
 * of two pages, so order matters. `state` is taken before and after a run to prove that deck,
 * selection and views came back.
 */
import { beforeAll, expect, test } from 'vitest'
import { load, ridge } from '../../../test/ridge'
import { disturb } from '../../../test/services/own-services'
import { enter, openWorkbench, press } from '../../../test/workbench'
import { $ } from '../../core/markup/element'
import { S } from '../../core/state/state'
import { setView } from '../../mapview/hand/tools'
import { addSlide, lessonApply } from '../deck/pages'
import { addObject } from '../page/edit-objects'
import { lessonCaptureState } from '../page/page-state'
import { lessonSel } from '../page/selection'
import { newObjectId, type ShapeObject } from '../records/objects'
import { LESSON, type Page } from '../records/state'
import { picturePages } from './picture-pages'

const COLORS = ['#ff0000', '#00ff00', '#0000ff', '#ffff00', '#ff00ff']

const addMark = (fill: string) =>
  addObject<ShapeObject>({
    id: newObjectId(),
    type: 'shape',
    stroke: fill,
    fill,
    x: 0,
    y: 0,
    w: 0.1,
    h: 0.1,
  })

/** Five pages with a mark of their own: over the basemap, over terrain, and one in 3D. */
beforeAll(async () => {
  await openWorkbench()
  enter('bmStyle', 'sat')
  addMark(COLORS[0])
  await load(ridge('甲'))
  for (const color of COLORS.slice(1)) {
    addSlide()
    addMark(color)
    S.view.x += 3
  }
  // Only the page added last turns 3D. Page 2 is then opened, so a run starts and must end in the
  // middle of the deck.
  setView('3d')
  lessonApply(2)
  // Where the next 3D view begins.
  S.cam3d = { ...S.cam3d, yaw: 2 }
})

/** The deck and what the workbench shows of it. */
function state(): string {
  // `picturePages` captures the open page as well, so it has to be captured before comparing.
  lessonCaptureState()
  const pages = LESSON.slides.map(({ env, thumb, thumbV, __thumbAt, ...page }) => page)
  return JSON.stringify([pages, LESSON.cur, S.view, S.shown, S.cam3d, lessonSel()?.id])
}

/**
 * Alpha is left out and each channel is padded: 255, 0, 0 gives `#ff0000`, not `#ff00`.
 */
const colorAt = (picture: HTMLCanvasElement, x: number, y: number) => {
  const [r, g, b] = picture.getContext('2d')!.getImageData(x, y, 1, 1).data
  return `#${[r, g, b].map((part) => part.toString(16).padStart(2, '0')).join('')}`
}

test('each page gets a whole picture, however late its map, and all is as it was', async () => {
  await disturb({ only: 'satellite', delay: 700 })
  const before = state()
  const taken: [page: Page, isWhole: boolean, mark: string][] = []
  const grounds = new Set<string>()
  const isDone = await picturePages(LESSON.slides, 480, (picture, page, isWhole) => {
    // A mark of 0.1 by 0.1 covers 48 × 27 pixels of a 480 × 270 picture, so (20, 12) lies inside
    // it and (240, 200) on the map.
    taken.push([page, isWhole, colorAt(picture, 20, 12)])
    grounds.add(colorAt(picture, 240, 200))
  })
  expect(isDone).toBe(true)
  expect(taken).toEqual(LESSON.slides.map((page, n) => [page, true, COLORS[n]]))
  // This is `MAP_GROUND`, which would show through where no map was drawn.
  expect(grounds).not.toContain('#efede6')
  expect(state()).toBe(before)
  expect($('loading').classList.contains('show')).toBe(false)
})

test('a tile that cannot be had is told, and a cancelled run leaves nothing behind', async () => {
  await disturb({ only: 'satellite', status: 500 })
  // Closer by: these tiles were not fetched yet.
  for (const page of LESSON.slides.slice(0, 2)) page.view!.k *= 4
  // Taken after the zoom, which belongs to the deck being compared.
  const before = state()
  const whole: boolean[] = []
  const isDone = await picturePages(LESSON.slides, 480, (_picture, _page, isWhole) => {
    whole.push(isWhole)
    // Pressed while the second picture is handed over, so the third page loses to `stop` and is
    // never taken.
    if (whole.length === 2) press('loadCancel')
  })
  expect([isDone, whole]).toEqual([false, [false, false]])
  expect(state()).toBe(before)
})
