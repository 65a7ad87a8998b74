/*
 * Works the windows, dialogs, menus and bars of a started workbench with pointer and key events,
 * then measures where they stand and what lies on top. The tests share one page and one storage: a
 * window left open could push the next one aside, and a name used twice brings back the old place.
 * `mustSee` stands in for the content that windows must not hide. Windows answer changes of size
 * in a later frame, so some checks wait or poll.
 */
import { afterEach, beforeAll, expect, test } from 'vitest'
import { drag, finger, isOnTop, key, openWorkbench, press } from '../../../test/workbench'
import { yieldFrame } from '../basics/timing'
import { runCommand } from '../joints/commands'
import { $, h } from '../markup/element'
import { openDialog } from './dialogs'
import { standAbove, whereIs } from './in-sight'
import { openMenu } from './menu'
import { placeBeside } from './movable'
import { floatingWindow } from './windows'

beforeAll(openWorkbench)

/** A window as a folder's markup brings it, made anew as at each start of the program. */
function open(name: string, options: { docks?: boolean; scrolls?: boolean } = {}) {
  // A restart is played by taking the old element away and building another of the same name,
  // which reads the place kept under that name.
  document.getElementById(name)?.remove()
  const head = h('header', { class: 'window-head' }, name)
  const body = h('div', { class: 'window-body' }, '内容')
  const panel = h('section', { id: name, class: 'window' }, head, body)
  panel.style.cssText = 'width: 300px; height: 200px'
  $('stage').append(panel)
  const made = floatingWindow(panel, { name, ...options })
  // One that docks isn't opened here, so that a test can tell whether it comes back by itself.
  if (!options.docks) made.open()
  return { panel, made, on: (part: string) => panel.querySelector(`.window-${part}`)! }
}

const boxOf = (panel: Element) => {
  const { x, y, width, height } = panel.getBoundingClientRect()
  return [x, y, width, height].map(Math.round)
}

/** Asks a question about a place of the screen. */
function mustSee(x: number, y: number) {
  // The question is answered in pixels of `pageWrap`, so the place on the screen is shifted by its
  // corner. It becomes a square of 18 pixels around the point.
  const { left, top } = $('pageWrap').getBoundingClientRect()
  const [at, below] = [x - left, y - top]
  whereIs.question = () => [{ left: at - 9, right: at + 9, top: below - 9, bottom: below + 9 }]
}

afterEach(() => {
  // Otherwise a place asked for in one test would still steer the windows of the next.
  whereIs.question = undefined
})

test('a window is where the user has left it, also after a restart; others keep off it', () => {
  const { panel, on } = open('first')
  const [x, y] = boxOf(panel)
  drag([
    { x: x + 40, y: y + 10 },
    { x: x + 190, y: y + 90 },
  ])
  // The window has moved by 150 and 80, and 296 and 196 lie 4 pixels inside its corner of 300 by
  // 200, on the grip. Pulling by 60 and 30 gives 360 by 230.
  const corner = { x: x + 150 + 296, y: y + 80 + 196 }
  drag([corner, { x: corner.x + 60, y: corner.y + 30 }])
  const left = [x + 150, y + 80, 360, 230]
  expect(boxOf(panel)).toEqual(left)
  press(on('max'))
  expect(boxOf(panel)[2]).toBeGreaterThan(600)
  press(on('max'))
  expect(boxOf(panel)).toEqual(left)
  // Enlarged, it takes two presses of Escape: the first only shrinks it and listens anew, the
  // second closes it.
  press(on('max'))
  key('Escape')
  expect(boxOf(panel)).toEqual(left)
  key('Escape')
  expect(panel.offsetWidth).toBe(0)

  const again = open('first')
  expect(boxOf(again.panel)).toEqual(left)
  // The point lies under the window, yet it stays, for a place chosen by the user goes before what
  // must be seen. The second window has no such place and looks for room.
  mustSee(left[0] + 20, left[1] + 20)
  again.made.makeWay()
  expect(boxOf(again.panel)).toEqual(left)
  const other = open('second')
  expect(isOnTop(again.panel) && isOnTop(other.panel)).toBe(true)
  press(again.on('close'))
  press(other.on('close'))
})

test('a window follows the finger that holds it, whatever others do on the board', () => {
  const { panel, on } = open('held')
  const [x, y] = boxOf(panel)
  finger('pointerdown', 1, { x: x + 40, y: y + 10 })
  // The second finger moves and lets go while the first still holds. If the window listened to it,
  // it would jump, or drop the drag before the first finger moves on.
  finger('pointermove', 2, { x: x + 300, y: y + 300 })
  finger('pointerup', 2, { x: x + 300, y: y + 300 })
  finger('pointermove', 1, { x: x + 70, y: y + 30 })
  finger('pointerup', 1, { x: x + 70, y: y + 30 })
  expect(boxOf(panel).slice(0, 2)).toEqual([x + 30, y + 20])
  press(on('close'))
})

test('a window makes room for the queried height, and returns when that is closed', async () => {
  const { panel, made, on } = open('chart')
  const { left, width, bottom } = $('stage').getBoundingClientRect()
  // `moveTo` counts as the user's choice. The window is 200 high, so 8 pixels stay free below it,
  // and it covers the bar that comes up there.
  made.moveTo(left + width / 2 - 150, bottom - 208)
  const chosen = boxOf(panel)
  $('ptBar').classList.add('show')
  expect(isOnTop($('ptBar'))).toBe(false)
  await expect.poll(() => isOnTop($('ptBar'))).toBe(true)
  press('ptClose')
  // Making way for the bar doesn't change the kept place, so the window can settle there again.
  await expect.poll(() => boxOf(panel)).toEqual(chosen)
  press(on('close'))
})

test('a window that grows makes way for what must stay in sight, too', async () => {
  const { panel, made, on } = open('line')
  // A new window hears of its room first.
  await new Promise(requestAnimationFrame)
  await yieldFrame()
  const [x, y, width, height] = boxOf(panel)
  const middle = y + height / 2
  mustSee(x + 20, middle)
  made.makeWay()
  // The second point lies 5 pixels inside the right edge of where the window stands by now, so it
  // has to move once more.
  const end = { x: boxOf(panel)[0] + width - 5, y: middle }
  mustSee(end.x, end.y)
  made.makeWay()
  const hidesEnd = () => panel.contains(document.elementFromPoint(end.x, end.y))
  expect(hidesEnd()).toBe(false)
  // Set by style and not by the grip, the width leaves the window untouched by the user, so it may
  // still move. It covers the point until the observer reports the new size.
  panel.style.width = `${width + 60}px`
  expect(hidesEnd()).toBe(true)
  await expect.poll(hidesEnd).toBe(false)
  press(on('close'))
})

test('a legend that grows below a window moves it nowhere', async () => {
  const { panel, on } = open('pins')
  await new Promise(requestAnimationFrame)
  await yieldFrame()
  const { x, y, height } = panel.getBoundingClientRect()
  const place = boxOf(panel)
  const legend = $('legendFloat')
  legend.hidden = false
  legend.style.cssText = `position: fixed; left: ${x}px; top: ${y}px; height: ${height}px`
  // Polling would pass at once where nothing is to happen; a frame gives a wrong move the time to
  // show.
  await new Promise(requestAnimationFrame)
  await yieldFrame()
  expect(boxOf(panel)).toEqual(place)
  legend.hidden = true
  legend.removeAttribute('style')
  press(on('close'))
})

test('a window that scrolls stays where it is when it grows, whatever lies there', async () => {
  const { panel, on } = open('symbols', { scrolls: true })
  // The first report of the observer names the stage as well and settles the window. It has to be
  // over before the growth, which names the panel alone.
  await new Promise(requestAnimationFrame)
  await yieldFrame()
  const [x, y, width, height] = boxOf(panel)
  // This point is 20 pixels below the window, so growing by 50 covers it. A window that doesn't
  // scroll would move off.
  mustSee(x + 20, y + height + 20)
  panel.style.height = `${height + 50}px`
  await new Promise(requestAnimationFrame)
  await yieldFrame()
  expect(boxOf(panel)).toEqual([x, y, width, height + 50])
  press(on('close'))
})

test('a docked window comes back to the right column, and floats while a class hides that', () => {
  const { made, on } = open('chat', { docks: true })
  made.open()
  press(on('dock'))
  expect([made.isDocked(), made.isOpen()]).toEqual([true, true])
  // Nobody calls `open` on this one: the kept `isDocked` alone lays it into the column and shows
  // it.
  const { panel } = open('chat', { docks: true })
  const isInColumn = () => $('right').contains(panel)
  expect([isInColumn(), isOnTop(panel)]).toEqual([true, true])
  runCommand('teachStart')
  expect([isInColumn(), isOnTop(panel)]).toEqual([false, true])
  runCommand('teachExit')
  expect(isInColumn()).toBe(true)
})

test('the box of a dialog can be a window: in the middle first, then where it was moved', () => {
  const head = h('header', { class: 'window-head' }, '课前准备')
  const box = h('section', { class: 'window' }, head, h('div', { class: 'window-body' }, '内容'))
  box.style.width = '400px'
  // `floatingWindow` wants its `closed` before `openDialog` has given a way to close, so both go
  // through a variable that `show` fills anew.
  let close = () => {}
  floatingWindow(box, { closed: () => close() })
  const show = () => {
    close = openDialog(box, { cancel: () => close() })
  }
  show()
  const [x, y, width, height] = boxOf(box)
  expect([x + width / 2, Math.round(y + height / 2)]).toEqual([innerWidth / 2, innerHeight / 2])
  drag([
    { x: x + 40, y: y + 10 },
    { x: x + 90, y: y - 20 },
  ])
  press(box.querySelector('.window-close')!)
  expect(box.isConnected).toBe(false)
  // The window has no name, so its place lasts only as long as this box, which serves for both
  // openings.
  show()
  expect(boxOf(box)).toEqual([x + 50, y - 30, width, height])
  key('Escape')
  expect(box.isConnected).toBe(false)
})

test('a bar stands beside what it belongs to, on the side where there is room', () => {
  const sideOf = (width: number, height: number, x: number, y: number) => {
    const bar = h('div')
    // A fixed box has no `offsetParent`, so `placeBeside` takes the whole document as its room.
    bar.style.cssText = `position: fixed; width: ${width}px; height: ${height}px`
    document.body.append(bar)
    const thing = new DOMRect(x, y, 60, 40)
    placeBeside(bar, thing)
    const { left, right, top, bottom } = bar.getBoundingClientRect()
    bar.remove()
    const sides = {
      below: top > thing.bottom,
      above: bottom < thing.top,
      right: left > thing.right,
      left: right < thing.left,
    }
    // A bar that overlaps the thing gives an empty list and one off its corner gives two sides, so
    // a single name proves both.
    return Object.entries(sides).flatMap(([side, isThere]) => (isThere ? side : []))
  }
  // The first bar begins at 340 + 12 = 352, below the thing. For the second that would be 8 pixels
  // from the bottom edge, too little for its 30, so it goes above. The standing bars do the same
  // sideways.
  const sides = [
    sideOf(200, 30, 400, 300),
    sideOf(200, 30, 400, innerHeight - 60),
    sideOf(30, 200, 400, 300),
    sideOf(30, 200, innerWidth - 80, 300),
  ]
  expect(sides).toEqual([['below'], ['above'], ['right'], ['left']])
})

test('what is drawn on the map stands above all bars that it would lie under', () => {
  const { bars } = whereIs
  const area = (top: number, bottom: number, left = 100) => ({
    left,
    right: left + 200,
    top,
    bottom,
  })
  // Right above the bar at 450 the area of 50 would run into the one from 390 to 430, so it must
  // rise past both. The third bar shares only the height of `beside`, not its width, and moves
  // nothing.
  whereIs.bars = () => [area(390, 430), area(450, 480), area(300, 350, 600)]
  const [high, beside] = [area(440, 490, 150), area(290, 340, 150)]
  const page = { W: 960, H: 540 }
  const place = standAbove(high, page)
  expect([place.bottom < 390, place.bottom > 370, place.bottom - place.top]).toEqual([
    true,
    true,
    50,
  ])
  expect(standAbove(beside, page)).toEqual(beside)
  whereIs.bars = bars
})

test('the browser has its own menu where texts are, and nowhere else', () => {
  const text = h('p', { style: 'user-select: text' }, '可以选中的文字')
  const field = h('input', { type: 'text' })
  document.body.append(text, field)
  // `dispatchEvent` answers false when a listener has prevented the default, which here means that
  // the browser's menu stays away.
  const opens = (element: Element) =>
    element.dispatchEvent(new MouseEvent('contextmenu', { bubbles: true, cancelable: true }))
  expect([opens(text), opens(field)]).toEqual([false, true])
  // Text that could be selected isn't enough; some of it has to be selected.
  getSelection()!.selectAllChildren(text)
  expect(opens(text)).toBe(true)
  text.remove()
  field.remove()
})

test('a menu stays in the window; arrow keys go round, and what is chosen happens once it is closed', () => {
  const done: string[] = []
  const entry = (label: string, disabled = false) => ({
    label,
    disabled,
    // Counting the open menus inside `run` shows that the menu was gone before the choice took
    // effect.
    run: () => done.push(`${label}, ${document.querySelectorAll('.menu').length} open`),
  })
  const corner = { x: innerWidth - 5, y: innerHeight - 5 }
  const menu = openMenu([entry('甲'), 'line', entry('乙', true), entry('丙')], corner)
  const { right, bottom } = menu.getBoundingClientRect()
  expect([right < innerWidth, bottom < innerHeight]).toEqual([true, true])
  // The focus starts on 甲. Down skips the disabled 乙 to 丙, down again wraps from 2 to 0, and up
  // goes to -1, which `at` reads as the last.
  const passed = ['ArrowDown', 'ArrowDown', 'ArrowUp'].map((name) => {
    key(name)
    return document.activeElement!.textContent
  })
  expect(passed).toEqual(['丙', '甲', '丙'])
  press(document.activeElement!)
  expect(done).toEqual(['丙, 0 open'])
})
