/*
 * Checks that windows, charts and bars leave in sight what matters on the page: a drawn line,
 * written text, the legend, the land and the plates around a finished map. Points spread over a
 * thing are tested with isSeen(), which asks the browser what lies on top there. Windows find
 * their place some time after they open, so most results are polled. The tests share one page, and
 * those that start a class or change the view undo this at their end.
 */
import { beforeAll, beforeEach, expect, test } from 'vitest'
import { runCommand } from '../src/core/joints/commands'
import { $ } from '../src/core/markup/element'
import { areasOf } from '../src/core/windows/in-sight'
import { addObject } from '../src/lesson/page/edit-objects'
import { setTool, setView } from '../src/mapview/hand/tools'
import { projWipeAll } from '../src/project/dialogs/new-project'
import { cell, load, ridge } from './ridge'
import { drag, enter, openWorkbench, press } from './workbench'

beforeAll(openWorkbench)

// Fresh ground with nothing drawn on it, so that a chart or line of one test cannot cover things
// in the next.
beforeEach(async () => {
  projWipeAll()
  await load(ridge())
})

/**
 * A point in pixels of the browser window, as elementFromPoint() takes it.
 */
type Place = { x: number; y: number }

/** Whether the page is seen there, and no window or bar over it. */
const isSeen = ({ x, y }: Place) => !document.elementFromPoint(x, y)?.closest('.window, .bar')

/** The share of a piece of the screen that is seen. */
function seenShare({ left, top, width, height }: DOMRect): number {
  // A grid of 20 by 20 points, each in the middle of its field: n = 21 is the second column and
  // second row, 7.5 % in from the left and the top. Covering one field lowers the share by 0.0025.
  const places = Array.from({ length: 400 }, (_, n) => ({
    x: left + ((n % 20) + 0.5) * (width / 20),
    y: top + (Math.floor(n / 20) + 0.5) * (height / 20),
  }))
  return places.filter(isSeen).length / places.length
}

/** So much of a line from one cell to another is seen; nothing while an end isn't. */
function seenOfLine([ax, ay]: number[], [bx, by]: number[]): number {
  // Forty steps need 41 points, so the first and the last fall exactly on the ends.
  const places = Array.from({ length: 41 }, (_, n) =>
    cell(ax + (n / 40) * (bx - ax), ay + (n / 40) * (by - ay)),
  )
  const seen = places.map(isSeen)
  return seen[0] && seen[40] ? seen.filter(Boolean).length / 41 : 0
}

test.each([
  ['profile', 'pfPanel'],
  ['los', 'losPanel'],
] as const)('the chart of a line (%s) leaves that in sight, also in class', async (tool, chart) => {
  const ends = [
    [20, 30],
    [180, 75],
  ]
  setTool(tool)
  drag([cell(20, 30), cell(100, 50), cell(180, 75)])
  // A chart that isn't laid out has no width, which gives 0. Without this the check would pass
  // before the chart has opened.
  const seen = () => $(chart).offsetWidth && seenOfLine(ends[0], ends[1])
  await expect.poll(seen).toBe(1)
  // The class begins with the chart still open, so it has to find a new place by itself.
  runCommand('teachStart')
  await expect.poll(seen).toBe(1)
  runCommand('teachExit')
})

test('in class the chart of a line leaves what was written on the page in sight', async () => {
  const text = { id: 'o-question', type: 'text', text: '鞍部在哪里？' } as const
  addObject({ ...text, x: 0.1, y: 0.1, w: 0.4, h: 0.14 })
  setTool('profile')
  drag([cell(80, 80), cell(120, 50), cell(160, 20)])
  runCommand('teachStart')
  // Measured once the class has begun, because the page may then have another size. The text is
  // placed in fractions of the page, which are turned into pixels below.
  const { x, y, width, height } = $('pageWrap').getBoundingClientRect()
  const place = new DOMRect(x + 0.1 * width, y + 0.1 * height, 0.4 * width, 0.14 * height)
  await expect.poll(() => $('pfPanel').offsetWidth && seenShare(place)).toBe(1)
  runCommand('teachExit')
})

test.each([
  ['profile', 'pfPanel'],
  ['los', 'losPanel'],
] as const)('a low chart (%s) cuts no line of its figures', async (tool, chart) => {
  setTool(tool)
  drag([cell(20, 30), cell(100, 50), cell(180, 75)])
  const figures = document.querySelector<HTMLElement>(`#${chart} .chart-figures > div`)!
  await expect.poll(() => figures.offsetHeight).toBeGreaterThan(40)
  const line = Number.parseFloat(getComputedStyle(figures).lineHeight)
  // Steps of 7 px, less than a line, so the room for the figures does not happen to fit whole
  // lines at all three heights.
  for (const height of [197, 204, 211]) {
    $(chart).style.height = `${height}px`
    // There must be more text than room, otherwise nothing could be cut and the check would say
    // nothing.
    expect(figures.clientHeight).toBeLessThan(figures.scrollHeight)
    const lines = figures.getBoundingClientRect().height / line
    // At least one line has to be left; a height near zero would also count as a whole number of
    // lines.
    expect(lines).toBeGreaterThan(0.9)
    expect(lines).toBeCloseTo(Math.round(lines), 1)
  }
})

test('in 3D the chart becomes smaller rather than hide its line or the legend', async () => {
  const stage = $('stage')
  // A small stage of fixed size, so that chart, line and legend have to compete for room.
  stage.style.cssText = 'flex: none; width: 840px; height: 610px'
  setTool('profile')
  drag([cell(20, 30), cell(100, 50), cell(180, 75)])
  setView('3d')
  const hidden = () => {
    const { left, top, width, height } = $('pageWrap').getBoundingClientRect()
    const page = { W: width, H: height }
    // The areas are measured from the corner of the page, so its place in the window is added to
    // get points for isSeen().
    const areas = [...areasOf('lines', page), ...areasOf('legend', page)]
    const middles = areas.map((area) => ({
      x: left + (area.left + area.right) / 2,
      y: top + (area.top + area.bottom) / 2,
    }))
    // Undefined while there are fewer than ten areas, so that the poll for 0 waits until line and
    // legend exist.
    return middles.length > 9 ? middles.filter((place) => !isSeen(place)).length : undefined
  }
  await expect.poll(hidden).toBe(0)
  stage.removeAttribute('style')
  setView('2d')
})

test.each([
  ['alone', undefined],
  ['beside another window', 'tStats'],
])(
  'the window of the pins (%s) stays where it is and leaves legend and land in sight',
  async (_, other) => {
    if (other) runCommand(other)
    runCommand('tAnno')
    const placeOf = () => $('toolWin').getBoundingClientRect()
    // Remembered before the tool is chosen: the window may grow downwards by its new content, but
    // its upper left corner must not move.
    const { left, top, height } = placeOf()
    press(document.querySelector('#toolGrid [data-tool="pin"]')!)
    await expect.poll(() => placeOf().height).toBeGreaterThan(height + 60)
    expect([placeOf().left, placeOf().top]).toEqual([left, top])
    const corner = cell(0, 0)
    // The far corner of the land, one past the last cell in both directions.
    const end = cell(201, 101)
    const land = new DOMRect(corner.x, corner.y, end.x - corner.x, end.y - corner.y)
    expect(seenShare(land)).toBeGreaterThan(0.5)
    expect(seenShare($('legendFloat').getBoundingClientRect())).toBe(1)
    press(document.querySelector('#toolWin .window-close')!)
  },
)

test('legend, scale bar, author and coordinates of a finished map are seen beside the bar of a class', async () => {
  // Above the number of the page, coordinates stand as high as the bar.
  enter('ptNumSel', 'br')
  setView('map')
  runCommand('teachStart')
  const shares = () => {
    const texts = [...$('aroundMap').querySelectorAll('text')]
    // Picks the author by how the text begins and the coordinates by their two degree signs.
    const beside = texts.filter(({ textContent }) => /^制图人|°.*°/.test(textContent!))
    const plates = $('aroundMap').querySelectorAll('rect[rx]')
    return [...plates, ...beside].map((thing) => seenShare(thing.getBoundingClientRect()))
  }
  // Five ones also fix the number of things, so a plate or text that is missing fails as a covered
  // one does.
  await expect.poll(shares).toEqual([1, 1, 1, 1, 1])
  runCommand('teachExit')
  enter('ptNumSel', 'off')
  setView('2d')
})

test('the numbers of the lines make room for what is put on them on a finished map', async () => {
  setView('map')
  const numbers = () =>
    [...$('lgCtLab').querySelectorAll('text')].map((text) => text.getBoundingClientRect())
  const middle = ({ x, y, width, height }: DOMRect) => ({ x: x + width / 2, y: y + height / 2 })
  // The second plate with round corners is the scale bar. It is looked up at each call because it
  // gets moved.
  const scaleBar = () => $('aroundMap').querySelectorAll('rect[rx]')[1].getBoundingClientRect()
  const isUnder = (number: DOMRect) => {
    const { left, right, top, bottom } = scaleBar()
    const { x, y } = middle(number)
    return x > left && x < right && y > top && y < bottom
  }
  // Kept as a point, since the number that stands here should be gone or elsewhere after the move.
  const place = middle(numbers()[0])
  drag([middle(scaleBar()), place])
  // A box without size has its middle at its corner, so isUnder() can test the bare point.
  await expect.poll(() => isUnder(new DOMRect(place.x, place.y))).toBe(true)
  // Some numbers must remain, or the next check would hold for an empty list.
  expect(numbers().length).toBeGreaterThan(2)
  expect(numbers().some(isUnder)).toBe(false)
  setView('2d')
})
