/*
 * Tests pages inside a page through the whole workbench: editing them, moving the map in their
 * window, and how they look on the page and in pictures. The workbench is opened once and its
 * lesson is shared, so the order of the tests matters. The inner page on the first slide and its
 * annotation 山脊 come from the second test and are used by later ones. Tests that need a page of
 * their own add a slide first.
 */
import { beforeAll, expect, test } from 'vitest'
import { middleOf } from '../../../test/objects'
import { load, ridge } from '../../../test/ridge'
import {
  doublePress,
  drag,
  finger,
  key,
  onPage,
  openWorkbench,
  press,
  undo,
} from '../../../test/workbench'
import { runCommand } from '../../core/joints/commands'
import { $, h } from '../../core/markup/element'
import { S } from '../../core/state/state'
import { copySelected, pasteCopied } from '../../editing/clipboard'
import { lessonEndTeach, lessonStartTeach } from '../../lesson/deck/modes'
import { addSlide, lessonApply, removeSlide } from '../../lesson/deck/pages'
import { renderObjects } from '../../lesson/page/draw-objects'
import { addObject } from '../../lesson/page/edit-objects'
import { turned } from '../../lesson/page/object-box'
import { selectObjects } from '../../lesson/page/selection'
import { pagePicture } from '../../lesson/pictures/page-picture'
import { LESSON, type SubPage, slideObjects } from '../../lesson/records/state'
import { addAnnotation, newAnnotation } from '../../mapview/tools/annotate'

beforeAll(openWorkbench)

const frame = () => new Promise(requestAnimationFrame)
/**
 * Looks the record up anew at each call, on whichever page is being edited. With several inner
 * pages it answers the first.
 */
const inner = () => slideObjects().find((object): object is SubPage => object.type === 'page')!
/**
 * Objects are placed in shares of the page, which onPage takes as pixels of a page of 960 by 540.
 */
const middle = () => {
  const { x, y, w, h } = inner()
  return onPage((x + w / 2) * 960, (y + h / 2) * 540)
}
const windowTexts = () => {
  const texts = document.querySelectorAll('#liveLayer text')
  return [...texts].map(({ textContent }) => textContent)
}

test.each<[title: string, name: string, look: object, advice: string]>([
  ['页中页 12', '图 12', { bg: 'blank', bgManual: 1 }, '这一小页还没有内容'],
  ['洪泛平原', '洪泛平原', { view3d: true }, '这一小页还没有 DEM 数据'],
  ['', '', {}, ''],
])(
  'the page inside "%s" is called "%s", and %j tells what it lacks',
  async (title, name, look, advice) => {
    addSlide()
    // Only the row with a bg loads a ridge. The row with view3d has to go without, since its
    // advice is that DEM data is lacking.
    if ('bg' in look) await load(ridge())
    runCommand('prepAddSub')
    // This writes to the record directly, so nothing shows until renderObjects draws again.
    Object.assign(inner(), { title, ...look })
    renderObjects()
    const note = document.querySelector<HTMLElement>('.window-advice')!
    // A hidden note counts as no advice, whatever text it still holds.
    expect(note.checkVisibility() ? note.querySelector('b')!.textContent : '').toBe(advice)
    expect($('decoObjects').textContent).toBe(name)
    removeSlide()
  },
)

test('a page inside the page is edited like any other and shows all of it in its window', async () => {
  await load(ridge('甲'))
  const { view } = S
  runCommand('prepAddSub')
  await expect.poll(windowTexts).toContain('150')

  doublePress(middle())
  // Compared by identity: the record on the slide itself is edited, not a copy.
  expect(LESSON.sub).toBe(LESSON.slides[0].deco[0])
  // The number that a press on an empty place shows would be that of the page around it.
  press(onPage(900, 60))
  // Lets waiting promise callbacks run first, so that a number shown by one of them would be
  // noticed.
  await Promise.resolve()
  expect($('pageWrap').dataset.pg).toBeUndefined()
  runCommand('prepAddSub')
  // The command that added the inner page adds nothing inside one.
  expect(slideObjects()).toEqual([])
  // The first press makes the page blank and the second makes it a map again, which the next load
  // needs.
  for (const background of ['空白', '交互']) {
    press('subSwitch')
    expect($('subSwLab').textContent).toBe(background)
  }
  await load(ridge('乙'))
  addAnnotation({ ...newAnnotation('text', [{ x: 100, y: 50 }]), text: '山脊' })
  addObject({ id: 't', type: 'text', text: '山顶', x: 0.4, y: 0.4, w: 0.2, h: 0.2 })
  // The first Escape is for whatever is still selected, as innerKeys leaves the page only when
  // nothing is.
  key('Escape')
  key('Escape')
  expect(LESSON.sub).toBeUndefined()
  // The layer 乙 belongs to the inner page alone; the page around it has its own layer and view
  // back.
  expect(S.layers.map(({ name }) => name)).toEqual(['甲'])
  expect(S.view).toEqual(view)
  await expect.poll(windowTexts).toEqual(expect.arrayContaining(['山脊', '山顶']))
})

test('the map in a window is moved on the page and in class, and no undo moves it back', async () => {
  // Makes an undo step just before the map is moved. The undo near the end must take this text
  // away and leave the map where it was dragged.
  addObject({ id: 'n', type: 'text', text: '一', x: 0, y: 0, w: 0.1, h: 0.1 })
  const at = middle()
  const move = (options = {}) => {
    // Copied, so that a view changed in place can't change the value compared with. Dragging to
    // the right brings what lies further left into sight, so x gets smaller.
    const before = { ...inner().view! }
    drag([at, { x: at.x + 30, y: at.y }], options)
    expect(inner().view!.x).toBeLessThan(before.x)
  }
  const { view } = S
  move()
  // The window itself has stayed where it was.
  expect(inner().x).toBeCloseTo(0.29)
  // By its edges and its grip the window is moved itself.
  const [left, right] = [inner().x, inner().x + inner().w].map((x) =>
    onPage(x * 960, inner().y * 540),
  )
  for (const place of [
    { x: left.x + 6, y: at.y },
    { x: right.x - 20, y: right.y + 20 },
  ]) {
    // At a page width of 960, 50 pixels are about 0.052 of it; more than 0.03 is enough here. The
    // map's view must stay the same.
    const { x, view: map } = inner()
    drag([place, { x: place.x + 50, y: place.y }])
    expect([inner().x > x + 0.03, inner().view]).toEqual([true, map])
    // Both places were worked out before the loop, so the window has to be back for the second
    // one.
    undo()
  }
  lessonStartTeach()
  await frame()
  // Afterwards the keys are for the page, whoever had them.
  const field = h('input')
  // A focused field would keep the keys; dragging in the window has to take the focus from it.
  document.body.append(field)
  field.focus()
  move({ pointerType: 'touch' })
  expect(document.activeElement).toBe(document.body)
  field.remove()
  lessonEndTeach()
  const looked = inner().view
  undo()
  expect(slideObjects().map(({ id }) => id)).not.toContain('n')
  expect(inner().view).toEqual(looked)
  expect(S.view.x).toBeCloseTo(view.x)
})

/** Some display frames, in which windows draw their maps. */
async function frames() {
  for (let n = 0; n < 3; n++) await frame()
}

test('what is seen in a window goes with the pointer, however that is turned', async () => {
  lessonApply(0)
  const ridgeName = () =>
    middleOf(
      [...document.querySelectorAll('#liveLayer text')].find(
        (text) => text.textContent === '山脊',
      )!,
    )
  // The shift is measured on the screen, so a window that moved its map along its own turned axes
  // would fail at 30° and 90°.
  for (const rot of [0, 30, 90]) {
    Object.assign(inner(), { rot })
    renderObjects()
    await frames()
    const [at, before] = [middle(), ridgeName()]
    drag([at, { x: at.x + 24, y: at.y - 14 }])
    await frames()
    const moved = ridgeName()
    expect([moved.x - before.x, moved.y - before.y].map(Math.round), `${rot}°`).toEqual([24, -14])
    // The wheel draws near what lies under it.
    const [clientX, clientY] = [at.x + 50, at.y + 40]
    const away = ({ x, y }: typeof at) => [x - clientX, y - clientY]
    const wheel = { clientX, clientY, deltaY: -120, bubbles: true, cancelable: true }
    document.elementFromPoint(clientX, clientY)!.dispatchEvent(new WheelEvent('wheel', wheel))
    await frames()
    // Distances of the name from the pointer, before and after the wheel. Both must grow by about
    // the same factor.
    const [[x, y], [nearX, nearY]] = [away(moved), away(ridgeName())]
    expect(nearX / x, `${rot}°`).toBeGreaterThan(1.05)
    expect(nearX / x, `${rot}°`).toBeCloseTo(nearY / y, 1)
  }
  // Two fingers that move apart draw what lies between them.
  Object.assign(inner(), { rot: 0 })
  renderObjects()
  await frames()
  const [at, before] = [middle(), ridgeName()]
  // The fingers go from 60 to 90 pixels apart, a factor of 1.5. The first stays at 30 left of the
  // middle, so distances are measured from there. A precision of 0.5 allows about 0.16 either way.
  const beside = (way: number) => ({ x: at.x + way, y: at.y })
  finger('pointerdown', 1, beside(-30))
  finger('pointerdown', 2, beside(30))
  finger('pointermove', 2, beside(60))
  finger('pointerup', 2, beside(60))
  finger('pointerup', 1, beside(-30))
  await frames()
  expect((ridgeName().x - at.x + 30) / (before.x - at.x + 30)).toBeCloseTo(1.5, 0.5)
})

test('what stands on a page stands at the same place in its window, whatever the shape of that', () => {
  addSlide()
  runCommand('prepAddSub')
  // Its middle is at 0.2 across and 0.75 down, which is -0.3 and 0.25 from the middle of the page.
  const mark = { id: 'm', type: 'shape', kind: 'rect', x: 0.1, y: 0.6, w: 0.2, h: 0.3 } as const
  const unseen = { ...mark, id: 'u', hidden: true }
  Object.assign(inner(), { bg: 'blank', bgManual: 1, deco: [mark, unseen] })
  const sizes = [[0.6, 0.2], [0.2, 0.6]] // biome-ignore format: pairs
  for (const [w, h] of sizes) {
    Object.assign(inner(), { x: 0.1, y: 0.2, w, h })
    renderObjects()
    const window = $('liveLayer').querySelector('.map-content')!.getBoundingClientRect()
    // The width of the largest 16:9 page that fits into the window. For both sizes that is 192 on
    // a page of 960 by 540: the height limits the first, the width the second.
    const width = Math.min(window.width, (window.height * 16) / 9)
    const { x, y } = middleOf($('liveLayer').querySelector('[data-deco="m"]')!)
    const [across, down] = [x - window.x - window.width / 2, y - window.y - window.height / 2]
    expect([across / width, (down / width) * (16 / 9)]).toEqual(
      [-0.3, 0.25].map((way) => expect.closeTo(way, 1.5)),
    )
    expect($('liveLayer').querySelector('[data-deco="u"]')).toBeNull()
  }
  removeSlide()
})

test('a window covers what lies below it and not what lies above, also in pictures', async () => {
  addSlide()
  const red = h('canvas', { width: 96, height: 54 })
  const pen = red.getContext('2d')!
  pen.fillStyle = '#f00'
  pen.fillRect(0, 0, 96, 54)
  addObject({ id: 'p', type: 'img', src: red.toDataURL(), x: 0, y: 0, w: 1, h: 1 })
  runCommand('prepAddSub')
  inner().bg = 'blank'
  inner().bgManual = 1
  const box = { x: 0.45, y: 0.45, w: 0.1, h: 0.1 }
  addObject({ id: 's', type: 'shape', kind: 'rect', fill: '#0000ff', fillAlpha: 1, ...box })
  renderObjects()
  const picture = await pagePicture(480)
  const seen = picture.getContext('2d')!
  // Reads one pixel at shares of the picture, which is 480 by 270. The three places are beside the
  // window, on it, and on the blue shape above it.
  const at = (x: number, y: number) => [...seen.getImageData(480 * x, 270 * y, 1, 1).data]
  expect([at(0.1, 0.1), at(0.6, 0.6), at(0.5, 0.5)]).toEqual([
    [255, 0, 0, 255],
    [255, 255, 255, 255],
    [0, 0, 255, 255],
  ])
})

test('a picture shows a window where it lies on the page, turned like that', async () => {
  addSlide()
  // Reaches beyond the page on all sides, so that everything around the window is red.
  const page = { x: -0.1, y: -0.1, w: 1.2, h: 1.2 }
  addObject({ id: 'p', type: 'shape', kind: 'rect', fill: '#ff0000', ...page })
  runCommand('prepAddSub')
  const place = { x: 0.3, y: 0.2, w: 0.3, h: 0.25, rot: 30 }
  // Without a title drawLabel draws nothing. Its dark pill would otherwise lie where the upper
  // left corner is read.
  Object.assign(inner(), { title: '', bg: 'blank', bgManual: 1, ...place })
  renderObjects()
  const pen = (await pagePicture(960)).getContext('2d')!
  const corners = [[-1, -1], [1, -1], [1, 1], [-1, 1]] // biome-ignore format: pairs
  /** Whether the window is seen at places near its corners: so far from its middle, in halves of its sides. */
  const seen = (share: number) =>
    corners.map(([across, down]) => {
      // Half the sides are 0.3 * 960 / 2 = 144 and 0.25 * 540 / 2 = 67.5, around a middle at 432
      // and 175.5. Green tells the white window from the red shape, which has none.
      const [x, y] = turned(share * across * 144, share * down * 67.5, 30)
      return pen.getImageData(432 + x, 175.5 + y, 1, 1).data[1] > 128
    })
  // At 0.9 all four places lie just inside the turned window, at 1.15 just outside.
  expect([seen(0.9), seen(1.15)]).toEqual([Array(4).fill(true), Array(4).fill(false)])
  removeSlide()
})

test('a page inside a page holds no further ones, from wherever they come', () => {
  lessonApply(0)

  selectObjects([inner()])
  copySelected()
  doublePress(middle())
  const before = slideObjects().length
  pasteCopied()
  expect(slideObjects()).toHaveLength(before)
  expect($('toast').textContent).toBe('页中页里不能再插页中页（只允许一层）')
  // Back on the outer page the same copy can be pasted, so being refused did not use it up.
  press('subExit')
  pasteCopied()
  expect(slideObjects().filter(({ type }) => type === 'page')).toHaveLength(2)
})
