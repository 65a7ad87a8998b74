/*
 * Runs a command through `runCommand` and logs in `done` what was asked for and what ran.
 */
import { expect, test } from 'vitest'
import { type Command, commands, runCommand, whereSeen } from './commands'

const done: string[] = []
// Notes the need before passing the call on, so a command that is on, whose need is dropped, logs
// only 'runs'.
whereSeen.extend((below) => (need, act) => {
  if (need) done.push(`shows ${need}`)
  below(need, act)
})

test.each<[string, Partial<Command>, string]>([
  ['runs', {}, 'runs'],
  ['that needs terrain shows it first', { needs: 'terrain' }, 'shows terrain, runs'],
  ['switches on what needs terrain', { needs: 'terrain', on: () => false }, 'shows terrain, runs'],
  ['switches that off wherever it is', { needs: 'terrain', on: () => true }, 'runs'],
  ['that can not be run now does nothing', { enabled: () => false }, ''],
  ['of another edition does nothing', { exists: () => false }, ''],
])('a command %s', (_, command, happens) => {
  done.length = 0
  const run = () => void done.push('runs')
  // Takes the place of the previous case's entry; `findCommand` returns the first match, so an
  // older 'try' would be run instead.
  commands.splice(0, 1, { act: 'try', label: '试', icon: '', run, ...command })
  runCommand('try')
  runCommand('unknown')
  expect(done.join(', ')).toBe(happens)
})
