import { copyFileSync, mkdirSync, readFileSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { fileURLToPath } from 'node:url'
import { build, runnerImport } from 'vite'
import { plainColours } from './plain-colours.mjs'

const root = fileURLToPath(new URL('..', import.meta.url))
const source = (name) => join(root, 'src', name)

/** The oldest browser that opens the document: the last one for Windows 7, on which lessons are handed on. */
const OLDEST = 'chrome109'

/** One script for a page, with all that it imports, and its style sheet. */
export async function pageScript(entry, name = 'Tolvane_') {
  const [{ output }] = await build({
    root,
    configFile: false,
    logLevel: 'warn',
    css: { postcss: { plugins: [plainColours] } },
    build: {
      write: false,
      target: OLDEST,
      cssCodeSplit: false,
      assetsInlineLimit: Number.MAX_SAFE_INTEGER,
      lib: { entry: join(root, entry), formats: ['iife'], name },
    },
  })
  return {
    script: output.find((file) => file.type === 'chunk').code,
    style: `${output.find((file) => file.fileName.endsWith('.css'))?.source ?? ''}`,
  }
}

/** The editions' documents: websites have both in one folder, the pupils' program has its own as `app.html`. */
const DOCUMENTS = [
  ['app.html', false],
  ['student.html', true],
  ['student/app.html', true],
]

/** Builds the document in both editions. `out` is another folder than `dist` for trials. */
export async function buildDocument(out = join(root, 'dist')) {
  const tool = await runnerImport(join(root, 'tools/document.ts'), { root, logLevel: 'error' })
  const { assemble, composeDocument } = tool.module
  const markup = assemble(join(root, 'src'))
  const { script, style } = await pageScript('src/main.ts')
  const icon = readFileSync(source('app/build/icon.svg'), 'utf8').trim()
  const api = process.env.TOLVANE_API ?? ''
  mkdirSync(join(out, 'student'), { recursive: true })
  for (const [name, student] of DOCUMENTS) {
    writeFileSync(join(out, name), composeDocument({ markup, script, style, icon, api, student }))
  }
}

/** A script of the host's process. Text that it sends into pages must stay as it is written. */
async function hostScript(entry, name, out) {
  await build({
    root,
    configFile: false,
    logLevel: 'warn',
    ssr: { noExternal: true, external: ['electron', 'playwright-core'] },
    build: {
      ssr: source(entry),
      outDir: out,
      emptyOutDir: false,
      minify: false,
      target: 'node20',
      rolldownOptions: { output: { format: 'cjs', entryFileNames: name } },
    },
  })
}

/** What the host's self-test does inside the document. */
async function buildSelfTest(out) {
  const { script } = await pageScript('src/app/self-test/page.ts', 'TolvaneSelfTest')
  writeFileSync(join(out, 'self-test.js'), script)
}

async function buildPhonePage(out) {
  const { script, style } = await pageScript('src/app/mobile/mobile.ts')
  const page = readFileSync(source('app/mobile/mobile.html'), 'utf8')
    .replace('</head>', () => `<style>${style}</style>\n</head>`)
    .replace('</body>', () => `<script>${script}</script>\n</body>`)
  writeFileSync(join(out, 'mobile.html'), page)
}

/** Builds the host: its process, the bridge, the phone page, and the layer for installed browsers. */
export async function buildHost(out = join(root, 'dist')) {
  mkdirSync(out, { recursive: true })
  copyFileSync(source('app/build/icon.ico'), join(out, 'icon.ico'))
  await Promise.all([
    hostScript('app/main.ts', 'host.cjs', out),
    hostScript('app/bridge.ts', 'bridge.cjs', out),
    hostScript('app/platform/start.ts', 'browser-host.cjs', out),
    buildPhonePage(out),
    buildSelfTest(out),
  ])
}

if (process.argv[1] === fileURLToPath(import.meta.url)) {
  await Promise.all([buildDocument(process.argv[2]), buildHost(process.argv[2])])
}
