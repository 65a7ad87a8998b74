import { mkdirSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { fileURLToPath } from 'node:url'
import { build } from 'vite'

const root = fileURLToPath(new URL('..', import.meta.url))

/** Writes pages that show the shipped drawings and map data by themselves, to be looked at. */
async function makeSheet(name, out) {
  const [{ output }] = await build({
    root,
    configFile: false,
    logLevel: 'warn',
    build: {
      write: false,
      target: 'chrome120',
      assetsInlineLimit: Number.MAX_SAFE_INTEGER,
      lib: { entry: join(root, `tools/${name}.ts`), formats: ['iife'], name: 'Sheet' },
    },
  })
  const script = output[0].code.replaceAll('</script', '<\\/script')
  const page = `<!doctype html><meta charset="utf-8"><title>${name}</title><body><script>${script}</script>`
  mkdirSync(out, { recursive: true })
  writeFileSync(join(out, `${name}.html`), page)
}

const out = process.argv[2] ?? join(root, 'dist')
for (const name of ['symbol-sheet', 'atlas-sheet']) await makeSheet(name, out)
