// npm start: installs what is missing, builds the program and opens its window.
import { spawn } from 'node:child_process'
import { existsSync, mkdirSync, readFileSync, writeFileSync } from 'node:fs'
import { dirname, join } from 'node:path'
import { pathToFileURL } from 'node:url'
import { ensureBrowser, ensureChineseFont, ensurePackages, root, run } from './setup.mjs'

const DOWNLOAD_LIMIT = 5 * 60 * 1000

/** A program that fails sooner never had a window. */
const START_LIMIT = 15000

function hasDisplay() {
  return process.platform !== 'linux' || !!(process.env.DISPLAY || process.env.WAYLAND_DISPLAY)
}

/**
 * Electron's `path.txt` names the program within `dist`. Without that file or the program itself,
 * the answer is undefined.
 */
function electronProgram() {
  const folder = join(root, 'node_modules', 'electron')
  const name = join(folder, 'path.txt')
  const program = existsSync(name) && join(folder, 'dist', readFileSync(name, 'utf8'))
  return program && existsSync(program) ? program : undefined
}

/** The desktop platform. Its program comes from the internet, once; later starts don't wait for it. */
function ensureElectron() {
  const tried = join(root, 'node_modules', '.cache', 'tolvane', 'electron-tried')
  if (electronProgram() || existsSync(tried)) return electronProgram()
  console.log('正在下载桌面窗口程序（约 110 MB，只需一次）…')
  run(process.execPath, [join('node_modules', 'electron', 'install.js')], {
    timeout: DOWNLOAD_LIMIT,
    stdio: 'ignore',
  })
  mkdirSync(dirname(tried), { recursive: true })
  // The mark is left whether or not the download succeeded, so a failed one doesn't hold up every
  // later start.
  writeFileSync(tried, '')
  if (!electronProgram()) {
    console.log('没有下载到，改用本机浏览器的窗口。以后可以用 npx install-electron 再试。')
  }
  return electronProgram()
}

function openElectron() {
  const electron = process.env.TOLVANE_BROWSER === '1' ? undefined : ensureElectron()
  // Chromium refuses to run as root with its sandbox on.
  const isRoot = process.getuid?.() === 0
  return electron && runHost(electron, isRoot ? [root, '--no-sandbox'] : [root])
}

async function openBrowser() {
  // The host is spawned with this process's environment, and so gets the browser's path.
  process.env.CHROMIUM = await ensureBrowser()
  return runHost(process.execPath, [join(root, 'dist', 'browser-host.cjs')])
}

/** Runs the program until it ends. Answers whether it had a window. */
async function runHost(program, args) {
  console.log('Tolvane 正在打开…')
  const started = Date.now()
  const host = spawn(program, [...args, ...process.argv.slice(2)], { stdio: 'inherit' })
  process.exitCode = await new Promise((resolve) => {
    host.on('exit', (code) => resolve(code ?? 1))
    // A program that can't be started may emit no `exit`, so `error` has to end the wait too.
    host.on('error', () => resolve(1))
  })
  // Failing after 3 seconds gives false, and the browser is tried next; failing after an hour
  // gives true, and no second window opens.
  return process.exitCode === 0 || Date.now() - started > START_LIMIT
}

ensurePackages()
ensureChineseFont()
/**
 * Imported only here, because a static import would be loaded before `ensurePackages` could
 * install anything.
 */
const { buildDocument, buildHost } = await import('./build.mjs')
await Promise.all([buildDocument(), buildHost()])

const isOpened = hasDisplay() && ((await openElectron()) || (await openBrowser()))
if (!isOpened) {
  const reason = hasDisplay() ? '窗口没有打开，原因在上面。' : '这台机器没有图形桌面，打不开窗口。'
  console.log(`${reason}程序已经构建好，可以用浏览器打开这个文件：`)
  console.log(`  ${pathToFileURL(join(root, 'dist', 'app.html')).href}`)
}
