/*
 * Checks the line `leftHere` builds from models alone, from none to four.
 */
import { expect, test } from 'vitest'
import { LESSON, type Page } from '../../lesson/records/state'
import { leftHere } from './left-here'

test('what stays on this computer is named, as far as a line has room', () => {
  const told = ['', '日影', '日影沙丘阶地', '日影沙丘阶地潮汐'].map((names) => {
    // Two characters make one name; the empty string matches nothing, hence `[]`.
    const models = names.match(/../g) ?? []
    LESSON.slides = models.map((name): Page => {
      return { id: name, title: name, deco: [], type: 'model', model: { name, modelId: name } }
    })
    return leftHere()
  })
  const three = '「日影」「沙丘」「阶地」'
  expect(told).toEqual(['', '「日影」', three, `${three}等 4 项`])
})
