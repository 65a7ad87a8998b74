/*
 * Runs the export and the printing of a page with real pictures, but with a frame standing in for
 * the window, so that calls to print and close can be counted. The deck made by the first test is
 * still there for the second.
 */
import { expect, test, vi } from 'vitest'
import { openWorkbench, press } from '../../../test/workbench'
import { $, h } from '../../core/markup/element'
import { addSlide } from '../../lesson/deck/pages'
import { addObject } from '../../lesson/page/edit-objects'
import { LESSON } from '../../lesson/records/state'
import { exportPDF, printActivePage } from './handout'

/** A frame in place of the handout's window. */
function openFrame() {
  const frame = h('iframe')
  // A frame has a `contentWindow` only once it is in the document.
  document.body.append(frame)
  const popup = frame.contentWindow!
  const [print, close] = [vi.fn(), vi.fn()]
  Object.assign(popup, { print, close })
  vi.spyOn(window, 'open').mockReturnValue(popup)
  return { popup, print, close }
}

test('all pages are printed, also hidden ones; cancelled, none are and the window closes', async () => {
  await openWorkbench()
  addSlide()
  LESSON.slides[0].hidden = true
  LESSON.slides[1].title = '地形'
  addObject({ id: 'a', type: 'text', text: '<山>', x: 0.1, y: 0.1, w: 0.5, h: 0.2 })

  const { popup, print } = openFrame()
  await exportPDF()
  expect(print).toHaveBeenCalledOnce()
  const places = [...popup.document.querySelectorAll('footer > :last-child')]
  expect(places.map(({ textContent }) => textContent?.split(' · ').at(-1))).toEqual([
    '第 1 / 2 页',
    '第 2 / 2 页',
  ])
  const captions = [...popup.document.querySelectorAll('footer > b')]
  expect(captions.map(({ textContent }) => textContent)).toEqual(['第 1 页', '地形'])
  expect([...popup.document.images].map((sheet) => sheet.naturalWidth)).toEqual([3200, 3200])

  const cancelled = openFrame()
  // Not awaited yet: the cancel button has to be pressed while the pages are being pictured.
  const done = exportPDF()
  press($('loadCancel'))
  await done
  // No print, and one call of close without arguments, which is what `[[]]` means.
  expect([cancelled.print.mock.calls, cancelled.close.mock.calls]).toEqual([[], [[]]])
  expect(LESSON.cur).toBe(1)
})

test('a page whose picture has no room in the memory is not printed without a word', async () => {
  const toBlob = vi.spyOn(HTMLCanvasElement.prototype, 'toBlob')
  // A canvas hands over null when it can't make the file. `addressOf` turns that into an error,
  // which `printActivePage` reports as a message.
  toBlob.mockImplementation((take) => take(null))
  await printActivePage()
  toBlob.mockRestore()
  expect($('toast').textContent).toContain('打印失败')
})
