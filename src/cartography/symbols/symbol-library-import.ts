import { mk } from '../../core/markup/element'
import { parseDrawing, parseDrawingFile } from '../../core/markup/markup'
import { reason, toast } from '../../core/windows/messages'
import type { PointItem } from './item'
import { symAddCategory } from './symbol-library'

function markupOf(nodes: Iterable<Node>): string {
  const writer = new XMLSerializer()
  return Array.from(nodes, (node) => writer.serializeToString(node)).join('')
}

function strokedPath(d: string): Element {
  return mk('path', { d, fill: 'none', stroke: '#2b3440', 'stroke-width': 1.6 })
}

type Drawing = Omit<PointItem, 'id'>

type Entry = Partial<Record<'svg' | 'path' | 'd' | 'markup' | 'name' | 'label' | 'halo', unknown>>

/** Symbols of a list, or of an object's `symbols` or `items`: markup or path data in a 24 × 24 box. */
function fromJson(text: string): Drawing[] {
  const file = JSON.parse(text)
  const entries: (Entry | null)[] = Array.isArray(file) ? file : file.symbols || file.items || []
  const found: Drawing[] = []
  for (const entry of entries) {
    const drawing = String(entry?.svg || entry?.path || entry?.d || entry?.markup || '')
    if (!entry || !drawing) continue
    const isMarkup = drawing.trimStart().startsWith('<')
    found.push({
      name: String(entry.name || entry.label || `符号 ${found.length + 1}`),
      halo: Boolean(entry.halo),
      svg: markupOf(isMarkup ? parseDrawing(drawing).childNodes : [strokedPath(drawing)]),
    })
  }
  return found
}

function sourceBox(root: Element): number[] {
  const box = (root.getAttribute('viewBox') ?? '')
    .trim()
    .split(/[\s,]+/)
    .map(Number)
  if (box.length === 4 && box.every(Number.isFinite) && box[2] > 0 && box[3] > 0) return box
  const side = (name: string) => Number.parseFloat(root.getAttribute(name) ?? '') || 24
  return [0, 0, side('width'), side('height')]
}

/** Centres the source's box in the 24 × 24 box of a symbol, its longer side 22 units. */
function toSymbolBox(root: Element): string {
  const [x, y, width, height] = sourceBox(root)
  const scale = 22 / Math.max(width, height)
  const shift = [12 - (x + width / 2) * scale, 12 - (y + height / 2) * scale]
  return `translate(${shift.map((part) => part.toFixed(2)).join(',')}) scale(${scale.toFixed(4)})`
}

/** Each shape or group at the top of the file is a symbol of its own. */
function fromSvg(text: string): Drawing[] {
  const root = parseDrawingFile(text)
  const transform = toSymbolBox(root)
  return Array.from(root.children as HTMLCollectionOf<SVGElement>, (shape, i) => {
    const placed = mk('g', { transform })
    const name = shape.dataset.id || shape.dataset.name || `符号 ${i + 1}`
    placed.append(shape.cloneNode(true))
    return { name, halo: false, svg: markupOf([placed]) }
  })
}

/**
 * Adds a file's symbols as a category of their own and answers how many there were. Throws when the
 * file can't be read.
 */
export function importSymbolLib(text: string, fname?: string): number {
  const drawings = /^\s*[{[]/.test(text) ? fromJson(text) : fromSvg(text)
  if (!drawings.length) return 0
  const time = Date.now()
  const category = (fname ?? '').replace(/\.[^.]*$/, '') || '外接符号'
  const items = drawings.map((drawing, i) => ({ id: `ext${time}_${i}`, ...drawing }))
  symAddCategory(items, category.slice(0, 12))
  return drawings.length
}

/** Imports a file that the user chose, and reports how it went. */
export async function importSymbolFile(file: File) {
  try {
    const count = importSymbolLib(await file.text(), file.name)
    if (count) toast(`已导入 ${count} 个符号，可拖到图上使用`, 2800)
    else toast('文件里没有识别到可用符号', 3400, true)
  } catch (error) {
    toast(`符号库导入失败：${reason(error)}`, 3800, true)
  }
}
