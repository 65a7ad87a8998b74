/*
 * Checks what becomes of a picture, terrain or table that is still being read when the user turns
 * the page. The tests choose a file on page 2 and leave at once, then wait for the toast and look
 * at the pages. The result belongs to the page that asked, or is dropped with a message if that
 * page is gone.
 */
import { beforeAll, beforeEach, expect, test } from 'vitest'
import { $, h } from '../src/core/markup/element'
import { S } from '../src/core/state/state'
import { addSlide, lessonGo, openDeck, removeSlide } from '../src/lesson/deck/pages'
import { LESSON, slideObjects } from '../src/lesson/records/state'
import { isComputing } from '../src/terrain/layer/pipeline'
import { idle, openWorkbench, undo } from './workbench'

/** A gentle slope of 40 × 40 cells, from 100 to 178 m. */
const heights = Array.from({ length: 1600 }, (_, n) => 100 + (n % 40) + Math.floor(n / 40))
/**
 * An ASCII grid of 0.4 by 0.4 degrees, which has the school at 103.2, 30.2 in its middle.
 */
const grid = `ncols 40\nnrows 40\nxllcorner 103\nyllcorner 30\ncellsize 0.01\n${heights.join(' ')}`

let photo: Blob

beforeAll(async () => {
  await openWorkbench()
  const canvas = h('canvas', { width: 40, height: 30 })
  photo = await new Promise<Blob>((resolve) => canvas.toBlob((blob) => resolve(blob!)))
})

// Starts with an empty deck and adds a page, so page 2 is shown, with LESSON.cur at 1.
beforeEach(() => {
  openDeck([], 0, { layers: [], cur: 0 })
  addSlide()
})

/**
 * A list of files can't be built directly, so a DataTransfer supplies it. Setting it by script
 * fires no event, hence the change sent by hand.
 */
function choose(input: string, content: BlobPart, name: string, type = '') {
  const chosen = new DataTransfer()
  chosen.items.add(new File([content], name, { type }))
  $<HTMLInputElement>(input).files = chosen.files
  $(input).dispatchEvent(new Event('change'))
}

const names = () => S.layers.map(({ name }) => name)
const told = () => $('toast').textContent
/** Everything that can be seen on the stage of a page without terrain. */
const isEmpty = () => !slideObjects().length && !S.layers.some(({ dem, feat }) => dem || feat)

test('what page 2 asked for comes to page 2, whichever is shown by then', async () => {
  choose('prepImgInput', photo, '合影.png', 'image/png')
  // Runs before the file can have been read, as nothing is awaited in between.
  lessonGo(-1)
  await expect.poll(told).toContain('「第 2 页」图片已插入')
  expect([LESSON.cur, isEmpty()]).toEqual([0, true])
  // Undoing goes to the page that got the picture and takes it out there.
  undo()
  expect([LESSON.cur, isEmpty()]).toEqual([1, true])

  choose('fileInput', grid, '山地.asc')
  lessonGo(-1)
  await expect.poll(told).toContain('「第 2 页」已载入 山地')
  await idle()
  expect([LESSON.cur, isEmpty()]).toEqual([0, true])
  lessonGo(1)
  // Nothing is left to be computed, and the map shows all of the terrain.
  expect([isComputing(), S.view.x]).toEqual([false, S.work!.cols / 2])
  expect([S.contours!.interval, $<HTMLInputElement>('ctInterval').value]).toEqual([2.5, '2.5'])

  choose('olPoiInput', '名称,经度,纬度\n学校,103.2,30.2', '学校.csv')
  lessonGo(-1)
  await expect.poll(told).toContain('「第 2 页」已导入 1 个点')
  expect(isEmpty()).toBe(true)
  lessonGo(1)
  expect(names()).toEqual(['山地', '点数据 学校'])
  // The points are tied to the terrain that was on page 2, though page 1 was shown when they
  // arrived.
  expect(S.layers[1].pinToId).toBe(S.layers[0].id)
})

test('what a page asked for that is gone is not put in, and the user is told', async () => {
  // Two ways for the page to go: it alone is removed, or another deck is opened.
  for (const leave of [removeSlide, () => openDeck([], 0, { layers: [], cur: 0 })]) {
    choose('fileInput', grid, '山地.asc')
    leave()
    await expect.poll(told).toBe('「山地.asc」没有放进去：要放它的页面已经不在了')
    expect(isEmpty()).toBe(true)
    // Both rounds expect the same words; left standing, they would satisfy the second at once.
    $('toast').textContent = ''
  }
})
