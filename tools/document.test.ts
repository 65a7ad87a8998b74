/*
 * Checks how a document is put together, on tiny sources written to temporary folders: `assemble`
 * must paste fragments and collect ids, and `composeDocument` must embed a script without changing
 * what it means.
 */
import { mkdirSync, mkdtempSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { expect, test } from 'vitest'
import { assemble, composeDocument } from './document.ts'

/**
 * Only `app` is created beforehand, so a file may lie there or at the top; a name in another
 * folder makes the write fail.
 */
function source(files: Record<string, string>): string {
  const folder = mkdtempSync(join(tmpdir(), 'tolvane-markup-'))
  mkdirSync(join(folder, 'app'))
  for (const [name, text] of Object.entries(files)) writeFileSync(join(folder, name), text)
  return folder
}

test('fragments are pasted in, and a double id stops the build and names itself', () => {
  const skeleton = '<head></head><body><!-- include part.html --><p id="a"></p></body>'
  const good = assemble(source({ 'app/app.html': skeleton, 'part.html': '<p id="b"></p>' }))
  expect(good.body).toBe('<p id="b"></p><p id="a"></p>')
  // `b` comes first in the body, but the ids are sorted.
  expect(good.ids).toEqual(['a', 'b'])
  const bad = source({ 'app/app.html': skeleton, 'part.html': '<p id="a"></p>' })
  expect(() => assemble(bad)).toThrow(/twice in the markup: a \(\S+app\.html, \S+part\.html\)/)
})

test('a script that holds a closing tag in a text does not end early', () => {
  const markup = assemble(source({ 'app/app.html': '<head><title></title></head><body></body>' }))
  const parts = { markup, style: '', icon: '', api: '', student: true }
  // As a plain replacement string, `$&` would turn into the matched closing body tag.
  const html = composeDocument({ ...parts, script: "x = '</script>$&'" })
  expect(html).toContain("x = '<\\/script>$&'")
  expect(html).toContain('window.TOLVANE_ROLE_STUDENT = true')
})
