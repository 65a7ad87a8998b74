/*
 * Runs the workbench with a canvas that yields no WebGL context, from the map to the 3D view and
 * back, and checks that only the picture is refused.
 */
import { expect, test, vi } from 'vitest'
import { load, ridge } from '../../test/ridge'
import { key, openWorkbench } from '../../test/workbench'
import { $ } from '../core/markup/element'
import { S } from '../core/state/state'
import { download } from '../core/work/files'

// The real functions still run; the spy only records their calls.
vi.mock('../core/work/files', { spy: true })

test('without WebGL the program works, and a 3D picture is refused', async () => {
  // Taken before the spy replaces it, or the mock would call itself without end for other
  // contexts.
  const { getContext } = HTMLCanvasElement.prototype
  vi.spyOn(HTMLCanvasElement.prototype, 'getContext').mockImplementation(function (
    this: HTMLCanvasElement,
    ...kind: unknown[]
  ) {
    return kind[0] === 'webgl' ? null : getContext.apply(this, kind as never)
  } as never)
  await openWorkbench()
  await load(ridge())
  key('2')
  expect(S.view3d).toBe(true)
  key('e', { ctrlKey: true })
  // The message arrives some time after the key, so the download is checked only once it shows.
  await expect.poll(() => $('toast').textContent).toContain('WebGL')
  expect(download).not.toHaveBeenCalled()
  key('1')
  expect(S.view3d).toBe(false)
  expect($('gLayers').querySelectorAll('path').length).toBeGreaterThan(0)
})
