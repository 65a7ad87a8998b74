import { readFileSync } from 'node:fs'

/**
 * Opens the archive of a packaged program: a list of its files in JSON, then their contents. Answers what
 * reads one of them, such as `dist/app.html`; it finds nothing where there is none.
 */
export function openArchive(path) {
  const bytes = readFileSync(path)
  const contents = 8 + bytes.readUInt32LE(4)
  const list = JSON.parse(bytes.toString('utf8', 16, 16 + bytes.readUInt32LE(12)))
  return (name) => {
    const file = name.split('/').reduce((folder, part) => folder?.files?.[part], list)
    if (file?.offset === undefined) return undefined
    const start = contents + Number(file.offset)
    return bytes.subarray(start, start + file.size)
  }
}
