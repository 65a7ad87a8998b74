import { mkdirSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { fileURLToPath } from 'node:url'
import { build, runnerImport } from 'vite'

const root = fileURLToPath(new URL('..', import.meta.url))

/** Builds the document in both editions. `out` is another folder than `dist` for trials. */
export async function buildDocument(out = join(root, 'dist')) {
  const tool = await runnerImport(join(root, 'tools/document.ts'), { root, logLevel: 'error' })
  const { assemble, composeDocument } = tool.module
  const markup = assemble(join(root, 'src'))
  const [{ output }] = await build({
    root,
    configFile: false,
    logLevel: 'warn',
    build: {
      write: false,
      target: 'chrome120',
      cssCodeSplit: false,
      assetsInlineLimit: Number.MAX_SAFE_INTEGER,
      lib: { entry: join(root, 'src/main.ts'), formats: ['iife'], name: 'Tolvane_' },
    },
  })
  const script = output.find((file) => file.type === 'chunk').code
  const style = output.find((file) => file.fileName.endsWith('.css'))?.source ?? ''
  const api = process.env.TOLVANE_API ?? ''
  mkdirSync(out, { recursive: true })
  for (const [name, student] of [
    ['app.html', false],
    ['student.html', true],
  ]) {
    writeFileSync(join(out, name), composeDocument({ markup, script, style, api, student }))
  }
}

if (process.argv[1] === fileURLToPath(import.meta.url)) await buildDocument(process.argv[2])
