/*
 * Starts the workbench with both storages blocked, and checks that it reports no failed start,
 * reacts to presses and remembers values while it is open.
 */
import { expect, test, vi } from 'vitest'
import { openWorkbench, press } from '../../test/workbench'
import { keep, kept } from '../core/basics/keep'
import { $ } from '../core/markup/element'

test('where the browser blocks site data, all starts and works as long as it is open', async () => {
  const failures = vi.spyOn(console, 'error')
  for (const name of ['localStorage', 'sessionStorage']) {
    const get = () => {
      throw new DOMException('blocked', 'SecurityError')
    }
    // The getter throws on mere access, and it has to stand before the workbench starts and reads
    // its settings.
    Object.defineProperty(window, name, { get })
  }
  await openWorkbench()
  expect(failures.mock.calls.filter(([text]) => /did not start/.test(text))).toEqual([])

  press('pgIn')
  expect($('pgZoomVal').textContent).toBe('116%')
  press(document.querySelector('.pt-tab[data-tab="view"]')!)
  expect(document.querySelector('.rb-pane.on')!.getAttribute('data-pane')).toBe('view')

  // `false` says that nothing was stored for good; the value can still be read back.
  expect(keep('of this test', 'text')).toBe(false)
  expect(kept('of this test')).toBe('text')
  keep('of this test', null)
  expect(kept('of this test')).toBeNull()
})
