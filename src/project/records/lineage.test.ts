/*
 * Checks how states of a project are ordered by their edit marks, and what opening a file then
 * leads to. One small family of states feeds both tests: the table runs pairs of them through
 * `meet`, and the second test compares each state with all the others through `goesOn`.
 */
import { expect, test } from 'vitest'
import { goesOn, type Home, isKin, lineageOf, meet, type State } from './lineage'

/** A state that was taken at a time, with so many edits of the openings a, b and so on. */
const state = (ts: number, madeFrom?: State['madeFrom']): State => ({ ts, madeFrom })

/**
 * Times run against the edits on purpose: `mine` has all of `begun` and one edit more, yet its
 * time is 1 against 5.
 */
const begun = state(5, { a: 3 })
const mine = state(1, { a: 3, b: 1 })
const theirs = state(9, { a: 3, c: 4 })
const merged = state(2, { a: 3, b: 1, c: 4, d: 1 })
const old = state(6)
/**
 * Its marks are t6: 1 and d: 2, so `old`, which has only its time 6, is still found in it.
 */
const afterOld = state(1, { ...lineageOf(old), d: 2 })

test.each<[what: string, file: State, record: State, home: Home, answer: string]>([
  ['a file that nobody changed', begun, begun, 'here', 'open'],
  ['a file that went on, by a clock that is behind', mine, begun, 'here', 'open'],
  ['a library that went on, by a clock that is behind', begun, mine, 'here', 'ask'],
  ['an earlier count of the same opening', state(9, { a: 2 }), begun, 'here', 'ask'],
  ['both went on apart, whatever the clocks say', theirs, mine, 'here', 'open'],
  ['both went on apart, the other way round', mine, theirs, 'here', 'open'],
  ['another file, older or not', begun, mine, 'elsewhere', 'own'],
  ['a file that may have been moved, and is older', begun, mine, 'unclear', 'ask'],
  ['a file that may have been moved, and went on', mine, begun, 'unclear', 'open'],
  ['the same state of an older program', old, old, 'here', 'open'],
  ['an older file of an older program', state(4), old, 'here', 'ask'],
  ['a later file of an older program', state(7), old, 'here', 'open'],
  ['what was made from the state of an older program', old, afterOld, 'here', 'ask'],
  ['states that nobody gave a time', state(0), state(0), 'here', 'open'],
])('%s', (_, file, record, home, answer) => {
  expect(meet(file, record, home)).toBe(answer)
})

test('only what has all of a state may take its place', () => {
  const states = { begun, mine, theirs, merged, old, afterOld, timeless: state(0) }
  const placesOf = (one: State) =>
    Object.keys(states).filter((name) => goesOn(one, states[name as keyof typeof states]))
  // `timeless` doesn't even go on from itself, as a time of 0 proves nothing without marks.
  expect(
    Object.fromEntries(Object.entries(states).map(([name, one]) => [name, placesOf(one)])),
  ).toEqual({
    begun: ['begun'],
    mine: ['begun', 'mine'],
    theirs: ['begun', 'theirs'],
    merged: ['begun', 'mine', 'theirs', 'merged'],
    old: ['old'],
    afterOld: ['old', 'afterOld'],
    timeless: [],
  })
  // The last two share the time 1 but no mark, and between marked states equal times don't count.
  expect([isKin(mine, theirs), isKin(mine, afterOld)]).toEqual([true, false])
})
