// npm run selftest: the built program checks itself, in a window of its own that nobody sees.
import { spawnSync } from 'node:child_process'
import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { ensureBrowser, root } from './setup.mjs'

// The pictures that it exports go to the Downloads folder of a home that is removed again.
const home = mkdtempSync(join(tmpdir(), 'tolvane-home-'))
const env = {
  ...process.env,
  CHROMIUM: await ensureBrowser(),
  HOME: home,
  USERPROFILE: home,
  TOLVANE_HEADLESS: '1',
  MIRETH_PERF: '1',
  MIRETH_EXPORT: '1',
}
const host = join(root, 'dist', 'browser-host.cjs')
const { status } = spawnSync(process.execPath, [host, '--smoke'], { env, stdio: 'inherit' })
rmSync(home, { recursive: true, force: true })
process.exitCode = status ?? 1
