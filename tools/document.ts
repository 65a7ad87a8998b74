import { readFileSync } from 'node:fs'
import { createRequire } from 'node:module'
import { join } from 'node:path'
import type { Plugin } from 'vite'
import { drawings } from '../src/workbench/home-drawing.ts'

/** The document's markup: the skeleton with its fragments pasted in, and its body alone. */
interface Markup {
  html: string
  body: string
  /** Every element id of the body, in character order. */
  ids: string[]
  files: string[]
}

const SKELETON = 'app/app.html'
const packages = createRequire(import.meta.url)

function iconMarkup(name: string): string {
  const drawing = readFileSync(packages.resolve(`lucide-static/icons/${name}.svg`), 'utf8')
  return drawing
    .replace(/<!--.*?-->\s*/gs, '')
    .replace(/class="[^"]*"/, 'class="icon" aria-hidden="true"')
    .replace(/\s*\n\s*/g, ' ')
    .trim()
}

function filesWith(id: string, files: string[]): string[] {
  return [...new Set(files)].filter((file) => readFileSync(file, 'utf8').includes(` id="${id}"`))
}

/** Pastes `<!-- include folder/part.html -->`, `<!-- draw name -->` and `<i data-icon="name"></i>` in. */
export function assemble(source: string): Markup {
  const files: string[] = []
  const read = (name: string): string => {
    files.push(join(source, name))
    return readFileSync(join(source, name), 'utf8')
      .trim()
      .replace(/<!-- include (\S+) -->/g, (_, part) => read(part))
      .replace(/<!-- draw (\S+) -->/g, (_, drawing) => drawings[drawing]())
      .replace(/<i data-icon="([^"]+)"><\/i>/g, (_, icon) => iconMarkup(icon))
  }
  const html = read(SKELETON)
  const body = html.slice(html.indexOf('<body>') + '<body>'.length, html.lastIndexOf('</body>'))
  const ids = [...body.matchAll(/\sid="([^"]*)"/g)].map((match) => match[1]).sort()
  const twice = [...new Set(ids.filter((id, i) => id === ids[i + 1]))]
  if (twice.length) {
    const places = twice.map((id) => `${id} (${filesWith(id, files).join(', ')})`)
    throw new Error(
      `Element ids stand twice in the markup: ${places.join('; ')}. Give one of each pair another id.`,
    )
  }
  return { html, body, ids, files }
}

const VIRTUAL = 'virtual:document-body'

/** Offers the assembled body to tests, which open the workbench in a page of their own. */
export function documentBody(source: string): Plugin {
  return {
    name: 'document-body',
    resolveId: (id) => (id === VIRTUAL ? `\0${VIRTUAL}` : null),
    load(id) {
      if (id !== `\0${VIRTUAL}`) return null
      const { body, files } = assemble(source)
      for (const file of files) this.addWatchFile(file)
      return `export default ${JSON.stringify(body)}`
    },
  }
}

interface DocumentParts {
  markup: Markup
  script: string
  style: string
  /** The drawing that the browser shows for the document. */
  icon: string
  /** Base address of the product's server; empty for none. */
  api: string
  student: boolean
}

const inline = (text: string) => text.replace(/<\/script/gi, '<\\/script')

/**
 * One self-contained file. The markup stays as it is written, since the host reads the edition and
 * the version from it. Scripts run in this order: edition, server address, id list, the capture of
 * the untouched body, the program. The edition stands before the title: the skeleton's own script on
 * what is seen first asks for it.
 */
export function composeDocument(parts: DocumentParts): string {
  const { markup, script, style, icon, api, student } = parts
  const head = [
    `<link rel="icon" href="data:image/svg+xml,${encodeURIComponent(icon)}">`,
    student ? '<script>window.TOLVANE_ROLE_STUDENT = true</script>' : '',
    `<style>${style.replace(/<\/style/gi, '<\\/style')}</style>`,
  ]
  const scripts = [
    `<script id="apiCfg">window.TOLVANE_API = ${JSON.stringify(api)}</script>`,
    `<script>window.__TOLVANE_STATIC_IDS = ${JSON.stringify([...markup.ids, 'apiCfg'].sort())}</script>`,
    '<script id="tolvaneShell">window.__TOLVANE_SHELL = document.body.innerHTML</script>',
    `<script id="tolvaneProgram">${inline(script)}</script>`,
  ]
  return markup.html
    .replace('<title>', () => `${head.filter(Boolean).join('\n')}\n<title>`)
    .replace('</body>', () => `${scripts.join('\n')}\n</body>`)
}
