/*
 * Builds real files in the browser, sends them to the workbench as drop and paste events, and
 * checks the objects that end up on the slide. The helpers make a PNG and a WAV in memory and wrap
 * them in a DataTransfer, so the code under test gets what a user's action would give it. Objects
 * appear only after the files have been read, so each test polls the slide first and checks
 * places, messages and undo afterwards.
 */
import { beforeAll, expect, test } from 'vitest'
import { onPage, openWorkbench, undo } from '../../test/workbench'
import { $ } from '../core/markup/element'
import { addSlide } from '../lesson/deck/pages'
import { slideObjects } from '../lesson/records/state'

beforeAll(openWorkbench)

async function photo(name: string, width: number) {
  const canvas = new OffscreenCanvas(width, 30)
  canvas.getContext('2d')!.fillRect(0, 0, width, 30)
  return new File([await canvas.convertToBlob()], name, { type: 'image/png' })
}

/** A tenth of a second of silence. */
function sound(name: string) {
  // A WAV header takes 44 bytes, and 800 one-byte samples at 8000 a second last 0.1 s. The size at
  // offset 4 leaves out the first 8 bytes: 844 - 8 = 836.
  const data = new DataView(new ArrayBuffer(44 + 800))
  const letters = (at: number, text: string) =>
    [...text].forEach((letter, n) => void data.setUint8(at + n, letter.charCodeAt(0)))
  letters(0, 'RIFF')
  data.setUint32(4, 836, true)
  letters(8, 'WAVEfmt ')
  for (const [at, value] of [
    [16, 16],
    [24, 8000],
    [28, 8000],
    [40, 800],
  ])
    data.setUint32(at, value, true)
  for (const [at, value] of [
    [20, 1],
    [22, 1],
    [32, 1],
    [34, 8],
  ])
    data.setUint16(at, value, true)
  letters(36, 'data')
  return new File([data.buffer], name, { type: 'audio/wav' })
}

function holding(files: File[]): DataTransfer {
  const data = new DataTransfer()
  for (const file of files) data.items.add(file)
  return data
}

function drop(files: File[]) {
  const { x: clientX, y: clientY } = onPage(200, 440)
  const details = { bubbles: true, cancelable: true, clientX, clientY }
  $('cv2d').dispatchEvent(new DragEvent('drop', { ...details, dataTransfer: holding(files) }))
}

test('photos and a sound dropped together lie side by side where they were dropped, as one step', async () => {
  addSlide()
  // The video type is accepted by its name alone, so this file fails only while it is being read.
  // The other two are never given to a maker. Both ways must end in the same message.
  const others = [
    new File(['x'], 'broken.mp4', { type: 'video/mp4' }),
    new File(['x'], 'IMG_1.heic', { type: 'image/heic' }),
    new File(['x'], 'scan.tif', { type: 'image/tiff' }),
  ]
  drop([await photo('a.png', 40), sound('b.wav'), ...others, await photo('c.png', 60)])
  // Files are read one after another, so the objects keep the order of the drop even though three
  // unusable files stand between them.
  await expect.poll(() => slideObjects().map(({ type }) => type)).toEqual(['img', 'media', 'img'])
  const objects = slideObjects()
  objects.forEach(({ x, y, w, h }, at) => {
    // Each object must start at or after the right edge of the one before; the first only has to
    // be on the page.
    expect(x).toBeGreaterThanOrEqual(at ? objects[at - 1].x + objects[at - 1].w : 0)
    expect([x + w < 0.65, y > 0.5, y + h <= 1]).toEqual([true, true, true])
  })
  const told = $('toast').textContent
  expect(told).toContain('已放入 3 个对象')
  expect(told).toContain('「broken.mp4」放不出来')
  expect(told).toContain('「IMG_1.heic」格式不支持；「scan.tif」要单独拖进来')
  // A single undo has to empty the slide, which fails if each object were added as its own step.
  undo()
  expect(slideObjects()).toEqual([])
})

test('many photos fill the page in rows, none over another', async () => {
  addSlide()
  const photos = await Promise.all(Array.from({ length: 20 }, (_, n) => photo(`${n}.png`, 40)))
  drop(photos)
  await expect.poll(() => slideObjects().length).toBe(20)
  const objects = slideObjects()
  for (const [at, { x, y, w, h }] of objects.entries()) {
    expect(w).toBeGreaterThan(0.15)
    // The smallest of the four margins is above zero only if the photo lies wholly inside the
    // page.
    expect(Math.min(x, y, 1 - x - w, 1 - y - h)).toBeGreaterThan(0)
    const isClear = (other: (typeof objects)[0]) =>
      other.x >= x + w || other.y >= y + h || other.x + other.w <= x || other.y + other.h <= y
    // Being clear of each other is mutual, so comparing with the later photos covers every pair
    // once.
    expect(objects.slice(at + 1).every(isClear)).toBe(true)
  }
})

test('all photos copied in the file manager are pasted, as one step', async () => {
  addSlide()
  const clipboardData = holding(await Promise.all(['a', 'b', 'c'].map((name) => photo(name, 40))))
  const event = { clipboardData, bubbles: true, cancelable: true }
  document.body.dispatchEvent(new ClipboardEvent('paste', event))
  await expect.poll(() => slideObjects().length).toBe(3)
  undo()
  expect(slideObjects()).toEqual([])
})
