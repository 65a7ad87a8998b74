/*
 * Draws a page of the deck in a small window while the stage holds another page, and compares the
 * stage before and after to see that nothing leaked into it. The tests share one workbench and run
 * in order: the second needs the two pages that the first leaves.
 */
import { beforeAll, expect, test } from 'vitest'
import { load, ridge } from '../../../test/ridge'
import { enter, openWorkbench } from '../../../test/workbench'
import { $, h } from '../../core/markup/element'
import { DEM } from '../../core/state/dem'
import { S } from '../../core/state/state'
import { panBy } from '../../mapview/hand/pointer'
import { selectOnMap, setView } from '../../mapview/hand/tools'
import { drawEasel, newEasel } from '../../mapview/pictures/easels'
import { addAnnotation, newAnnotation } from '../../mapview/tools/annotate'
import { zoomAt } from '../../mapview/view/view'
import { addSlide, lessonApply } from '../deck/pages'
import { LESSON } from '../records/state'
import { drawPageOn } from './page-map'

beforeAll(openWorkbench)

const W = 320
const H = 180

/** A window beside the stage that shows a page of the deck, as pages inside pages do. */
function openWindow(index: number) {
  // Counts the requests to redraw. They draw nothing by themselves, so a test calls `draw` to see
  // a change.
  let asked = 0
  const easel = newEasel(() => asked++)
  const box = h('div', { style: `position:fixed;width:${W}px;height:${H}px;overflow:clip` })
  box.append(...easel.layers)
  document.body.append(box)
  const act = (move: () => void) => drawPageOn(easel, LESSON.slides[index], W, H, move)
  const draw = () => act(() => drawEasel(W, H))
  draw()
  return { box, draw, act, asked: () => asked }
}

/** All that the stage shows, and what says so. */
const stage = () =>
  $('pageWrap').innerHTML +
  JSON.stringify([S.view, S.cam3d, S.view3d, S.cur, S.curPage, S._W, S._H, S.selObj]) +
  S.layers.map(({ id }) => id)

function leavesStage<R>(act: () => R): R {
  const before = stage()
  const result = act()
  expect(stage() === before).toBe(true)
  return result
}

const texts = (box: Element) => [...box.querySelectorAll('text')].map((text) => text.textContent)

test('a window shows the map of another page, and moving it leaves the stage alone', async () => {
  await load(ridge('甲'))
  addAnnotation({ ...newAnnotation('text', [{ x: 100, y: 50 }]), text: '山脊线' })
  enter('bmStyle', 'street')
  enter('ctColor', '#ff0000')
  const { x, y } = S.view
  addSlide()
  const other = ridge('乙')
  // The same ridge raised by 1000: a label of 1,150 in the window would come from this page, not
  // from page 0.
  await load(
    new DEM(
      other.cols,
      other.rows,
      other.data.map((height) => height + 1000),
      other,
    ),
  )
  enter('ctColor', '#0000ff')
  S.pending = newAnnotation('line', [
    { x: 1, y: 1 },
    { x: 9, y: 9 },
  ])
  selectOnMap({ kind: 'ctlab', ref: {} })

  const { box, act, draw, asked } = leavesStage(() => openWindow(0))
  expect(texts(box)).toEqual(expect.arrayContaining(['山脊线', '150']))
  expect(texts(box)).not.toContain('1,150')
  const lines = box.querySelector('.lg-ct')!
  expect(lines.getAttribute('stroke')).toBe('#ff0000')
  await expect.poll(() => box.querySelectorAll('img:not([hidden])').length).toBeGreaterThan(0)
  await expect.poll(asked).toBeGreaterThan(0)

  const [page] = LESSON.slides
  const place = lines.getBoundingClientRect()
  const told = asked()
  // Neither move draws. Each leaves its view in the page, where the next call picks it up.
  leavesStage(() => {
    act(() => panBy(40, 0))
    act(() => zoomAt(W / 2, H / 2, 2))
    draw()
  })
  expect(asked()).toBe(told + 2)
  // The same element is measured again, so a redraw has to reuse it, not replace it.
  expect(lines.getBoundingClientRect().width / place.width).toBeCloseTo(2, 1)

  lessonApply(0)
  // Zooming doubled `k`, so half of it is the scale during the pan, and `W / w` converts that from
  // stage width to window width. At a scale of 0.5, 40 pixels would be 80 units.
  expect(S.view.x).toBeCloseTo(x - 40 / ((page.view!.k / 2) * (W / page.view!.w!)), 6)
  expect(S.view.y).toBeCloseTo(y, 6)
})

test('a 3D page stands in its window in 3D while the stage shows the map', async () => {
  setView('3d')
  // Leaving page 0 writes its 3D view into it.
  lessonApply(1)
  setView('2d')
  const { box } = leavesStage(() => openWindow(0))
  const picture = box.querySelector<HTMLCanvasElement>('canvas:last-child')!
  expect(picture.hidden).toBe(false)
  const { data } = picture.getContext('2d')!.getImageData(0, 0, picture.width, picture.height)
  // These are colour bytes: an empty canvas has one distinct value, a single flat colour at most
  // four.
  expect(new Set(data).size).toBeGreaterThan(50)
})
