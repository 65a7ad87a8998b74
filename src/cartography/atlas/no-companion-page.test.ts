/*
 * Checks the way back from a missing page: the built-in map and a message appear, and opening the
 * atlas again doesn't send another request.
 */
import { expect, test } from 'vitest'
import { address, asked } from '../../../test/services/own-services'
import { openWorkbench } from '../../../test/workbench'
import { keep } from '../../core/basics/keep'
import { SERVICES_KEY } from '../../core/outside/services'
import { setView } from '../../mapview/hand/tools'

const isHidden = (id: string) => document.getElementById(id)!.hidden

test("where the school's own atlas is missing the built-in one shows, and it isn't asked for again", async () => {
  await openWorkbench()
  keep(SERVICES_KEY, JSON.stringify({ atlasPage: `${address}/nowhere.html` }))
  setView('atlas')
  // The switch comes only with the load error or the time limit, so it has to be polled for.
  await expect.poll(() => isHidden('atlasView')).toBe(false)
  expect(document.getElementById('toast')!.textContent).toContain('已切回内置专题视图')
  setView('2d')
  setView('atlas')
  expect([isHidden('atlasPage'), isHidden('atlasView')]).toEqual([true, false])
  expect(await asked('/nowhere')).toHaveLength(1)
})
