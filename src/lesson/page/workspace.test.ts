/*
 * Follows one deck through visits to the map workspace: a page is added only when terrain was
 * loaded there while the current page hides its map. Each state compared is page count, current
 * index and whether the map is hidden.
 */
import { beforeAll, expect, test } from 'vitest'
import { load, ridge } from '../../../test/ridge'
import { openWorkbench, undo } from '../../../test/workbench'
import { S } from '../../core/state/state'
import { enterMapWorkspace, lessonEnterPrep } from '../deck/modes'
import { toggleSlideBg } from '../deck/pages'
import { LESSON, slideOf } from '../records/state'

beforeAll(openWorkbench)

test('a map made in the map workspace gets a page after one that hides its map', async () => {
  toggleSlideBg(slideOf()!)
  const state = () => [LESSON.slides.length, LESSON.cur, S.mapHidden]
  enterMapWorkspace()
  lessonEnterPrep()
  expect(state()).toEqual([1, 0, true])
  enterMapWorkspace()
  await load(ridge())
  lessonEnterPrep()
  expect(state()).toEqual([2, 1, false])
  // A single undo takes the added page away again.
  undo()
  expect(state()).toEqual([1, 0, true])
  // A page that shows its map has room for it.
  toggleSlideBg(slideOf()!)
  enterMapWorkspace()
  await load(ridge())
  lessonEnterPrep()
  expect(state()).toEqual([1, 0, false])
})
