import { mkdirSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { fileURLToPath } from 'node:url'
import { pageScript } from './build.mjs'

const root = fileURLToPath(new URL('..', import.meta.url))

/** Writes pages that show the shipped drawings and map data by themselves, to be looked at. */
async function makeSheet(name, out) {
  const { script } = await pageScript(`tools/${name}.ts`)
  const page = `<!doctype html><meta charset="utf-8"><title>${name}</title><body><script>${script.replaceAll('</script', '<\\/script')}</script>`
  mkdirSync(out, { recursive: true })
  writeFileSync(join(out, `${name}.html`), page)
}

const out = process.argv[2] ?? join(root, 'dist')
for (const name of ['symbol-sheet', 'atlas-sheet']) await makeSheet(name, out)
