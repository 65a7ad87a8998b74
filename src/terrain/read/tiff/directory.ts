import type { FilePieces } from './file-pieces'

/** The tags that are read. */
export const Tag = {
  width: 256,
  height: 257,
  bits: 258,
  compression: 259,
  /** What the samples mean: greys, colours or such. */
  meaning: 262,
  stripOffsets: 273,
  samplesPerPixel: 277,
  rowsPerStrip: 278,
  stripSizes: 279,
  planes: 284,
  predictor: 317,
  tileWidth: 322,
  tileHeight: 323,
  tileOffsets: 324,
  tileSizes: 325,
  sampleFormat: 339,
  pixelScale: 33550,
  tiePoint: 33922,
  geoKeys: 34735,
  /** Of the bands, in XML. */
  metadata: 42112,
  noData: 42113,
} as const

const WANTED = new Set<number>(Object.values(Tag))

/** Bytes of a value by its type, 1 for a type that isn't listed. */
const TSZ: Record<number, number> = {
  3: 2,
  4: 4,
  5: 8,
  8: 2,
  9: 4,
  10: 8,
  11: 4,
  12: 8,
  13: 4,
  16: 8,
  17: 8,
  18: 8,
}

interface Entry {
  type: number
  count: number
  value: DataView
}

function readerOf(type: number, value: DataView, isLittle: boolean): (at: number) => number {
  switch (type) {
    case 3:
      return (at) => value.getUint16(at, isLittle)
    case 4:
      return (at) => value.getUint32(at, isLittle)
    case 12:
      return (at) => value.getFloat64(at, isLittle)
    case 16:
    case 18:
      return (at) => Number(value.getBigUint64(at, isLittle))
    case 17:
      return (at) => Number(value.getBigInt64(at, isLittle))
    default:
      return (at) => value.getUint8(at)
  }
}

/** What the file says about its first image: values by tag. */
export class Directory {
  readonly isLittle: boolean
  readonly entries = new Map<number, Entry>()

  constructor(isLittle: boolean) {
    this.isLittle = isLittle
  }

  tiffVals(tag: number): number[] {
    const entry = this.entries.get(tag)
    if (!entry) return []
    const read = readerOf(entry.type, entry.value, this.isLittle)
    const size = TSZ[entry.type] ?? 1
    return Array.from({ length: entry.count }, (_, n) => read(n * size))
  }

  /** The tag's first value, or `absent`. */
  tiffOne(tag: number, absent: number): number {
    return this.tiffVals(tag)[0] ?? absent
  }

  /** The tag's text up to its first zero byte. */
  tiffStr(tag: number): string {
    return this.tiffVals(tag)
      .map((code) => String.fromCharCode(code))
      .join('')
      .split('\0')[0]
  }
}

/** How the file writes its numbers. */
interface Form {
  isLittle: boolean
  /** BigTIFF: offsets and counts have 8 bytes in place of 4. */
  isBig: boolean
}

async function readForm(file: FilePieces): Promise<Form> {
  if (file.size < 8) throw new Error('文件太小，不是有效的 TIFF')
  const head = await viewOf(file, 0, 8)
  const order = head.getUint16(0)
  if (order !== 0x4949 && order !== 0x4d4d) {
    throw new Error('不是有效的 TIFF 文件（字节序标记错误，文件可能已损坏或不是 TIFF）')
  }
  const isLittle = order === 0x4949
  const version = head.getUint16(2, isLittle)
  if (version !== 42 && version !== 43) {
    throw new Error(
      `不是有效的 TIFF（魔数 ${version}，应为 42=经典 TIFF 或 43=BigTIFF）。` +
        '文件可能已损坏，或是 GeoTIFF 之外的格式（如 .img / .hgt / NetCDF）',
    )
  }
  return { isLittle, isBig: version === 43 }
}

/** A copy of these bytes. Fails when they don't lie in the file. */
async function viewOf(file: FilePieces, offset: number, count: number): Promise<DataView> {
  if (offset + count > file.size) throw new Error('TIFF 文件头损坏')
  return new DataView((await file.bytes(offset, count)).slice().buffer)
}

/** An offset or count, in the width that this form has for them. */
function long({ isLittle, isBig }: Form, view: DataView, at: number): number {
  return isBig ? Number(view.getBigUint64(at, isLittle)) : view.getUint32(at, isLittle)
}

async function readEntry(file: FilePieces, form: Form, entry: DataView): Promise<Entry | null> {
  const type = entry.getUint16(2, form.isLittle)
  const count = long(form, entry, 4)
  const size = count * (TSZ[type] ?? 1)
  const field = form.isBig ? 12 : 8
  if (size <= entry.byteLength - field) {
    return { type, count, value: new DataView(entry.buffer, entry.byteOffset + field, size) }
  }
  const offset = long(form, entry, field)
  if (offset + size > file.size) return null
  return { type, count, value: await viewOf(file, offset, size) }
}

/** Reads the description of the first image. */
export async function readDirectory(file: FilePieces): Promise<Directory> {
  const form = await readForm(file)
  const { isLittle, isBig } = form
  const start = long(form, await viewOf(file, isBig ? 8 : 4, isBig ? 8 : 4), 0)
  const head = isBig ? 8 : 2
  const counter = await viewOf(file, start, head)
  const count = isBig ? long(form, counter, 0) : counter.getUint16(0, isLittle)
  if (count < 4) throw new Error('TIFF 文件头损坏')

  const size = isBig ? 20 : 12
  const table = await viewOf(file, start + head, count * size)
  const directory = new Directory(isLittle)
  for (let n = 0; n < count; n++) {
    const line = new DataView(table.buffer, n * size, size)
    const tag = line.getUint16(0, isLittle)
    const entry = WANTED.has(tag) ? await readEntry(file, form, line) : null
    if (entry) directory.entries.set(tag, entry)
  }
  return directory
}
