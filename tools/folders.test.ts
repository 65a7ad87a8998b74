import { readdirSync, readFileSync } from 'node:fs'
import { dirname, join, relative, sep } from 'node:path'
import { fileURLToPath } from 'node:url'
import { expect, test } from 'vitest'

/** The folders of the program, lowest first. A file imports from its own folder and lower ones. */
const FOLDERS = [
  'core',
  'mapview',
  'terrain3d',
  'cartography',
  'geodata',
  'workbench',
  'lesson',
  'objects',
  'editing',
  'embeds',
  'project',
  'present',
  'shell',
  'tutor',
  'cloud',
  'update',
]

/** The host is a program of its own; it shares only the types of the bridge with the document. */
const SHARED_WITH_HOST = 'app/bridge-types'

const source = fileURLToPath(new URL('../src', import.meta.url))

function upwardImports(): string[] {
  const found: string[] = []
  for (const entry of readdirSync(source, { recursive: true, withFileTypes: true })) {
    if (!entry.isFile() || !/\.ts$/.test(entry.name)) continue
    const file = relative(source, join(entry.parentPath, entry.name))
    const folder = file.split(sep)[0]
    if (folder === file) continue
    for (const [, target] of readFileSync(join(source, file), 'utf8').matchAll(
      /(?:from|import)\s*\(?\s*'(\.[^']*)'/g,
    )) {
      const imported = relative(source, join(source, dirname(file), target))
      const other = imported.split(sep)[0]
      if (other === '..' || other === folder || imported.startsWith(SHARED_WITH_HOST)) continue
      const isUp = FOLDERS.indexOf(other) > FOLDERS.indexOf(folder) || folder === 'app'
      if (isUp || !FOLDERS.includes(other)) {
        found.push(
          `src/${file} imports ${imported}, but ${folder}/ lies below ${other}/. Let ${folder}/ own an ` +
            'operation, a table or an announcement that the higher folder fills (ARCHITECTURE.md).',
        )
      }
    }
  }
  return found
}

test('no file imports from a folder above its own', () => {
  expect(upwardImports()).toEqual([])
})
