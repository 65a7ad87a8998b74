import { mkdtempSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterAll, expect, test } from 'vitest'
import { freeName } from './downloads'
import { cliProjectPath } from './launch'

const folder = mkdtempSync(join(tmpdir(), 'tolvane-launch-'))
const project = join(folder, '黄土 高原.tolvane')
const missing = join(folder, '-.tolvane')
const upper = join(folder, 'B.TOLVANE')
for (const file of [project, upper]) writeFileSync(file, '{}')
afterAll(() => rmSync(folder, { recursive: true }))

test.for([
  ['a quoted path with blanks after an option', ['tolvane', '--flag', `"${project}"`], project],
  ['the extension in capitals', ['tolvane', upper, ''], upper],
  ['the last one decides, also when it is missing', [project, missing], missing],
  ['an option that ends like a project', [project, '--open=x.tolvane'], project],
  ['a name in the folder of the start', ['tolvane', 'B.TOLVANE'], upper],
  ['no project', ['tolvane', 'notes.txt'], ''],
] as const)('the project on a command line: %s', ([, argv, expected]) => {
  expect(cliProjectPath([...argv], folder)).toBe(expected)
})

test('a download takes the first free name', () => {
  const taken = ['图.png', '图 (1).png', 'a.tar.gz', '说明', '.config']
  const free = (name: string) => freeName(name, (other) => taken.includes(other))
  expect(taken.map(free)).toEqual([
    '图 (2).png',
    '图 (1) (1).png',
    'a.tar (1).gz',
    '说明 (1)',
    '.config (1)',
  ])
  expect(free('新.png')).toBe('新.png')
})
