/*
 * Follows boxes on a slide through a project: restored, saved again, filled with the page's
 * current terrain, moved inside and moved as a whole. The first test is one long sequence in which
 * each drag starts from the view that the last one left, so its steps can't be reordered. The
 * second test draws terrain in 3D straight onto a canvas, without any slide.
 */
import { beforeAll, expect, test } from 'vitest'
import { h } from '../src/core/markup/element'
import { DEM } from '../src/core/state/dem'
import { tolLive } from '../src/embeds/live/live'
import { lessonEndTeach, lessonStartTeach } from '../src/lesson/deck/modes'
import { slideObjects } from '../src/lesson/records/state'
import { projRestore } from '../src/project/workspace/restore'
import { projSnapshot } from '../src/project/workspace/snapshot'
import { load, ridge } from './ridge'
import { doublePress, drag, key, onPage, openWorkbench } from './workbench'

beforeAll(openWorkbench)

const frame = () => new Promise(requestAnimationFrame)

/** Boxes as other versions of the program write them. */
const boxes = [
  {
    id: 'a',
    type: 'live',
    x: 0.05,
    y: 0.1,
    w: 0.33,
    h: 0.36,
    view: { lon: 119.1, lat: 31.05, z: 11 },
  },
  {
    id: 'b',
    type: 'live',
    kind: '3d',
    x: 0.62,
    y: 0.1,
    w: 0.33,
    h: 0.36,
    view: { yaw: 0.55, pitch: 0.72, zoom: 1 },
  },
  { id: 'c', type: 'page', title: '图 1', x: 0.3, y: 0.6, w: 0.3, h: 0.3, deco: [] },
]

const window2d = () => document.querySelector('#liveLayer [data-obj="a"]')!
const block = () => document.querySelector<HTMLCanvasElement>('[data-obj="b"] canvas:last-of-type')!

test('boxes of a project show the terrain of the page, are moved inside, and are saved as they were', async () => {
  await load(ridge('甲'))
  // The round trip through JSON gives a plain copy, as a project file would hold it, into which
  // the boxes can be put.
  const project = JSON.parse(JSON.stringify(await projSnapshot()))
  project.lesson.slides[0].deco = boxes
  expect(await projRestore(project)).toBe(true)
  await frame()
  await frame()
  const saved = JSON.parse(JSON.stringify(await projSnapshot()))
  expect(saved.lesson.slides[0].deco).toMatchObject(boxes)
  expect(saved.lesson.slides[0].decoEnv).toBeUndefined()
  const tags = [...document.querySelectorAll('.live-tag')].map(({ textContent }) => textContent)
  // Only the two live boxes carry a tag; the page box has none.
  expect(tags).toEqual(['DEM 图 · 甲', '三维地形 · 甲'])
  await expect.poll(() => window2d().querySelector('.lg-ct path')).not.toBeNull()
  await expect.poll(() => block().hidden).toBe(false)
  const lines = '#liveLayer [data-obj="c"] .lg-ct path'
  await expect.poll(() => document.querySelector(lines)).not.toBeNull()

  const other = ridge('乙')
  await load(
    new DEM(
      other.cols,
      other.rows,
      other.data.map((height) => height + 1000),
      other,
    ),
  )
  // The new terrain is 1000 m higher, so contour numbers such as 1150 or 1250 show that the box
  // was redrawn, not just renamed.
  await expect.poll(() => window2d().textContent).toMatch(/1\d50.*乙/s)

  const at = onPage(200, 150)
  const view = () => slideObjects()[0] as unknown as { x: number; view: { lon: number } }
  const move = () => drag([at, { x: at.x + 20, y: at.y }])
  // A double press opens the box, so that drags move the map inside it. Twenty pixels there and
  // back must give the saved view again, to about four decimals.
  doublePress(at)
  move()
  drag([at, { x: at.x - 20, y: at.y }])
  const place = Object.entries(boxes[0].view!).map(([name, value]) => [
    name,
    expect.closeTo(value, 4),
  ])
  expect(view().view).toEqual(Object.fromEntries(place))
  move()
  key('Escape')
  expect(view().view.lon).toBeLessThan(119.1)
  const { lon } = view().view
  // After Escape the same drag moves the box itself: its longitude stays, and x grows from 0.05 to
  // more than 0.06.
  move()
  expect([view().view.lon, view().x > 0.06]).toEqual([lon, true])
  // The block in the other box is turned there and back.
  const [turned, side] = [slideObjects()[1] as unknown as { view: object }, onPage(750, 150)]
  // Holds the old view for comparison, which works because turning puts a new object in its place.
  const before = turned.view
  doublePress(side)
  drag([side, { x: side.x + 20, y: side.y }])
  expect(turned.view).not.toEqual(before)
  drag([side, { x: side.x - 20, y: side.y }])
  const angles = Object.entries(before).map(([name, value]) => [name, expect.closeTo(value, 4)])
  expect(turned.view).toEqual(Object.fromEntries(angles))
  key('Escape')
  lessonStartTeach()
  await frame()
  // In class the map moves without a double press, but only for the time of the class: ending it
  // brings the longitude back.
  drag([onPage(200, 150), onPage(220, 150)])
  expect(view().view.lon).toBeLessThan(lon)
  lessonEndTeach()
  expect(view().view.lon).toBe(lon)
})

test('any terrain is drawn in 3D on a surface of the caller', () => {
  const surface = h('canvas')
  const drawer = tolLive.make3d(surface, { yaw: 0, pitch: 2, zoom: 0 })
  expect(drawer.draw(ridge(), 200, 100)).toBe(true)
  // The view is brought into range on creation: a pitch of 2 becomes 1.35 and a zoom of 0 becomes
  // 1.
  expect(drawer.view).toEqual({ yaw: 0, pitch: 1.35, zoom: 1 })
  const { data } = surface.getContext('2d')!.getImageData(0, 0, 200, 100)
  // A blank surface would have one or two byte values; more than 50 mean a shaded picture.
  expect(new Set(data).size).toBeGreaterThan(50)
  // draw() reports false instead of throwing, both for a surface only 6 pixels wide and after
  // destroy().
  expect(drawer.draw(ridge(), 6, 100)).toBe(false)
  drawer.destroy()
  expect(drawer.draw(ridge(), 200, 100)).toBe(false)
})
