/*
 * Checks that a school's own page is shown in the built-in map's stead, scaled to the width of its
 * wrapper, and that Escape leads back to the 2D view.
 */
import { expect, test, vi } from 'vitest'
import { address } from '../../../test/services/own-services'
import { key, openWorkbench } from '../../../test/workbench'
import { keep } from '../../core/basics/keep'
import { SERVICES_KEY } from '../../core/outside/services'
import { S } from '../../core/state/state'
import { setView } from '../../mapview/hand/tools'

const isHidden = (id: string) => document.getElementById(id)!.hidden

test("a school's own atlas takes the place of the built-in one, on the page", async () => {
  await openWorkbench()
  keep(SERVICES_KEY, JSON.stringify({ atlasPage: `${address}/atlas.html` }))
  // On a busy machine the page takes longer than the program waits for it.
  vi.useFakeTimers({ toFake: ['setTimeout'] })
  setView('atlas')
  // The time limit was set on the fake clock, which isn't advanced, so giving up can't come before
  // the load event awaited next.
  vi.useRealTimers()
  const frame = document.getElementById('atlasFrame') as HTMLObjectElement
  await new Promise((resolve) => frame.addEventListener('load', resolve))
  expect([isHidden('atlasPage'), isHidden('atlasView')]).toEqual([false, true])
  const { width } = frame.getBoundingClientRect()
  // The rectangle includes the scaling; with 0 digits the widths may differ by less than half a
  // pixel.
  expect(width).toBeCloseTo(document.getElementById('pageWrap')!.clientWidth, 0)
  key('Escape')
  expect([S.shown, isHidden('atlasPage')]).toEqual(['2d', true])
})
