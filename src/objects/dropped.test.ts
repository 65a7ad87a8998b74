/*
 * Drops two generated pictures, a generated sound and one unreadable film on the stage in a single
 * event, and follows them through to the objects on the slide. The files are made in memory, so
 * the test needs no fixtures. It relies on the opened workbench and on a fresh slide, since it
 * compares the slide's whole list of objects.
 */
import { beforeAll, expect, test } from 'vitest'
import { onPage, openWorkbench, undo } from '../../test/workbench'
import { $ } from '../core/markup/element'
import { addSlide } from '../lesson/deck/pages'
import { slideDeco } from '../lesson/records/state'

beforeAll(openWorkbench)

async function photo(name: string, width: number) {
  const canvas = new OffscreenCanvas(width, 30)
  canvas.getContext('2d')!.fillRect(0, 0, width, 30)
  return new File([await canvas.convertToBlob()], name, { type: 'image/png' })
}

/** A tenth of a second of silence. */
function sound(name: string) {
  // A header of 44 bytes, then 800 samples of one byte: at 8000 a second they last 0.1 s.
  const data = new DataView(new ArrayBuffer(44 + 800))
  const letters = (at: number, text: string) =>
    [...text].forEach((letter, n) => void data.setUint8(at + n, letter.charCodeAt(0)))
  letters(0, 'RIFF')
  // This size leaves out the first eight bytes: 44 + 800 - 8 = 836. WAV numbers are little-endian,
  // hence the `true`.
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

test('photos and a sound dropped together lie side by side where they were dropped, as one step', async () => {
  addSlide()
  const dataTransfer = new DataTransfer()
  // Its type gets it past the filter for droppable files, so it fails only when it is read.
  const broken = new File(['x'], 'broken.mp4', { type: 'video/mp4' })
  for (const file of [await photo('a.png', 40), sound('b.wav'), broken, await photo('c.png', 60)]) {
    dataTransfer.items.add(file)
  }
  const { x: clientX, y: clientY } = onPage(200, 440)
  const drop = { bubbles: true, cancelable: true, clientX, clientY, dataTransfer }
  $('cv2d').dispatchEvent(new DragEvent('drop', drop))
  // Files are read after the event has returned, so the result must be awaited. The broken one
  // leaves the order of the others as it was.
  await expect.poll(() => slideDeco().map(({ type }) => type)).toEqual(['img', 'media', 'img'])
  const objects = slideDeco()
  objects.forEach(({ x, y, w, h }, at) => {
    expect(x).toBeGreaterThanOrEqual(at ? objects[at - 1].x + objects[at - 1].w : 0)
    expect([x + w < 0.65, y > 0.5, y + h <= 1]).toEqual([true, true, true])
  })
  expect($('toast').textContent).toContain('broken.mp4')
  // All three were added by one call, so one undo must empty the slide.
  undo()
  expect(slideDeco()).toEqual([])
})
