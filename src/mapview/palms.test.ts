/*
 * Plays two overlapping touches after pressing the key p, once with the finger down first and once
 * with the palm, and expects only the finger's points in S.annotations and a view that has not
 * moved.
 */
import { expect, test } from 'vitest'
import { cell, load, ridge } from '../../test/ridge'
import { finger, key, openWorkbench } from '../../test/workbench'
import { S } from '../core/state/state'

const PALM = { x: 140, y: 80 }

/** What a finger begins is no pinch any more. */
const beginning = () => new Promise((resolve) => setTimeout(resolve, 320))

test('palms leave the stroke of a finger alone, whichever came first', async () => {
  await openWorkbench()
  await load(ridge())
  key('p')
  // Copied, so that a change made to S.view in place would still show in the last check.
  const view = { ...S.view }
  const palm = (type: string, id: number) => finger(type, id, cell(PALM.x, PALM.y))
  finger('pointerdown', 1, cell(80, 40))
  finger('pointermove', 1, cell(100, 50))
  await beginning()
  palm('pointerdown', 2)
  palm('pointermove', 2)
  finger('pointermove', 1, cell(120, 40))
  finger('pointerup', 1, cell(120, 40))
  palm('pointerup', 2)
  // Down and two moves give 3 points; lifting at the last place adds none.
  expect(S.annotations.map(({ pts }) => pts.length)).toEqual([3])

  palm('pointerdown', 1)
  await beginning()
  finger('pointerdown', 2, cell(80, 60))
  finger('pointermove', 2, cell(100, 60))
  finger('pointerup', 2, cell(100, 60))
  palm('pointerup', 1)
  expect(S.annotations.map(({ pts }) => pts.length)).toEqual([3, 2])
  expect(S.view).toEqual(view)
})
