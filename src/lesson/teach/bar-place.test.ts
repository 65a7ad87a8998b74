import { beforeAll, expect, test } from 'vitest'
import { openWorkbench } from '../../../test/workbench'
import { $ } from '../../core/markup/element'
import { lessonEndTeach, lessonStartTeach } from '../deck/modes'
import { addObject } from '../page/edit-objects'
import { PAGE_H, pageToScreen } from '../records/page-scale'

beforeAll(openWorkbench)

test('the class bar leaves the last row of a large table free, and returns to its place', async () => {
  const table = addObject({ id: 'dx', type: 'table', x: 0.05, y: 0.06, w: 0.9, h: 0.88 })
  /** Screen pixels from the end of the table down to the bar. */
  const room = () => $('teachBar').getBoundingClientRect().top - pageToScreen(0, 0.94 * PAGE_H)[1]
  lessonStartTeach()
  await expect.poll(room).toBeGreaterThan(-3)
  lessonEndTeach()
  table.h = 0.5
  lessonStartTeach()
  await expect.poll(room).toBeLessThan(-20)
  const usual = room()
  lessonEndTeach()
  // Nor does it leave that for what reaches to the edge of the window.
  table.h = 0.94
  lessonStartTeach()
  expect(room()).toBeCloseTo(usual)
  lessonEndTeach()
})
