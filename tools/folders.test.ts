import { readdirSync, readFileSync } from 'node:fs'
import { dirname, join, relative, sep } from 'node:path'
import { fileURLToPath } from 'node:url'
import { expect, test } from 'vitest'

/**
 * The folders of the program, lowest first, each with its rooms, lowest first. A file imports from its own
 * room and lower ones. What lies in a folder itself stands above its rooms, and so does a room that isn't
 * listed here.
 */
const FOLDERS: Record<string, string[]> = {
  core: ['joints', 'basics', 'markup', 'state', 'outside', 'input', 'windows', 'work'],
  terrain: ['grid', 'read', 'contours', 'ground', 'layer', 'files', 'online', 'cut', 'panels'],
  mapview: [
    'view',
    'marks',
    'contours',
    'basemap',
    'hand',
    'undo',
    'tools',
    'analysis',
    'screen',
    'pictures',
  ],
  terrain3d: [],
  cartography: ['symbols', 'objects', 'legend', 'around', 'atlas'],
  geodata: ['outline', 'features', 'borders', 'land', 'online', 'routes'],
  workbench: [],
  lesson: ['records', 'page', 'deck', 'pictures', 'list', 'teach'],
  objects: ['text', 'shape', 'snode', 'chart', 'link', 'media', 'picture', 'table'],
  editing: ['fields', 'handout', 'picture', 'shape', 'text'],
  embeds: ['windows', 'inner', 'live', 'models'],
  project: ['records', 'workspace', 'stores', 'files', 'dialogs'],
  present: ['page', 'tools', 'animations', 'clock', 'settings', 'courseware'],
  shell: [],
  tutor: ['region', 'answers', 'chat', 'prepare', 'classroom', 'workflow'],
  cloud: ['panels', 'account', 'feedback', 'platform', 'classes'],
  update: [],
}

/** The host is a program of its own; it shares only the types of the bridge with the document. */
const SHARED_WITH_HOST = 'app/bridge-types'

const source = fileURLToPath(new URL('../src', import.meta.url))

/** A folder, or a room of it, and how high it stands. Tests see all of their folder. */
function placeOf(file: string): { name: string; height: number } {
  const [folder, room] = file.split(sep)
  const rooms = FOLDERS[folder] ?? []
  const isInRoom = rooms.includes(room) && !file.endsWith('.test.ts')
  const level = Object.keys(FOLDERS).indexOf(folder)
  return {
    name: isInRoom ? `${folder}/${room}/` : `${folder}/`,
    height: level + (isInRoom ? rooms.indexOf(room) / rooms.length : 0.999),
  }
}

const filesOf = (ending: string) =>
  readdirSync(source, { recursive: true, encoding: 'utf8' }).filter((file) => file.endsWith(ending))

function upwardImports(): string[] {
  const found: string[] = []
  for (const file of filesOf('.ts')) {
    const folder = file.split(sep)[0]
    if (folder === file) continue
    for (const [, target] of readFileSync(join(source, file), 'utf8').matchAll(
      /(?:from|import)\s*\(?\s*'(\.[^']*)'/g,
    )) {
      const imported = relative(source, join(source, dirname(file), target))
      const other = imported.split(sep)[0]
      if (other === '..' || imported.startsWith(SHARED_WITH_HOST)) continue
      if (folder === 'app' && other === folder) continue
      const [from, to] = [placeOf(file), placeOf(imported)]
      if (to.height > from.height || folder === 'app' || !FOLDERS[other]) {
        found.push(
          `src/${file} imports ${imported}, but ${from.name} lies below ${to.name}. Let ${from.name} own an ` +
            'operation, a table or an announcement that the higher one fills (ARCHITECTURE.md).',
        )
      }
    }
  }
  return found
}

test('no file imports from a folder or room above its own', () => {
  expect(upwardImports()).toEqual([])
})

test('style sheets stand in the order of src/styles.css, not in that of the modules', () => {
  const inModules = filesOf('.ts').filter(
    (file) =>
      file !== 'start.ts' &&
      !file.startsWith('app') &&
      /^import '.*\.css'/m.test(readFileSync(join(source, file), 'utf8')),
  )
  expect(inModules).toEqual([])
})
