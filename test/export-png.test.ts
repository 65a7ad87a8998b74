/*
 * Exports the stage as a PNG, decodes it again and counts pixels of known colours to see what the
 * picture holds. The helper exported catches the file before it is downloaded, and count compares
 * its pixels with a colour. The tests run on one workbench in order, and the last one looks for an
 * object that an earlier one laid on the page.
 */
import { beforeAll, expect, test, vi } from 'vitest'
import { runCommand } from '../src/core/joints/commands'
import { $, h, mk } from '../src/core/markup/element'
import { S } from '../src/core/state/state'
import { toggleSlideBg } from '../src/lesson/deck/pages'
import { NEW_TEXT } from '../src/lesson/records/placeholders'
import { slideObjects, slideOf } from '../src/lesson/records/state'
import { setView } from '../src/mapview/hand/tools'
import { exportPNG } from '../src/mapview/pictures/export-png'
import { drawVectors } from '../src/mapview/pictures/vector-picture'
import { cell, load, ridge } from './ridge'
import { drag, key, openWorkbench } from './workbench'

beforeAll(async () => {
  await openWorkbench()
  await load(ridge())
})

/** Exports the map and catches the file where the platform would store it. */
async function exported() {
  const files: Blob[] = []
  vi.spyOn(URL, 'createObjectURL').mockImplementation((file) => {
    files.push(file as Blob)
    return 'about:blank'
  })
  // The link is not followed, so no download starts; the call is still recorded.
  const clicked = vi.spyOn(HTMLAnchorElement.prototype, 'click').mockImplementation(() => {})
  await exportPNG()
  // The context of the recorded call is the link itself, which carries the file name. It has to be
  // read before the mocks are restored, as that may clear the records.
  const name = (clicked.mock.contexts[0] as HTMLAnchorElement).download
  vi.restoreAllMocks()
  const picture = await createImageBitmap(files[0])
  const pen = new OffscreenCanvas(picture.width, picture.height).getContext('2d')!
  pen.drawImage(picture, 0, 0)
  return { name, pixels: pen.getImageData(0, 0, picture.width, picture.height) }
}

const CONTOURS = [90, 58, 26]
/** The open ground of the local street tiles. */
const STREET_MAP = [246, 243, 236]

/** How many pixels have about this colour. */
function count({ data }: ImageData, [r, g, b]: number[]): number {
  let found = 0
  for (let at = 0; at < data.length; at += 4) {
    // Adds up the differences of the three channels: being off by 3, 4 and 4 makes 11 and still
    // counts, 12 doesn't.
    const off = Math.abs(data[at] - r) + Math.abs(data[at + 1] - g) + Math.abs(data[at + 2] - b)
    if (off < 12) found++
  }
  return found
}

test('the picture has twice the size of the stage, with contours and basemap, without selection', async () => {
  // Until the last tile has come, those of the former zoom lie below.
  const tiles = () => [...$('bmLayer').querySelectorAll('img')]
  const zooms = () => new Set(tiles().map(({ src }) => new URL(src).searchParams.get('z')))
  // Gives false while a tile is loading, then the number of different zooms, so it waits until one
  // zoom is left.
  await expect.poll(() => tiles().every((tile) => tile.complete) && zooms().size).toBe(1)
  const plain = await exported()
  const { clientWidth, clientHeight } = $('cv2d')
  expect([plain.pixels.width, plain.pixels.height]).toEqual([clientWidth * 2, clientHeight * 2])
  expect(count(plain.pixels, CONTOURS)).toBeGreaterThan(1000)
  expect(count(plain.pixels, STREET_MAP)).toBeGreaterThan(1000)
  expect($('toast').textContent).toContain(`${clientWidth * 2} × ${clientHeight * 2}`)

  // The Swedish locale writes dates as year-month-day, the form used in the file name.
  expect(plain.name).toBe(`山脊_等高线图_${new Date().toLocaleDateString('sv')}.png`)

  key('b')
  drag([cell(60, 30), cell(120, 70)])
  // Makes sure that something is selected, or the comparison below would hold without proving
  // anything.
  expect(S.boxSel).toBeDefined()
  const selected = await exported()
  // The index of the first channel that differs, or -1 if both pictures are the same throughout.
  const other = selected.pixels.data.findIndex((value, at) => value !== plain.pixels.data[at])
  expect(other).toBe(-1)
})

test('the picture of a finished map has what lies on its page, but for texts that nobody has written', async () => {
  runCommand('viewMap')
  // Both boxes are opaque and have colours of their own, so each can be recognised by its pixels.
  const box = { y: 0.4, w: 0.2, h: 0.2, bgAlpha: 1 }
  slideObjects().push(
    { id: 'a', type: 'text', text: '陡崖', x: 0.3, ...box, bg: '#ff00ff' },
    { id: 'b', type: 'text', text: NEW_TEXT, x: 0.6, ...box, bg: '#00ffff' },
  )
  const { pixels } = await exported()
  // A box covers 0.2 × 0.2, or 4 %, of the page. Half of that is asked for, which leaves room for
  // the text on it.
  const least = 0.02 * pixels.width * pixels.height
  expect(count(pixels, [255, 0, 255])).toBeGreaterThan(least)
  expect(count(pixels, [0, 255, 255])).toBe(0)
  runCommand('view2d')
})

test('a picture has every one of many drawings, at its place', async () => {
  const drawing = mk('svg', { viewBox: '0 0 200 150' })
  const group = mk('g', { transform: 'translate(5 5)' }, mk('g', {}, drawing))
  // 300 places in 15 rows of 20, each 10 units from the next.
  const places = Array.from({ length: 300 }, (_, n) => [10 * (n % 20), 10 * Math.floor(n / 20)])
  // A square reaches 3 units from its place, which leaves gaps of 4 units between neighbours.
  for (const [x, y] of places) mk('rect', { x: x - 3, y: y - 3, width: 6, height: 6 }, group)
  const pen = h('canvas', { width: 400, height: 300 }).getContext('2d')!
  await drawVectors(pen, drawing, 2)
  const { data } = pen.getImageData(0, 0, 400, 300)
  // The picture has twice the drawing's scale, so a point is doubled before its opacity is looked
  // up.
  const isInk = (x: number, y: number) => data[4 * (400 * 2 * y + 2 * x) + 3] > 200
  // The groups shift everything by 5. Each middle must have ink, and the point 4 units beside and
  // below it, in the gap, must have none.
  expect(places.filter(([x, y]) => !isInk(x + 5, y + 5) || isInk(x + 9, y + 9))).toEqual([])
})

test('a page that hides the map is saved itself, whatever view it had', async () => {
  setView('3d')
  toggleSlideBg(slideOf()!)
  const { name, pixels } = await exported()
  expect(name).toMatch(/^课件页面_/)
  // The magenta text box from the earlier test is still on this page and shows that the page's
  // objects are saved.
  expect(count(pixels, [255, 0, 255])).toBeGreaterThan(1000)
  expect(count(pixels, [255, 255, 255])).toBeGreaterThan(0.8 * pixels.width * pixels.height)
  expect(count(pixels, CONTOURS)).toBe(0)
})
