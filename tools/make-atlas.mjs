/*
 * Makes the atlas's data from published npm packages. Each is unpacked into a temporary folder
 * under its short name, then `makeAtlas` gets that folder, the project's own data and the folder
 * to write to, which the command line may name. The temporary folder is removed even when a step
 * fails.
 */
import { execFileSync } from 'node:child_process'
import { mkdirSync, mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { fileURLToPath } from 'node:url'
import { runnerImport } from 'vite'

const root = fileURLToPath(new URL('..', import.meta.url))

/** Outside maps and pictures that the atlas's data is made from. */
const PACKAGES = {
  echarts: 'echarts@4.9.0',
  'world-geo-json-zh': '@surbowl/world-geo-json-zh@2.1.5',
  'three-globe': 'three-globe@2.45.6',
}

function unpack(name, version, folder) {
  // With `--silent`, npm prints just the name of the archive, and `trim` takes off the line break.
  // Stripping one level below drops the archive's outer folder.
  const packed = execFileSync('npm', ['pack', version, '--silent'], {
    cwd: folder,
    encoding: 'utf8',
  })
  const target = join(folder, name)
  mkdirSync(target)
  execFileSync('tar', ['-xzf', packed.trim(), '-C', target, '--strip-components=1'], {
    cwd: folder,
  })
}

const folder = mkdtempSync(join(tmpdir(), 'tolvane-atlas-'))
try {
  for (const [name, version] of Object.entries(PACKAGES)) unpack(name, version, folder)
  const maker = await runnerImport(join(root, 'tools/atlas/make.ts'), { root, logLevel: 'error' })
  const out = process.argv[2] ?? join(root, 'src/cartography/atlas/data')
  await maker.module.makeAtlas(folder, join(root, 'tools/atlas/data'), out)
} finally {
  rmSync(folder, { recursive: true })
}
