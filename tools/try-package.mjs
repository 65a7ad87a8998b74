/**
 * npm run trypackage: packs both editions of the built program with empty files for the desktop platform.
 * That needs no download but the packager, whose configuration looks into what it made.
 */
import { mkdirSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { dirname, join } from 'node:path'
import { openArchive } from './archive.mjs'
import { run } from './setup.mjs'

/** An archive without files. */
function emptyArchive() {
  const list = '{"files":{}} '.padEnd(16)
  const bytes = Buffer.alloc(16 + list.length)
  for (const [n, length] of [4, 8 + list.length, 4 + list.length, list.length].entries()) {
    bytes.writeUInt32LE(length, 4 * n)
  }
  bytes.write(list, 16)
  return bytes
}

/** What the packager looks for in the desktop platform. */
const PLATFORM = {
  electron: '',
  'locales/zh-CN.pak': '',
  'resources/default_app.asar': emptyArchive(),
}

function makePlatform(folder) {
  for (const [name, content] of Object.entries(PLATFORM)) {
    mkdirSync(dirname(join(folder, name)), { recursive: true })
    writeFileSync(join(folder, name), content)
  }
}

const packager = (options, env) => run('npm', ['run', '-s', 'packager', '--', ...options], env)

/** Packs an edition. Answers the name that its installer goes by; nothing when that failed. */
function pack(edition, folder) {
  const platform = join(folder, 'platform')
  const out = join(folder, edition)
  const options = ['--linux', 'dir', `-c.electronDist=${platform}`, `-c.directories.output=${out}`]
  const env = { ...process.env, TOLVANE_EDITION: edition }
  if (!packager([...options, '-c.npmRebuild=false'], { env })) return undefined
  const read = openArchive(join(out, 'linux-unpacked', 'resources', 'app.asar'))
  return JSON.parse(read('package.json')).name
}

function packBoth() {
  const folder = mkdtempSync(join(tmpdir(), 'tolvane-package-'))
  try {
    makePlatform(join(folder, 'platform'))
    const [teacher, student] = ['teacher', 'student'].map((edition) => pack(edition, folder))
    if (!teacher || !student) return false
    if (teacher === student) console.error(`Both editions would be installed in "${teacher}".`)
    return teacher !== student
  } finally {
    rmSync(folder, { recursive: true, force: true })
  }
}

if (packager(['--version'], { stdio: 'ignore' })) process.exitCode = packBoth() ? 0 : 1
else console.warn('Left out: the packager could not be fetched.')
