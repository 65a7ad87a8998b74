/*
 * Drives the page features through the opened workbench: presses, keys and field changes go in,
 * and lesson records, drawn lines and messages are read back. The tests share one workbench,
 * opened once, and the project is wiped before each, so that a test begins with a single page.
 * Where a test reads or presses what is drawn, it often calls renderObjects first to have the
 * drawing match the records.
 */
import { beforeAll, beforeEach, expect, test } from 'vitest'
import {
  choose,
  doublePress,
  enter,
  key,
  openWorkbench,
  press,
  redo,
  rightPress,
  undo,
} from '../../../test/workbench'
import { runCommand } from '../../core/joints/commands'
import { $ } from '../../core/markup/element'
import { insertText } from '../../editing/insert'
import { lessonEndTeach, lessonStartTeach } from '../../lesson/deck/modes'
import { addSlide, lessonApply, toggleSlideBg } from '../../lesson/deck/pages'
import { renderObjects } from '../../lesson/page/draw-objects'
import { addObject } from '../../lesson/page/edit-objects'
import { lessonSel, selectObjects } from '../../lesson/page/selection'
import type { PageObject, TextObject } from '../../lesson/records/objects'
import { pageToScreen } from '../../lesson/records/page-scale'
import { LESSON, slideObjects, slideOf } from '../../lesson/records/state'
import { copyVectors } from '../../mapview/pictures/vector-picture'
import { makeTable } from '../../objects/table/make'
import { projWipeAll } from '../../project/dialogs/new-project'
import { applyLayout } from './layout-picker'
import { LAYOUTS } from './layouts'

beforeAll(openWorkbench)
beforeEach(projWipeAll)

/**
 * Takes page fractions on a page of 960 by 540 page pixels: at(0.2, 0.45) is page pixel (192,
 * 243), given back as a point on the screen.
 */
const at = (x: number, y: number) => {
  const [left, top] = pageToScreen(x * 960, y * 540)
  return { x: left, y: top }
}

/**
 * The id doubles as the text, so an object can be known by what it shows. With y 0.4 and h 0.1 its
 * middle is at 0.45, and x 0.1 with w 0.2 puts it at 0.2 across: the presses below aim there.
 */
function addText(id: string, x: number, look: Partial<TextObject> = {}) {
  const place = { x, y: 0.4, w: 0.2, h: 0.1 }
  return addObject<TextObject>({ id, type: 'text', text: id, ...place, ...look })
}

const titles = () => LESSON.slides.map(({ title }) => title)

/** What the lines above the objects say, on the stage and in pictures of the page. */
function written() {
  renderObjects()
  // The stage also holds lines for editing, which the copy made for pictures leaves out, so both
  // are read.
  const [stage, picture] = [$('decoSvg'), copyVectors($('decoSvg'))].map((drawing) =>
    [...drawing.querySelectorAll('#decoAbove text')].map(({ textContent }) => textContent),
  )
  return { stage, picture }
}

test('a text, its seconds, a transition and the footer are taken back one by one', () => {
  addText('山脊', 0.1)
  renderObjects()
  doublePress(at(0.2, 0.45))
  ;(document.activeElement as HTMLTextAreaElement).value = '山谷'
  key('Enter', { ctrlKey: true })
  enter('pptAutoSec', '20')
  enter('slideTrans', 'wipe')
  enter('ptNumSel', 'bc')
  const state = () => {
    const { autoSec, transition } = slideOf()!
    return [(slideObjects()[0] as TextObject).text, autoSec, transition, ...written().picture]
  }
  const fields = () => ['slideTrans', 'ptNumSel'].map((id) => $<HTMLInputElement>(id).value)
  expect(state()).toEqual(['山谷', 20, 'wipe', '1 / 1'])
  // Each undo takes back one change, the latest first: place of the number, transition, seconds,
  // text. The fields have to follow the records.
  undo()
  expect([state(), fields()]).toEqual([
    ['山谷', 20, 'wipe'],
    ['wipe', 'off'],
  ])
  undo()
  expect([state(), fields()]).toEqual([
    ['山谷', 20, undefined],
    ['none', 'off'],
  ])
  undo()
  expect([state(), fields()]).toEqual([
    ['山谷', undefined, undefined],
    ['none', 'off'],
  ])
  undo()
  expect(state()).toEqual(['山脊', undefined, undefined])
})

test('number and footer belong to the page, lines for editing to no picture', () => {
  addSlide()
  lessonApply(0)
  // The page asks for its number itself, though no place has been chosen.
  slideOf()!.showNum = true
  expect(written().picture).toEqual(['1 / 2'])
  enter('ptNumSel', 'tl')
  enter('ptFootIn', ' 高一 ')
  press(document.querySelector('[data-tab="view"]')!)
  press('ptRulerBtn')
  const { stage, picture } = written()
  expect(picture).toEqual(['1 / 2', '高一'])
  // 75 is a name on the ruler: there on the stage, but not in the picture.
  expect(stage).toContain('75')
  // numOff silences the chosen footer on this page, and with showNum false nothing else asks for a
  // number.
  slideOf()!.numOff = true
  slideOf()!.showNum = false
  expect(written().picture).toEqual([])
  // Files of other programs may number all pages; the footer only comes with a place that was chosen.
  LESSON.showNum = true
  // numOff is still set, but it holds back only the chosen footer, not this number.
  expect(written().picture).toEqual(['1 / 2'])
  slideOf()!.type = 'model'
  expect(written().picture).toEqual([])
  LESSON.showNum = false
  projWipeAll()
  expect(written()).toEqual({ stage: [], picture: [] })
})

test('lines that help to lay out a page stand where they say', () => {
  /** Where they are, in hundredths of the page: those across its width, and those down its height. */
  const linesOf = (act: string) => {
    // Run once to show the lines and once more below to hide them, so the next call starts without
    // them.
    runCommand(act)
    renderObjects()
    const page = $('pageWrap').getBoundingClientRect()
    const marks = [...$('decoAbove').querySelectorAll('[data-ui] :is(line, text)')].map((mark) => {
      const { x, y, width, height } = mark.getBoundingClientRect()
      const across = (100 * (x + width / 2 - page.x)) / page.width
      const down = (100 * (y + height / 2 - page.y)) / page.height
      return { text: mark.textContent, isUpright: height > width, across, down }
    })
    runCommand(act)
    return marks
  }
  const places = (act: string) => {
    const lines = linesOf(act)
    const upright = lines.filter(({ isUpright }) => isUpright)
    const level = lines.filter(({ isUpright }) => !isUpright)
    return [
      upright.map(({ across }) => Math.round(across)),
      level.map(({ down }) => Math.round(down)),
    ]
  }
  // Multiples of 100 / 12, rounded: the first is 8.33, the second 16.67, the last 91.67.
  const twelfths = [8, 17, 25, 33, 42, 50, 58, 67, 75, 83, 92]
  expect(places('showGuides')).toEqual([[5, 50, 95], [5, 50, 95]]) // biome-ignore format: places
  expect(places('showGrid')).toEqual([twelfths, twelfths])
  const names = linesOf('showRuler').filter(({ text }) => text)
  // A name belongs to a direction when its number lies within 1.5 hundredths of its own middle
  // that way.
  const isAt = (way: 'across' | 'down') =>
    names.filter((name) => Math.abs(name[way] - Number(name.text)) < 1.5).map(({ text }) => text)
  expect([isAt('across'), isAt('down'), names.length]).toEqual([['25', '50', '75'], ['25', '50', '75'], 6]) // biome-ignore format: names
})

test('layouts fill the page, and nothing in them lies over another text', () => {
  for (const { name, objects } of Object.values(LAYOUTS)) {
    // Shapes are left out, since a text may lie on one: in `pic` the words for the picture stand
    // inside its frame.
    const texts = objects.filter(({ type }) => type === 'text')
    for (const [n, { x, y, w, h }] of texts.entries()) {
      // Two boxes are free of each other when one ends where the other begins or before, across or
      // down. In `content` the heading ends at 0.06 + 0.12 = 0.18 and the body begins at 0.22.
      const isFree = (other: (typeof texts)[0]) =>
        other.x >= x + w || x >= other.x + other.w || other.y >= y + h || y >= other.y + other.h
      expect([Math.min(x, y) > 0, Math.max(x + w, y + h) < 1], name).toEqual([true, true])
      // Later texts are enough, because being apart holds both ways.
      expect(texts.slice(n + 1).every(isFree), name).toBe(true)
    }
  }
})

test('the number stands in its corner, and the footer on the other side', () => {
  enter('ptFootIn', '高一')
  expect($<HTMLSelectElement>('ptNumSel').disabled).toBe(false)
  const places = ['br', 'bc', 'tr', 'tl'].map((corner) => {
    enter('ptNumSel', corner)
    renderObjects()
    const page = $('pageWrap').getBoundingClientRect()
    const texts = [...$('decoAbove').querySelectorAll('text')]
    return texts
      .map((text) => {
        const { x, y, width } = text.getBoundingClientRect()
        // The third of the page that holds the middle of the text: a middle at 0.5 gives
        // floor(1.5) = 1, which picks 中.
        const side = Math.floor((3 * (x + width / 2 - page.x)) / page.width)
        return `${text.textContent} ${'左中右'[side]}${y - page.y < page.height / 2 ? '上' : '下'}`
      })
      .join()
  })
  expect(places).toEqual([
    '1 / 1 右下,高一 左下',
    '1 / 1 中下,高一 左下',
    '1 / 1 右上,高一 左上',
    '1 / 1 左下,高一 右下',
  ])
})

test('a page comes as it was chosen, but only when a class turns to it', () => {
  addSlide()
  enter('slideTrans', 'wipe')
  const turn = () => $('pageWrap').dataset.turn
  lessonApply(0)
  lessonApply(1)
  lessonStartTeach()
  // Neither turning pages while preparing nor starting the class leaves a mark.
  expect(turn()).toBe(undefined)
  key('ArrowLeft')
  key('ArrowRight')
  expect(turn()).toBe('wipe')
  key('ArrowLeft')
  // The first page has no transition, so turning back to it clears the mark.
  expect(turn()).toBe(undefined)
  lessonEndTeach()
})

test('a page is cut by a right press on an empty place, and pasted two pages on', async () => {
  for (let n = 0; n < 3; n++) addSlide()
  LESSON.slides.forEach((page, index) => {
    page.title = '甲乙丙丁'[index]
  })
  lessonApply(1)
  addText('河', 0.1)
  // The page is framed, and its number told, while nothing on it is selected.
  for (const x of [0.8, 0.2, 0.8]) {
    // The text covers 0.1 to 0.3 of the width, so 0.2 selects it and 0.8 meets the empty page.
    press(at(x, 0.45))
    // The frame is shown in a microtask, after the press has settled the selection; this wait lets
    // it run.
    await Promise.resolve()
    expect($('pageWrap').dataset.pg).toBe(x > 0.5 ? '2 / 4' : undefined)
    expect(document.body.classList.contains('page-focus')).toBe(x > 0.5)
  }
  rightPress(at(0.8, 0.8))
  expect(document.querySelector('.menu')!.textContent).toContain('适应画幅')
  choose('剪切这一页')
  expect([titles(), LESSON.cur]).toEqual([['甲', '丙', '丁'], 0])
  lessonApply(2)
  rightPress(at(0.8, 0.8))
  choose('粘贴页面')
  expect([titles(), LESSON.cur]).toEqual([['甲', '丙', '丁', '乙 副本'], 3])
  expect(slideObjects()).toMatchObject([{ text: '河' }])
  undo()
  expect(titles()).toEqual(['甲', '丙', '丁'])
  undo()
  expect(titles()).toEqual(['甲', '乙', '丙', '丁'])
  rightPress(at(0.8, 0.8))
  choose('粘贴页面')
  // Undo has brought the cut page back, so pasting adds nothing and the count stays at four.
  expect([titles().length, $('toast').textContent]).toEqual([4, '这一页已经在课件里了'])
})

test('the brush makes a text look like the other one, also where that is plain', () => {
  const plain = addText('平', 0.1, { color: '#2f6fa8' })
  const bold = addText('粗', 0.6, { bold: true, size: 40, rot: 10 })
  renderObjects()
  selectObjects([plain])
  press(document.querySelector('[data-tab="home"]')!)
  press('fmtBrushBtn')
  press(document.querySelector('[data-tab="insert"]')!)
  press(at(0.7, 0.45))
  const { x, y, w, h } = bold
  // The whole object is compared: bold and size, which the plain text was not given, must be gone,
  // while id, words, box and the turn of 10 stay its own.
  expect(bold).toEqual({ ...plain, id: '粗', text: '粗', rot: 10, x, y, w, h })
  // Where both look alike already, nothing has failed.
  selectObjects([plain])
  runCommand('fmtBrush')
  press(at(0.7, 0.45))
  // This pass changes nothing and records no edit; success is told because both objects have the
  // same type.
  expect($('toast').textContent).toBe('格式已套用')
  // With no step from the second pass, one undo reaches the first painting.
  undo()
  expect(slideObjects()[1]).toMatchObject({ bold: true, size: 40 })

  // It serves one press; one beside all objects, and Escape, put it away.
  for (const end of [() => press(at(0.5, 0.9)), () => key('Escape')]) {
    selectObjects([slideObjects()[0]])
    press(document.querySelector('[data-tab="home"]')!)
    press('fmtBrushBtn')
    expect($('fmtBrushBtn').classList.contains('on')).toBe(true)
    end()
    expect($('fmtBrushBtn').classList.contains('on')).toBe(false)
  }
})

test('the brush gives a table the letters of a text, and tells when there is nothing to give', () => {
  const text = addText('粗', 0.1, { bold: true, size: 20, color: '#2f6fa8' })
  const table = addObject(makeTable({ cells: [['河'], ['山']], merge: [] }))
  const shape = addObject({
    id: 'dx',
    type: 'shape',
    x: 0.1,
    y: 0.7,
    w: 0.1,
    h: 0.1,
    fill: '#fff',
  })
  const brushOver = (from: PageObject, to: PageObject) => {
    selectObjects([from])
    runCommand('fmtBrush')
    press(at(to.x + to.w / 2, to.y + to.h / 2))
    return $('toast').textContent
  }
  expect(brushOver(text, table)).toBe('格式已套用')
  // The size of the text arrives as `font` of the table style, while bold goes to the cells, here
  // the one in the second row.
  expect(table.tbStyle).toMatchObject({ font: 20, color: '#2f6fa8' })
  expect(table.cellStyle!['1,0']).toEqual({ bold: true })
  // The types differ and the table is left unchanged, so the message tells that nothing fits.
  expect(brushOver(shape, table)).toContain('没有')
})

test('a layout is a step of its own, and the outline lists what it brought', () => {
  if (slideOf()!.bg !== 'blank') toggleSlideBg(slideOf()!)
  press(document.querySelector('[data-tab="insert"]')!)
  press('ptLayoutBtn')
  press(document.querySelector('[data-layout="content"]')!)
  expect($('layoutPop')).toBeNull()
  expect(slideObjects()).toHaveLength(2)
  renderObjects()
  press(document.querySelector('[data-lr="outline"]')!)
  const lines = () => [...$('outlineList').querySelectorAll('.outline-text')]
  expect(lines().map(({ textContent }) => textContent)).toEqual([
    '单击输入标题',
    '单击输入正文 · 第一条 · 第二条',
  ])
  // Pressing a line selects its object, which gives Delete something to remove.
  press(lines()[1])
  key('Delete')
  renderObjects()
  expect(lines()).toHaveLength(1)
  doublePress($('outlineList').querySelector('[title]')!)
  ;(document.activeElement as HTMLInputElement).value = '地形'
  key('Enter')
  expect(titles()).toEqual(['地形'])
  // Three steps: the title, the deleted text, and the layout with both its objects.
  for (let n = 0; n < 3; n++) undo()
  expect([titles(), slideObjects()]).toEqual([['第 1 页'], []])
})

test('the outline tells what each page is', () => {
  for (const look of [{}, { bg: 'blank', bgManual: 1 }, { hidden: true }, { type: 'model' }]) {
    addSlide()
    // The look comes last, so that it can override the map ground set just before.
    Object.assign(slideOf()!, { bg: 'map', bgManual: 0 }, look)
  }
  lessonApply(0)
  addText('黄土高原\n东起太行山，西至乌鞘岭，面积约六十四万平方千米', 0.1)
  press(document.querySelector('[data-lr="outline"]')!)
  renderObjects()
  // The line break has become a space, and 26 characters stand before the ellipsis.
  expect($('outlineList').querySelector('.outline-text')!.textContent).toBe(
    '黄土高原 东起太行山，西至乌鞘岭，面积约六十四万平方…',
  )
  const told = [...$('outlineList').querySelectorAll('small')].map(({ textContent }) => textContent)
  expect(told.slice(1)).toEqual(['地图', '白页', '隐藏', '模型'])
  press($('outlineList').children[2].querySelector('.outline-page')!)
  expect(LESSON.cur).toBe(2)
  // The only text is on the first page, so this press has to turn the page before it selects.
  press($('outlineList').querySelector('.outline-text')!)
  expect([LESSON.cur, lessonSel()?.id]).toEqual([
    0,
    '黄土高原\n东起太行山，西至乌鞘岭，面积约六十四万平方千米',
  ])
})

test('what a layout leaves to be filled is there for the teacher only, and a picture takes its frame', async () => {
  applyLayout('pic')
  // The point lies in the title box, 0.06 to 0.44 across and 0.1 to 0.28 down. One press opens it
  // for typing with the placeholder selected, so typing replaces it.
  press(at(0.2, 0.15))
  const field = document.activeElement as HTMLTextAreaElement
  expect(field.value.slice(field.selectionStart, field.selectionEnd)).toBe('单击输入标题')
  field.value = '黄土高原'
  key('Escape')
  redo()
  const drawn = () => {
    renderObjects()
    return [...$('decoObjects').querySelectorAll('[data-obj]')].map((group) => group.textContent)
  }
  insertText()
  // Four objects from the layout and the text just inserted.
  expect(drawn()).toHaveLength(5)
  lessonStartTeach()
  // In class the unfilled texts and the frame are not drawn, which leaves one of five.
  expect(drawn()).toEqual(['黄土高原'])
  lessonEndTeach()
  // Takes the inserted text away, so the paste meets the four layout objects alone.
  undo()

  const canvas = new OffscreenCanvas(40, 10)
  canvas.getContext('2d')!.fillRect(0, 0, 40, 10)
  const clipboardData = new DataTransfer()
  clipboardData.items.add(new File([await canvas.convertToBlob()], '.png', { type: 'image/png' }))
  document.body.dispatchEvent(new ClipboardEvent('paste', { clipboardData, bubbles: true }))
  // Pasting is not finished when the event returns, hence the polling. The picture takes the place
  // of the frame and of the words in it, so four objects become three.
  await expect.poll(() => slideObjects().map(({ type }) => type)).toEqual(['text', 'text', 'img'])
  const [, , { x, y, w, h }] = slideObjects()
  // Left edge and width are those of the frame, and the picture keeps its own ratio of 40 to 10.
  // Fractions are turned into page pixels first, because width and height have different scales.
  expect([x, w, (w * 960) / (h * 540)]).toEqual(
    [0.5, 0.44, 4].map((value) => expect.closeTo(value)),
  )
  // The frame runs from 0.1 to 0.9 down the page, so its middle is 0.5.
  expect(y + h / 2).toBeCloseTo(0.5)
  undo()
  expect(slideObjects()).toHaveLength(4)
})
