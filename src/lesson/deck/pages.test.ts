/*
 * Drives the deck through a workbench that is opened once, and checks page turns, undo, class,
 * links and tools by what `LESSON`, `S` and the markup hold afterwards. The tests build on each
 * other and run in order: the second one loads the terrain 甲 on page 0, a later one puts the text
 * 黄土高原 there, and many go on from both until `openDeck` replaces the deck. That is why many of
 * them end by removing pages and layers or by undoing: what they leave behind would change the
 * counts and names expected further down.
 */
import { beforeAll, expect, test } from 'vitest'
import { load, ridge } from '../../../test/ridge'
import { enter, idle, key, openWorkbench, press, redo, undo } from '../../../test/workbench'
import { runCommand } from '../../core/joints/commands'
import { $ } from '../../core/markup/element'
import { DEM } from '../../core/state/dem'
import { curLayer, layerG } from '../../core/state/layers'
import { makeLayer, S } from '../../core/state/state'
import { tip } from '../../core/windows/messages'
import { addLayer, setCurLayer, takeOut } from '../../mapview/hand/current-layer'
import { setTool, setView } from '../../mapview/hand/tools'
import { addAnnotation, newAnnotation } from '../../mapview/tools/annotate'
import { editInSeries } from '../../mapview/undo/edit-series'
import { HIST, pushUndo } from '../../mapview/undo/history'
import { viewToLonLat } from '../../mapview/view/view'
import { buildBase } from '../../terrain/ground/base-raster'
import { recompute, updateViewshed } from '../../terrain/layer/pipeline'
import { clearAnalyses, setDEM } from '../../terrain/layer/set-dem'
import { renameLayer } from '../../workbench/layer-actions'
import { newSlideObj } from '../page/page-state'
import { applySlideBg } from '../records/backgrounds'
import { envClone } from '../records/environments'
import { newObjectId, type TextObject } from '../records/objects'
import {
  activePage,
  allObjects,
  LESSON,
  type SubPage,
  slideObjects,
  slideOf,
} from '../records/state'
import { deckBefore, recordDeckEdit } from './deck-history'
import { lessonEndTeach, lessonStartTeach } from './modes'
import { copyPage, cutPage, pastePage } from './page-clipboard'
import {
  addSlide,
  lessonApply,
  lessonEnterSub,
  lessonGo,
  moveSlide,
  openDeck,
  removeSlide,
} from './pages'

beforeAll(openWorkbench)

const PLACE = { x: 0.1, y: 0.1, w: 0.2, h: 0.2 }

const names = () => S.layers.map((layer) => layer.name)
/**
 * Counts what is drawn in the current layer's 'ct' group; a layer without that group counts as 0.
 */
const lines = () => layerG(curLayer(), 'ct')?.childElementCount ?? 0
const centre = () => viewToLonLat(S.view.x, S.view.y)!
const interval = () => $<HTMLInputElement>('ctInterval').value

function addText(text: string): TextObject {
  // The step is taken before the object is pushed, so one undo leads to the page without this
  // text.
  pushUndo()
  const object: TextObject = {
    id: newObjectId(),
    type: 'text',
    text,
    x: 0.1,
    y: 0.1,
    w: 0.4,
    h: 0.2,
  }
  slideObjects().push(object)
  return object
}

test('a basemap page comes back at the street where it was left', () => {
  Object.assign(S.view, { x: 11_580_000, y: -3_580_000, k: 0.6 })
  const [before, { k }] = [centre(), S.view]
  addSlide()
  // The new page starts far out, so the 0.6 found after the step back must have been restored and
  // not merely left standing.
  expect(S.view.k).toBeLessThan(0.001)
  lessonGo(-1)
  expect([...centre(), S.view.k]).toEqual([...before, k])
})

test('pages made from one terrain share its data, and what is done on one stays there', async () => {
  await load(ridge('甲'))
  addSlide()
  const [first, second] = [LESSON.slides[0], LESSON.slides.at(-1)!]
  // `toBe` asks for the very same object: the new page refers to the contours of the first and
  // holds no equal copy.
  expect(S.contours).toBe(first.env!.layers[0].contours)

  pushUndo()
  // Empties the list of the second page only. Had both pages one list, 甲 would be missing on page
  // 0 too.
  takeOut([curLayer()!])
  lessonApply(0)
  expect([names(), lines() > 0]).toEqual([['甲'], true])

  lessonApply(LESSON.slides.indexOf(second))
  await load(ridge('乙'))
  expect(S.dem?.name).toBe('乙')
  lessonApply(0)
  expect(names()).toEqual(['甲'])
})

test('each page keeps its interval, view and 3D camera, and a turn computes nothing', async () => {
  enter('ctInterval', '50')
  await expect.poll(() => S.contours?.interval).toBe(50)
  addSlide()
  enter('ctInterval', '20')
  await expect.poll(() => S.contours?.interval).toBe(20)
  setView('3d')
  S.cam3d.yaw = 1.5
  const [fine, last] = [S.contours, LESSON.cur]
  lessonApply(0)
  expect([interval(), S.contours!.interval, S.view3d]).toEqual(['50', 50, false])
  const coarse = S.contours
  lessonApply(last)
  expect([interval(), S.view3d, S.cam3d.yaw]).toEqual(['20', true, 1.5])
  // Gives a computation that the turn might have put off time to finish. It would replace
  // `S.contours` by a new object, and the comparison by identity with `fine` would fail.
  await new Promise((resolve) => setTimeout(resolve, 100))
  expect(S.contours).toBe(fine)
  expect(LESSON.slides[0].env!.layers[0].contours).toBe(coarse)
  setView('2d')
})

test('terrain that arrives when its page was left is there, whole, at the return', async () => {
  lessonApply(0)
  addSlide()
  const last = LESSON.cur
  pushUndo()
  takeOut([...S.layers])
  setDEM(ridge('丙'))
  // Not awaited on purpose: the page is left while its terrain is still being computed, so the
  // result has to reach the layers of that page and not those on the stage.
  const arrival = recompute(true)
  lessonApply(0)
  await arrival
  expect([names(), S.dem?.name]).toEqual([['甲'], '甲'])
  lessonApply(last)
  expect(S.dem?.name).toBe('丙')
  expect(S.baseCanvas?.width).toBe(201)
  // The ground is 201 wide, so its middle, 100.5, rounds to 101: the view was fitted to the
  // terrain although the page was not in sight when it arrived.
  expect([Math.round(S.view.x), S.view.k > 1]).toEqual([101, true])
})

test('a page and a layer added while terrain is being computed leave it in sight', async () => {
  // Tells whether the first layer has its terrain, whether that is worked out, and whether the
  // view stands over its middle. It is polled, as the computation ends some time after the page or
  // layer was added.
  const shown = () => [S.layers[0].dem?.name, !!S.layers[0].work, Math.round(S.view.x)]
  addSlide()
  takeOut([...S.layers])
  setDEM(ridge('丁'))
  addSlide()
  await expect.poll(shown).toEqual(['丁', true, 101])
  takeOut([...S.layers])
  setDEM(ridge('戊'))
  addLayer()
  await expect.poll(shown).toEqual(['戊', true, 101])
  await idle()
  removeSlide()
  removeSlide()
})

test('undo leads to the page of the edit, and redo does it there again', () => {
  lessonApply(0)
  const { id } = addText('黄土高原')
  pushUndo()
  takeOut([curLayer()!])
  // Goes elsewhere before each undo or redo, so that `LESSON.cur` can be 0 afterwards only if the
  // step itself led back.
  lessonApply(1)
  undo()
  expect([LESSON.cur, names(), slideObjects().length]).toEqual([0, ['甲'], 1])
  lessonApply(1)
  undo()
  expect([LESSON.cur, slideObjects()]).toEqual([0, []])
  lessonApply(1)
  redo()
  expect([LESSON.cur, slideObjects()[0].id]).toEqual([0, id])
  redo()
  // Taking out the only layer leaves a fresh one in its place. The undo that follows brings 甲
  // back, while the text stays for the tests below.
  expect(names()).toEqual(['新图层'])
  undo()
})

test('the map stays where it is when a text is undone', () => {
  const steps = HIST.u.length
  const before = deckBefore()
  // Nothing has changed since `before`, so no step is recorded. After the text has moved, the same
  // call records exactly one.
  expect(recordDeckEdit(before)).toBe(false)
  slideObjects()[0].x += 0.2
  expect(recordDeckEdit(before)).toBe(true)
  expect(HIST.u.length).toBe(steps + 1)
  // The view moves after the step was recorded. The undo puts the text back at 0.1 but must not
  // take the map along.
  S.view.x += 12
  const { x } = S.view
  undo()
  expect([slideObjects()[0].x, S.view.x]).toEqual([0.1, x])
})

test('undoing what was done before terrain came leaves the terrain as it is shown', async () => {
  addSlide()
  takeOut([...S.layers])
  renameLayer(curLayer()!, '平地')
  await idle()
  // Heights a fiftieth as great lead to an interval other than 50, by which the flat layer's own
  // setting can be recognised at the end.
  const flat = Float32Array.from(ridge().data, (height) => height / 50)
  await load(new DEM(201, 101, flat, { cellSize: 50, xll: 118, yll: 31, xur: 118.1, yur: 31.05 }))
  const own = interval()
  expect(own).not.toBe('50')
  addText('秦岭')
  await idle()
  await load(ridge('乙'))
  const shown = () => [
    names(),
    S.dem?.name,
    interval(),
    ...centre().map((place) => place.toFixed(4)),
  ]
  const before = shown()
  undo()
  expect([shown(), slideObjects()]).toEqual([before, []])
  undo()
  // The second undo reaches the renaming, so 平地 is 新图层 again. The terrain 乙, which came later,
  // stays in the list, and the interval shown is that of the flat layer.
  expect([names(), interval()]).toEqual([['新图层', '乙'], own])
  removeSlide()
  lessonApply(0)
})

test('what was changed on one layer is redone there, whichever is current', async () => {
  const layer = curLayer()!
  await idle()
  const other = addLayer('上层')
  setCurLayer(S.layers.indexOf(layer))
  enter('ctWidth', '3')
  // Another layer is current when the undo comes, so the step itself has to know its layer and
  // make it the current one again.
  setCurLayer(S.layers.indexOf(other))
  undo()
  expect([curLayer()!.name, $<HTMLInputElement>('ctWidth').value]).toEqual([layer.name, '1.1'])
  redo()
  expect([curLayer()!.name, $<HTMLInputElement>('ctWidth').value]).toEqual([layer.name, '3'])
  takeOut([other])
})

test('a row of small edits is one step, which any other edit ends', () => {
  const steps = HIST.u.length
  for (let n = 0; n < 3; n++) {
    editInSeries(() => {
      slideObjects()[0].x += 0.1
    })
  }
  addText('汾渭平原')
  // The three small moves count as one step and the text as the second. Two undos therefore lead
  // back to a single object at 0.1.
  expect(HIST.u.length).toBe(steps + 2)
  undo()
  undo()
  expect(slideObjects().map(({ x }) => x)).toEqual([0.1])
})

test('an edit on a page inside a page is undone there', () => {
  lessonApply(0)
  pushUndo()
  const frame = { id: newObjectId(), x: 0.5, y: 0.5, w: 0.3, h: 0.3 }
  // The inner page gets a copy of the environment, hence layers of its own; the identity checks
  // below rely on the two lists being different.
  const inner: SubPage = { ...frame, type: 'page', title: '小图', deco: [], env: envClone() }
  slideObjects().push(inner)
  lessonEnterSub(inner)
  addText('六盘山')
  lessonApply(1)
  undo()
  // One undo has to turn to page 0 and also open the inner page there. That page is compared by
  // its id, as an undo may put another record in its place.
  expect([LESSON.cur, LESSON.sub?.id, slideObjects()]).toEqual([0, inner.id, []])
  expect(S.layers).toBe(LESSON.sub!.env!.layers)
  undo()
  expect([LESSON.sub, slideObjects().length]).toEqual([undefined, 1])
  expect(S.layers).toBe(LESSON.slides[0].env!.layers)
})

test('another page that is removed and comes back leaves the drawings of this one in place', () => {
  lessonApply(0)
  addSlide()
  const basemapPage = LESSON.cur
  takeOut([...S.layers])
  lessonApply(0)
  addLayer('空图层')
  const pts = [
    { x: 20, y: 30 },
    { x: 40, y: 50 },
  ]
  addAnnotation(newAnnotation('arrow', pts))
  removeSlide(basemapPage)
  undo()
  // The undo shows the page that came back, which has no terrain. The arrow on page 0 must still
  // have the same points after this detour.
  expect([LESSON.cur, S.work]).toEqual([basemapPage, undefined])
  lessonApply(0)
  expect(curLayer()!.annotations[0].pts).toEqual(pts)
  takeOut([curLayer()!])
  removeSlide(basemapPage)
})

test('a new page has no observer, and the ground is not tinted as if it had', () => {
  lessonApply(0)
  const layer = curLayer()!
  // Reads one pixel of the ground at the place where the observer will stand, as text such as
  // "r,g,b,a", so that two states can be compared.
  const tint = () => layer.baseCanvas!.getContext('2d')!.getImageData(30, 50, 1, 1).data.join()
  const plain = tint()
  Object.assign(layer, { observer: { x: 30, y: 50 }, viewshedOn: true })
  updateViewshed(layer)
  buildBase(layer)
  expect(tint()).not.toBe(plain)
  // The copy is taken while the layer still has its observer and its tint, yet its own canvas must
  // show the plain colour.
  const copy = envClone().layers[0]
  expect(copy.baseCanvas!.getContext('2d')!.getImageData(30, 50, 1, 1).data.join()).toBe(plain)
  clearAnalyses(layer)
  buildBase(layer)
})

test('the hint to what was put on a page goes with that page', () => {
  // Five seconds are far longer than the test takes, so the hint can only have gone because the
  // page was turned.
  tip('点格子就能输入', 5000)
  const isHinted = () => $('hudTip').classList.contains('show')
  expect(isHinted()).toBe(true)
  addSlide()
  expect(isHinted()).toBe(false)
  removeSlide()
})

test('a removed page comes back with its objects and its map', () => {
  lessonApply(0)
  const [page, count] = [activePage()!, LESSON.slides.length]
  removeSlide()
  expect(activePage()).not.toBe(page)
  undo()
  expect([LESSON.slides.length, activePage(), names()]).toEqual([count, page, ['甲']])
  expect(slideObjects()).toHaveLength(1)
  addSlide(true)
  expect(LESSON.slides.at(-1)).toMatchObject({
    title: '第 1 页 副本',
    deco: [{ text: '黄土高原' }],
  })
  addSlide(true)
  // A copy of a copy does not get the suffix twice. With the suffix the title no longer fits the
  // pattern of `nameByPlace` either, so it keeps its "第 1 页" at the end of the deck.
  expect(slideOf()!.title).toBe('第 1 页 副本')
  undo()
  undo()
  expect([LESSON.slides.length, activePage()]).toEqual([count, page])
  redo()
  expect(LESSON.cur).toBe(count)
  undo()
})

test('in class the page fills the window, keys turn pages and Escape returns to the same one', () => {
  // The width of the page in pixels divided by the scale is the stretch of ground in sight. It
  // must stay the same when the page grows to fill the window.
  const ground = () => $('pageWrap').clientWidth / S.view.k
  lessonApply(0)
  const before = ground()
  key('F5', { shiftKey: true })
  const { width, height } = $('pageWrap').getBoundingClientRect()
  expect(Math.max(width / innerWidth, height / innerHeight)).toBeCloseTo(1, 2)
  expect(width / height).toBeCloseTo(16 / 9, 2)
  expect(ground()).toBeCloseTo(before, 3)
  // From page 0 the space leads to 1, the right arrow to 2 and the left one back to 1; F5 must not
  // change that. It takes at least three pages, as a step stops at the end of the deck.
  for (const name of [' ', 'ArrowRight', 'ArrowLeft', 'F5']) key(name)
  expect(LESSON.cur).toBe(1)
  const field = document.createElement('input')
  document.body.append(field)
  // While a field has the focus, the same keys belong to it: neither the page nor the mode may
  // change.
  field.focus()
  for (const name of [' ', 'ArrowRight', 'Escape']) key(name)
  expect([LESSON.cur, LESSON.mode]).toEqual([1, 'teach'])
  field.remove()
  key('Escape')
  expect([LESSON.cur, LESSON.mode]).toEqual([1, 'prep'])
})

test('another deck takes the workspace over, and no undo leads back', () => {
  lessonApply(0)
  const [first, second] = ['戊', '己'].map((name) => newSlideObj(name))
  const env = { layers: [makeLayer(undefined, '图层 1')], cur: 0 }
  openDeck([first, second], 1, env)
  expect([S.layers, second.env!.layers]).toEqual([env.layers, env.layers])
  // Equal lists are not enough: the page shown must own the very list on the stage, or edits would
  // miss the page.
  expect(S.layers).toBe(second.env!.layers)
  undo()
  expect(activePage()).toBe(second)
  lessonApply(0)
  expect(names()).toEqual(['甲'])

  // The mode is still 'prep' here, and a deck without pages then gets a first one, which takes
  // over the given layers.
  openDeck([], 0, { layers: [makeLayer()], cur: 0 })
  expect([LESSON.slides.length, S.layers]).toEqual([1, LESSON.slides[0].env!.layers])
})

test('when a page goes, the one before it follows; any other leaves the page shown where it is', () => {
  // Each case is the current index, the index removed and the title shown afterwards. For [2, 0] 丙
  // is shown; without 甲 it stands at 1, and 2 - 1 leads there. For [0, 0] the index would be -1
  // and is held at 0, so 乙 follows.
  const cases = [[0, 0, '乙'], [1, 1, '甲'], [3, 3, '丙'], [2, 0, '丙'], [1, 3, '乙']] as const // biome-ignore format: cases
  for (const [cur, removed, shown] of cases) {
    const slides = [...'甲乙丙丁'].map((title) => ({ ...newSlideObj(), title }))
    openDeck(slides, cur, envClone())
    expect(removeSlide(removed)).toBe(true)
    expect([slideOf()!.title, LESSON.slides.length], `${cur} ${removed}`).toEqual([shown, 3])
    const count = [$('ptPageNo'), $('ptPageAll')].map(({ textContent }) => textContent)
    expect(count).toEqual([`${LESSON.cur + 1}`, '3'])
  }
})

test('a new page is blank after one that was made so, and has a map after all others', () => {
  // The third look is blank by hand too, but holds a model. `nextSlide` passes a background on
  // only from a page without a type, so the page after it has a map.
  const looks = [
    { bg: 'blank', bgManual: 1 },
    { bg: 'map', bgManual: 0 },
    { bg: 'blank', bgManual: 1, type: 'model' },
  ] as const
  const made = looks.map((look) => {
    openDeck([{ ...newSlideObj(), ...look }], 0, envClone())
    addSlide()
    return slideOf()!.bg
  })
  expect(made).toEqual(['blank', 'map', 'map'])
})

test('links lead to the same pages, whatever comes, goes and moves', () => {
  const titles = ['甲', '乙', '丙', '丁']
  const slides = titles.map((title) => ({ ...newSlideObj(), title }))
  // The deck gets a copy of the array, because it splices its own in place and `slides` must keep
  // the first order.
  openDeck([...slides], 0, envClone())
  const link = (id: string, to: number) =>
    ({ id, type: 'shape', ...PLACE, link: `#${to}` }) as const
  // This link lies inside a page in a page, to see that the numbers are followed down there as
  // well.
  const inner = { id: 'in', type: 'page', ...PLACE, title: '小页', deco: [link('d4', 4)] } as const
  slides[0].deco.push(link('d2', 2), link('d3', 3), inner as unknown as SubPage)
  slides[2].deco.push(link('back', 1), link('self', 3))
  /** Where all links lead, by the titles of the pages. */
  const ways = () =>
    allObjects()
      .filter((object) => object.link)
      .map(({ id, link }) => `${id}→${LESSON.slides[Number(link!.slice(1)) - 1]?.title ?? link}`)
      .join(' ')
  const all = 'd2→乙 d3→丙 d4→丁 back→甲 self→丙'
  expect(ways()).toBe(all)
  addSlide(false, 1)
  // 丁 stands at 4 after the insertion and goes to the front. The order is then 丁, 甲, the new page,
  // 乙, 丙, so d2 has to change from #2 to #4 and d4 from #4 to #1.
  moveSlide(4, 0)
  expect(ways()).toBe(all)
  lessonApply(3)
  removeSlide(3)
  undo()
  expect(ways()).toBe(all)
  undo()
  undo()
  expect([ways(), LESSON.slides.map(({ title }) => title)]).toEqual([all, titles])

  lessonApply(2)
  cutPage()
  // The links back and self went with the page. The one left behind leads to #0, which marks it
  // for `linkAgain` at the paste.
  expect(ways()).toBe('d2→乙 d3→#0 d4→丁')
  lessonApply(0)
  pastePage()
  expect(ways()).toBe('d2→乙 d3→丙 副本 d4→丁 back→甲 self→丙 副本')
  undo()
  undo()
  expect(ways()).toBe(all)
  copyPage()
  // This page comes in after the copy was made, so the copied links #1 and #3 are counted by the
  // older deck. Pasted behind the new first page, they become #3 and #5.
  addSlide(false, 0)
  pastePage()
  expect(ways()).toContain('back→甲 self→丙')
})

test('a blank page shows its map when a tool needs it; without terrain the tool says so', async () => {
  await load(ridge())
  // Sets only the record, as a choice made by hand; the stage follows when `applySlideBg` runs or
  // the page is shown anew.
  const makeBlank = () => Object.assign(activePage()!, { bg: 'blank', bgManual: 1 })
  for (const act of ['tQuery', 'tProfile']) {
    makeBlank()
    applySlideBg()
    runCommand(act)
    expect([act, S.mapHidden]).toEqual([act, false])
    setTool('pan')
  }
  makeBlank()
  applySlideBg()
  key('f')
  expect([S.mapHidden, S.tool]).toEqual([false, 'profile'])
  // In class it stays as it is, and says why.
  makeBlank()
  lessonStartTeach()
  press('teachTools')
  for (const name of ['f', 'q', 'a', 't', 'r']) {
    // Emptied before each key, so that the message found was caused by this key and not by the one
    // before.
    $('toast').textContent = ''
    key(name)
    expect([name, S.mapHidden, S.tool, $('toast').textContent]).toEqual([
      ...[name, true, 'pan'],
      '这一页没有地图：请先翻到有地图的一页',
    ])
  }
  press('teachTools')
  lessonEndTeach()
  // A model stays in its place.
  slideOf()!.type = 'model'
  // The page is still blank and now holds a model, so the tool must leave the map hidden and give
  // another reason than in class.
  runCommand('tQuery')
  expect([S.mapHidden, $('toast').textContent]).toEqual([
    true,
    '这一页放着模型：新建一页就能看到地形',
  ])
  delete slideOf()!.type
  addSlide()
  takeOut(S.layers.filter(({ dem }) => dem))
  makeBlank()
  applySlideBg()
  runCommand('tQuery')
  // Without terrain the page must stay blank and the tool unchanged: showing an empty map would
  // help nobody, so only the message appears.
  expect([S.mapHidden, S.tool, $('toast').textContent]).toEqual([true, 'pan', '请先载入 DEM 数据'])
  removeSlide(LESSON.cur)
})
