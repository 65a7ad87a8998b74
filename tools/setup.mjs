// What the machine must have before anything else runs. Only Node's own modules: the packages may
// not be there yet.
import { spawnSync } from 'node:child_process'
import { existsSync, readFileSync } from 'node:fs'
import { join } from 'node:path'
import { fileURLToPath } from 'node:url'

export const root = fileURLToPath(new URL('..', import.meta.url))

const OLDEST_NODE = [20, 19]

/** Runs a command in the project's folder, its output on the screen. True when it succeeded. */
export function run(command, args, options = {}) {
  const isScript = process.platform === 'win32' && command === 'npm'
  return (
    spawnSync(command, args, { cwd: root, stdio: 'inherit', shell: isScript, ...options })
      .status === 0
  )
}

function stop(message) {
  console.error(`\n${message}`)
  process.exit(1)
}

function checkNode() {
  const [major, minor] = process.versions.node.split('.').map(Number)
  const isOld = major < OLDEST_NODE[0] || (major === OLDEST_NODE[0] && minor < OLDEST_NODE[1])
  if (isOld)
    stop(`需要 Node.js ${OLDEST_NODE.join('.')} 或更新的版本，现在是 ${process.versions.node}。`)
}

function hasPackages() {
  const { devDependencies } = JSON.parse(readFileSync(join(root, 'package.json'), 'utf8'))
  return Object.entries(devDependencies).every(([name, version]) => {
    const installed = join(root, 'node_modules', name, 'package.json')
    return existsSync(installed) && JSON.parse(readFileSync(installed, 'utf8')).version === version
  })
}

export function ensurePackages() {
  checkNode()
  if (hasPackages()) return
  console.log('正在安装依赖…')
  if (!run('npm', ['ci', '--no-audit', '--no-fund'])) stop('依赖没有装好，请检查网络后再试。')
}

/** How often another installation is waited for, and so many ms each time. */
const WAITS = 120
const WAIT = 5000

/** Why apt has failed, in its own words. */
let aptError = ''

/** A fresh machine installs its own updates just after its first start, and nobody else can meanwhile. */
function apt(...words) {
  const env = { ...process.env, DEBIAN_FRONTEND: 'noninteractive', LC_ALL: 'C.UTF-8' }
  const how = { env, encoding: 'utf8', stdio: ['ignore', 'inherit', 'pipe'] }
  for (let waits = 0; ; waits++) {
    const { status, stderr } = spawnSync('apt-get', ['-q', ...words], how)
    const isHeld = status !== 0 && waits < WAITS && /Could not get lock/.test(stderr)
    if (!isHeld) {
      process.stderr.write(stderr)
      aptError = status === 0 ? '' : stderr.trim()
      return status === 0
    }
    if (!waits) console.log('系统正在安装别的软件，等它装完…')
    Atomics.wait(new Int32Array(new SharedArrayBuffer(4)), 0, 0, WAIT)
  }
}

/** Installs packages of the system where that goes without asking: on Debian, as root. */
function installSystem(...packages) {
  if (process.getuid?.() !== 0 || !existsSync('/etc/debian_version')) return false
  console.log(`正在安装 ${packages.join('、')}…`)
  // A fresh machine has no lists of packages yet. Where one source doesn't answer, others may do.
  apt('update')
  return apt('install', '-y', '--no-install-recommends', ...packages)
}

/** A module of the program itself, which is written in TypeScript. */
export async function load(file) {
  const { runnerImport } = await import('vite')
  return (await runnerImport(join(root, file), { root, configFile: false, logLevel: 'error' }))
    .module
}

/** The installed browser of the Chromium family; it is installed where that is possible. */
export async function ensureBrowser() {
  const { findBrowser } = await load('src/app/platform/find-browser.ts')
  const found = findBrowser() ?? (installSystem('chromium') && findBrowser())
  const why = aptError && `Chromium 没有装好：\n${aptError}\n\n`
  return (
    found ||
    stop(
      `${why}没有找到 Chromium、Chrome 或 Edge。请安装一个，或用环境变量 CHROMIUM 指出程序的位置。`,
    )
  )
}

/** The program is written in Chinese, and tests measure its texts. */
export function ensureChineseFont() {
  if (process.platform !== 'linux') return
  const fonts = spawnSync('fc-list', [':lang=zh-cn', 'family'], { encoding: 'utf8' }).stdout
  if (!fonts?.trim() && !installSystem('fontconfig', 'fonts-noto-cjk')) {
    console.warn('没有中文字体，界面里的文字会缺字。')
  }
}
