/*
 * Drives the slide list through a running workbench by presses, keys and drag events, then checks
 * the cards, the deck records and the page pictures. The workbench is opened once, so state
 * carries over: the tests up to the one about a class that begins meanwhile go on with the deck
 * their predecessors left, and the later ones open decks of their own. Pictures arrive after a
 * delay, so tests poll for them or await the call that makes them. Card helpers look the elements
 * up anew at each call, because edits reorder the list.
 */
import { beforeAll, expect, test } from 'vitest'
import {
  choose,
  isOnTop,
  key,
  openWorkbench,
  press,
  readable,
  rightPress,
  undo,
} from '../../../test/workbench'
import { $ } from '../../core/markup/element'
import { addSlide, openDeck, renderSlideList, toggleSlideBg } from '../deck/pages'
import { renderObjects } from '../page/draw-objects'
import { addObject } from '../page/edit-objects'
import { newSlideObj } from '../page/page-state'
import { closedPicture } from '../pictures/closed-page'
import { pagePicture } from '../pictures/page-picture'
import { envClone } from '../records/environments'
import type { ImageObject, TextObject } from '../records/objects'
import { activePage, LESSON } from '../records/state'
import { lessonCaptureThumb } from './thumbs'

beforeAll(openWorkbench)

const cards = () => [...$('spList').children] as HTMLElement[]
const titles = () => cards().map((card) => card.querySelector('.sp2-ttx')?.textContent)

/**
 * Needs an existing card and a match for the selector `name`; a wrong index throws here, while a
 * missing part comes back as null despite the `!`.
 */
function part(index: number, name: string): Element {
  cards()[index].scrollIntoView()
  return cards()[index].querySelector(name)!
}

/**
 * Relies on the name field having the focus already, as it has after a rename was begun. The value
 * is replaced as a whole, and Enter hands it over.
 */
function type(name: string) {
  const field = document.activeElement as HTMLInputElement
  field.value = name
  key('Enter')
}

/** Drags a card to a place some pixels below the top of another one. Answers the card that was marked there. */
function dragCard(from: number, to: number, below: number) {
  // The list ignores a dragstart without a data transfer, and then the dragover and drop that
  // follow it, too.
  const dataTransfer = new DataTransfer()
  const clientY = cards()[to].getBoundingClientRect().top + below
  const send = (name: string, card: number) =>
    cards()[card].dispatchEvent(new DragEvent(name, { bubbles: true, clientY, dataTransfer }))
  send('dragstart', from)
  send('dragover', to)
  // Read before the drop, since dragend wipes the marks. A gap behind the last card is marked by
  // another class, so that would answer -1.
  const marked = cards().findIndex(({ classList }) => classList.contains('sp2-before'))
  send('drop', to)
  send('dragend', from)
  return marked
}

test('pages are added, named, moved and deleted in the list, and undo takes it back', () => {
  for (let n = 0; n < 3; n++) press('spAdd')
  press(part(0, '.sp2-ttx'))
  type('甲')
  rightPress(part(1, '.sp2-thumb'))
  press(
    [...document.querySelectorAll('.menu button')].find((entry) =>
      entry.textContent?.includes('重命名'),
    )!,
  )
  type('乙')
  expect(titles()).toEqual(['甲', '乙', '第 3 页', '第 4 页'])

  // 100 px down is past the middle of card 2, so the gap is 3. Taking card 0 out shifts the rest
  // up by one, and the page lands at index 2. Typed titles travel with their pages, while the
  // numbered default titles follow the position.
  expect(dragCard(0, 2, 100)).toBe(3)
  expect([titles(), LESSON.cur]).toEqual([['乙', '第 2 页', '甲', '第 4 页'], 0])
  // 5 px down is in the upper half of card 1, so the gap is 1. It lies before the dragged card 3
  // and needs no shift.
  expect(dragCard(3, 1, 5)).toBe(1)
  expect(titles()).toEqual(['乙', '第 2 页', '第 3 页', '甲'])
  undo()
  undo()
  expect([titles(), LESSON.cur]).toEqual([['甲', '乙', '第 3 页', '第 4 页'], 1])

  press(part(0, '.sp2-thumb'))
  // End asks for a step as long as the deck and must stop at the last page, index 3.
  const pages = ['End', 'ArrowUp', 'Home'].map((name) => {
    key(name)
    return LESSON.cur
  })
  expect(pages).toEqual([3, 2, 0])
  for (const name of ['ArrowDown', 'ArrowDown', 'Delete']) key(name)
  // A key that is held deletes one page.
  key('Delete', { repeat: true })
  expect([titles(), LESSON.cur]).toEqual([['甲', '乙', '第 3 页'], 1])
  // The focused card is gone after the deletion, so the list has to pass the focus to the current
  // card, or further keys would miss it.
  expect(document.activeElement).toBe(part(1, '.sp2-thumb'))
  undo()
  expect(titles()).toEqual(['甲', '乙', '第 3 页', '第 4 页'])
  part(0, '[data-slide="add"]').dispatchEvent(new MouseEvent('click', { bubbles: true }))
  expect([titles(), LESSON.cur]).toEqual([['甲', '第 2 页', '乙', '第 4 页', '第 5 页'], 1])
})

/** A photo whose data address has some million characters. */
function photo(): string {
  const canvas = document.createElement('canvas')
  canvas.width = 1400
  canvas.height = 900
  const pen = canvas.getContext('2d')!
  const noise = pen.createImageData(1400, 900)
  noise.data.forEach((_, at) => {
    // Red is 200 to 255, green and blue stay below 50 and alpha is full, so red leads green by
    // about 150 or more. Random pixels hardly compress, which makes the address long.
    noise.data[at] =
      at % 4 === 0 ? 200 + Math.random() * 55 : at % 4 === 3 ? 255 : Math.random() * 50
  })
  pen.putImageData(noise, 0, 0)
  return canvas.toDataURL()
}

test('the picture of a page has its photo and its text, line for line', async () => {
  if (activePage()?.bg !== 'blank') toggleSlideBg(activePage()!)
  const text = '黄土高原的沟壑是怎样形成的 Loess Plateau 观察等高线的疏密说一说哪里坡陡'
  const place = { x: 0.05, y: 0.1, w: 0.4, h: 0.6 }
  addObject<TextObject>({ id: 'dt', type: 'text', text, size: 30, color: '#000', ...place })
  const src = photo()
  expect(src.length).toBeGreaterThan(1_500_000)
  addObject<ImageObject>({ id: 'di', type: 'img', src, x: 0.6, y: 0.2, w: 0.3, h: 0.5 })
  renderObjects()

  const picture = await pagePicture(1920)
  const pen = picture.getContext('2d')!
  for (const one of [picture, await closedPicture(LESSON.slides[LESSON.cur], 1920, () => {})]) {
    // The photo spans 0.6 to 0.9 across and 0.2 to 0.7 down, so this pixel is its centre. The
    // bound of 120 leaves room for smoothing when the photo is scaled.
    const middle = one.getContext('2d')!.getImageData(0.75 * 1920, 0.45 * 1080, 1, 1)
    expect(middle.data[0] - middle.data[1]).toBeGreaterThan(120)
  }
  const page = $('pageWrap').getBoundingClientRect()
  const scale = 1920 / page.width
  const lines = [...$('decoSvg').querySelectorAll('tspan')]
  expect(lines.length).toBeGreaterThan(2)
  for (const line of lines) {
    const { top, right, height } = line.getBoundingClientRect()
    const middle = (top + height / 2 - page.top) * scale
    // A band of 24 rows around the middle of the line. Its 1000 columns hold the text, which ends
    // at 0.45 × 1920 = 864, and stop before the photo at 1152.
    const { data, width } = pen.getImageData(0, middle - 12, 1000, 24)
    let end = 0
    for (let at = 0; at < data.length; at += 4) {
      // Four bytes make a pixel, so `at / 4` counts pixels and the remainder is the column: byte
      // 10000 is pixel 2500, column 500. The largest dark column is where the line ends.
      if (data[at] < 90) end = Math.max(end, (at / 4) % width)
    }
    expect(Math.abs((right - page.left) * scale - end)).toBeLessThan(12)
  }
})

// Works on the page with text and photo from the test before; `deco[0]` is the text, and cutting
// the length to 1 drops the photo.
test('pictures are taken of what is edited, and never in class', async () => {
  const page = activePage()!
  await expect.poll(() => page.thumb?.length ?? 0, { timeout: 5000 }).toBeGreaterThan(1000)
  expect(part(LESSON.cur, 'img').getAttribute('src')).toBe(page.thumb)
  const taken = page.thumb
  page.deco[0].hideInTeach = true
  key('F5', { shiftKey: true })
  // Called directly, so that the refusal in class is tested without waiting for a timer.
  await lessonCaptureThumb()
  expect(page.thumb).toBe(taken)
  key('Escape')
  page.deco.length = 1
  renderObjects()
  press(part(0, '.sp2-thumb'))
  expect(activePage()).not.toBe(page)
  await expect.poll(() => page.thumb !== taken).toBe(true)
})

test('the card of a closed page follows its page: background, objects and number', async () => {
  const [closed] = LESSON.slides
  press(part(1, '.sp2-thumb'))
  expect(activePage()).not.toBe(closed)
  const changed = async (change: () => void) => {
    // Kept before the change, as the poll waits for a picture that differs from it. The page
    // object itself is held throughout, so undo has to keep its identity.
    const before = closed.thumb
    change()
    await expect.poll(() => closed.thumb !== before, { timeout: 9000 }).toBe(true)
    expect(activePage()).not.toBe(closed)
    return closed.thumb
  }
  const first = await changed(() => toggleSlideBg(closed))
  const numbered = await changed(() => {
    LESSON.footerCfg = { on: true, pos: 'br', text: '' }
    renderSlideList()
  })
  await changed(() => addSlide())
  await changed(() => undo())
  // Equal addresses mean that the same page content gives the same picture again, character for
  // character.
  expect(closed.thumb).toBe(numbered)
  await changed(() => {
    LESSON.footerCfg = undefined
    renderSlideList()
  })
  expect(closed.thumb).toBe(first)
})

test('a class that begins meanwhile takes nothing off the picture of a closed page', async () => {
  const [closed] = LESSON.slides
  const red = { type: 'shape', kind: 'rect', fill: '#f00', x: 0.2, y: 0.2, w: 0.6, h: 0.6 } as const
  closed.deco = [{ id: 'answer', hideInTeach: true, ...red }]
  // Not awaited yet: the class has to begin while the picture is in the making. An object hidden
  // in class would be missing if the mode were heeded later on.
  const coming = closedPicture(closed, 300, () => {})
  key('F5', { shiftKey: true })
  const picture = await coming
  expect(LESSON.mode).toBe('teach')
  key('Escape')
  // About the centre of a picture 300 wide and some 169 high, well inside the red shape.
  const middle = picture.getContext('2d')!.getImageData(150, 84, 1, 1)
  expect([...middle.data]).toEqual([255, 0, 0, 255])
})

/** What the menu of the second card does with three pages, the one that is shown then in brackets, and what it tells. */
const ENTRIES: [entry: string, pages: string, told: string][] = [
  ['上移一页', '[乙] 甲 丙', '页面顺序已调整'],
  ['下移一页', '甲 丙 [乙]', '页面顺序已调整'],
  ['在后面新建一页', '甲 乙 [第 3 页] 丙', '已在这一页后面新建一页'],
  ['就地复制一份', '甲 乙 [乙 副本] 丙', ''],
  ['删除这一页', '[甲] 丙', '已删除「乙」，Ctrl+Z 可以撤销'],
  ['剪切这一页', '[甲] 丙', '这一页已剪切，可在任意页右键「粘贴页面」'],
  ['粘贴页面', '甲 乙 [乙 副本] 丙', '已粘贴到第 3 页'],
  ['用空白背景', '甲 [乙] 丙', '这一页改成空白页：只放文字、图片和页中页'],
]

test('the menu of a card does with its page what it says', () => {
  // The order of the entries matters: pasting uses the page that the entry before it has cut,
  // although a new deck was opened in between.
  const made = ENTRIES.map(([entry]) => {
    openDeck(
      [...'甲乙丙'].map((title) => ({ ...newSlideObj(), title })),
      0,
      envClone(),
    )
    // Emptied each time, or an entry that tells nothing would show the message of the one before.
    $('toast').textContent = ''
    rightPress(part(1, '.sp2-thumb'))
    choose(entry)
    const titles = LESSON.slides.map(({ title }, n) => (n === LESSON.cur ? `[${title}]` : title))
    return [entry, titles.join(' '), $('toast').textContent]
  })
  expect(made).toEqual(ENTRIES)
})

test('the menu of a card offers nothing that its page has no room for', () => {
  const greyOf = (names: string, index: number) => {
    const slides = [...names].map((title) => ({ ...newSlideObj(), title }))
    openDeck(slides, 0, envClone())
    rightPress(part(index, '.sp2-thumb'))
    const grey = [...document.querySelectorAll('.menu button:disabled')].map(readable)
    // Closes the menu, so that the next search for grey entries doesn't find those of this one.
    key('Escape')
    return grey
  }
  expect([greyOf('甲', 0), greyOf('甲乙丙', 0), greyOf('甲乙丙', 1), greyOf('甲乙丙', 2)]).toEqual([
    ['上移一页', '下移一页', '剪切这一页', '删除这一页'],
    ['上移一页'],
    [],
    ['下移一页'],
  ])
})

test('a card tells what its page is, and its buttons are about that page', () => {
  openDeck(
    [...'甲乙丙丁'].map((title) => ({ ...newSlideObj(), title })),
    2,
    envClone(),
  )
  const [, second, , fourth] = LESSON.slides
  Object.assign(second, { bg: 'blank', bgManual: 1 })
  fourth.hidden = true
  // The records were changed directly, which draws nothing by itself.
  renderSlideList()
  const told = () =>
    cards().map((card) => {
      const { textContent: number } = card.querySelector('.sp2-no')!
      const look = ['on', 'hid'].filter((name) => card.classList.contains(name))
      const { ariaChecked, classList } = card.querySelector('[data-slide=background]')!
      // Both the state for screen readers and the class for the styles must say so; if they
      // disagree, the card counts as blank.
      const isMap = ariaChecked === 'true' && classList.contains('on')
      return [
        number,
        card.querySelector('.sp2-ttx')!.textContent,
        isMap ? '图' : '白',
        ...look,
      ].join(' ')
    })
  expect(told()).toEqual(['1 甲 图', '2 乙 白', '3 丙 图 on', '4 丁 图 hid'])
  const pressPart = (index: number, name: string) =>
    part(index, `[data-slide=${name}]`).dispatchEvent(new MouseEvent('click', { bubbles: true }))
  pressPart(1, 'background')
  pressPart(0, 'background')
  expect(told().slice(0, 2)).toEqual(['1 甲 白', '2 乙 图'])
  pressPart(1, 'play')
  expect([LESSON.mode, LESSON.cur]).toEqual(['teach', 1])
  key('Escape')
  pressPart(3, 'add')
  expect(told().slice(3)).toEqual(['4 丁 图 hid', '5 第 5 页 图 on'])
})

test('after a class the list shows the card of the page that was left', async () => {
  openDeck(
    Array.from({ length: 12 }, () => newSlideObj()),
    11,
    envClone(),
  )
  const isShown = () => isOnTop(cards()[LESSON.cur].querySelector('.sp2-thumb')!)
  await expect.poll(isShown).toBe(true)
  key('F5')
  expect(LESSON.cur).toBe(0)
  // Gives the resize observer frames in which to notice that the list is hidden. The list can't
  // scroll to the first card until it is back, and its return is noticed as a change of size.
  for (let n = 0; n < 2; n++) await new Promise(requestAnimationFrame)
  key('Escape')
  expect(LESSON.cur).toBe(0)
  await expect.poll(isShown).toBe(true)
})
