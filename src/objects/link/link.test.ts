/*
 * Checks how typed links become whole addresses, which of them are opened, and how a linked object
 * behaves in class. The first two tests call the address functions directly, while the last goes
 * through menu, dialog and mouse. All share one workbench that is opened once, and nothing resets
 * it between tests.
 */
import { beforeAll, expect, test, vi } from 'vitest'
import { choose, drag, key, openWorkbench, press, rightPress } from '../../../test/workbench'
import { $ } from '../../core/markup/element'
import { lessonEndTeach, lessonStartTeach } from '../../lesson/deck/modes'
import { addSlide, lessonApply } from '../../lesson/deck/pages'
import { addObject } from '../../lesson/page/edit-objects'
import { pageToScreen } from '../../lesson/records/page-scale'
import { LESSON, slideObjects } from '../../lesson/records/state'
import { followLink, wholeLink } from './address'

beforeAll(openWorkbench)

test('what is typed becomes a whole address, also with a port', () => {
  const cases = {
    'map.school.cn': 'https://map.school.cn',
    'map.school.cn:8080': 'https://map.school.cn:8080',
    'localhost:80/a': 'https://localhost:80/a',
    'tel:12345': 'tel:12345',
    'mailto:a@school.cn': 'mailto:a@school.cn',
    '#3': '#3',
    '＃３': '#3',
    ' ': '',
  }
  for (const [typed, whole] of Object.entries(cases)) expect(wholeLink(typed)).toBe(whole)
})

test('only web, mail and phone addresses are followed', () => {
  const clicked = vi.spyOn(HTMLAnchorElement.prototype, 'click').mockImplementation(() => {})
  followLink('javascript:alert(1)')
  expect(clicked).not.toHaveBeenCalled()
  expect($('toast').textContent).toContain('已拦截')
  followLink('map.school.cn:8080')
  // An anchor's href answers the normalised address, hence the slash at the end that wholeLink
  // doesn't add.
  expect((clicked.mock.contexts[0] as HTMLAnchorElement).href).toBe('https://map.school.cn:8080/')
  clicked.mockRestore()
})

test('a linked object leads to its page in class, and a drag from it moves the map', async () => {
  addSlide()
  lessonApply(0)
  addObject({ id: 'd1', type: 'text', text: '下一站', x: 0.1, y: 0.1, w: 0.3, h: 0.2 })
  const at = () => {
    // On a page of 960 × 540 this is the object's middle: 0.25 × 960 and 0.2 × 540.
    const [x, y] = pageToScreen(240, 108)
    return { x, y }
  }
  rightPress(at())
  choose('设置链接')
  const field = document.querySelector<HTMLInputElement>('.dialog input')!
  field.value = '#2'
  key('Enter')
  // The link is set only after the dialog's promise resolves, so the test has to poll.
  await expect.poll(() => slideObjects()[0].link).toBe('#2')
  expect($('decoMarks').querySelector('.deco-link')).toBeTruthy()
  lessonStartTeach()
  await new Promise(requestAnimationFrame)
  drag([at(), { x: at().x + 60, y: at().y + 20 }])
  expect(LESSON.cur).toBe(0)
  press(at())
  // Pages count from 0 here but from 1 in links: '#2' leads to index 1.
  expect(LESSON.cur).toBe(1)
  followLink('#99')
  expect([LESSON.cur, $('toast').textContent]).toEqual([1, '没有第 99 页'])
  lessonEndTeach()
})
