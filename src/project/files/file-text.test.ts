import { expect, test } from 'vitest'
import type { Snapshot } from '../records/records'
import { ProjectReader } from './file-text'

/** A text that is read apart from the rest, with all that could be taken for its end. */
const long = '"\\\n河😀'.repeat(6000)
const note = `${'\\'.repeat(7)}" ${long}`
const project = {
  name: '"甲\\',
  ts: 5,
  layers: [{ name: 'a\\\\"' }],
  notes: [note, '', '\\', 'b"'],
} as unknown as Snapshot

test('a project file may be cut anywhere', async () => {
  const text = `\uFEFF${JSON.stringify(project, null, 1)}`
  for (const size of [1009, 1013, 20_011, text.length]) {
    const reader = new ProjectReader()
    for (let at = 0; at < text.length; at += size) reader.add(text.slice(at, at + size))
    expect(await reader.end()).toEqual(project)
  }
  const half = new ProjectReader()
  half.add(text.slice(0, 40_000))
  await expect(half.end()).rejects.toThrow()
})
