/*
 * Checks delivery order and failures of announcements; listeners outlive their test, so each test
 * uses another fact.
 */
import { expect, test, vi } from 'vitest'
import { announce, announceAfter, on } from './announce'

test('all hear a fact, also when one of them fails or no longer wants to', () => {
  vi.spyOn(console, 'error').mockImplementation(() => {})
  const heard: string[] = []
  const end = on('tool', () => heard.push('first'))
  on('tool', () => {
    // Ends the first listener after it was heard in this round, so 'first' comes once and 'last'
    // twice.
    end()
    throw new Error()
  })
  on('tool', () => heard.push('last'))
  announce('tool')
  announce('tool')
  expect(heard).toEqual(['first', 'last', 'last'])
})

test('what happens on another map is heard when the stage is back, in order, also after a failure', () => {
  const heard: string[] = []
  on('user', (why) => heard.push(why!))
  const act = () =>
    announceAfter(() => {
      announce('user', 'one')
      // The inner queue joins the outer one when it ends, which keeps 'two' before 'three'.
      announceAfter(() => announce('user', 'two'))
      announce('user', 'three')
      heard.push('back')
      throw new Error('故障')
    })
  expect(act).toThrow('故障')
  expect(heard).toEqual(['back', 'one', 'two', 'three'])
})
