import type { LonLat } from '../../core/basics/geodesy'
import { decoderFor } from '../../core/basics/read-text'
import type { ShapeFeature, Shapefile } from '../../core/state/records'

/** Shape types without their Z and M variants, which add 10 or 20. */
const KINDS: Record<number, ShapeFeature['type'] | undefined> = { 3: 'polyline', 5: 'polygon' }

/** The parts of a record whose content begins at `at`, or none when they run past the file. */
function readParts(view: DataView, at: number): LonLat[][] | null {
  const partCount = view.getInt32(at + 36, true)
  const pointCount = view.getInt32(at + 40, true)
  const points = at + 44 + 4 * partCount
  if (partCount < 0 || pointCount < 0 || points + 16 * pointCount > view.byteLength) return null
  const startOf = (part: number) =>
    part < partCount ? view.getInt32(at + 44 + 4 * part, true) : pointCount
  const parts: LonLat[][] = []
  for (let part = 0; part < partCount; part++) {
    const ring: LonLat[] = []
    const end = Math.min(startOf(part + 1), pointCount)
    for (let point = Math.max(0, startOf(part)); point < end; point++) {
      const place = points + 16 * point
      ring.push([view.getFloat64(place, true), view.getFloat64(place + 8, true)])
    }
    if (ring.length) parts.push(ring)
  }
  return parts
}

function readFeatures(view: DataView): ShapeFeature[] {
  const feats: ShapeFeature[] = []
  const end = Math.min(view.getInt32(24) * 2, view.byteLength)
  for (let at = 100, record = 0; at + 8 <= end; record++) {
    const length = view.getInt32(at + 4) * 2
    at += 8
    if (length < 4 || at + length > view.byteLength) break
    const type = KINDS[view.getInt32(at, true) % 10]
    if (type && length >= 44) {
      const rings = readParts(view, at)
      if (!rings) break
      if (rings.length) feats.push({ type, rings, record })
    }
    at += length
  }
  return feats
}

/** Reads the areas and lines of a `.shp` file. What stands before a damaged record is kept. */
export function parseShapefile(bytes: Uint8Array): Shapefile {
  const view = new DataView(bytes.buffer, bytes.byteOffset, bytes.byteLength)
  if (view.byteLength < 100 || view.getInt32(0) !== 9994) {
    throw new Error('不是有效的 Shapefile（.shp 文件头错误）')
  }
  const feats = readFeatures(view)
  if (!feats.length) throw new Error('Shapefile 中没有面/线要素（仅支持 Polygon / Polyline）')
  const bbox = [36, 44, 52, 60].map((at) => view.getFloat64(at, true)) as Shapefile['bbox']
  return { bbox, feats }
}

export interface AttributeTable {
  fields: { name: string; type: string; len: number }[]
  /** The texts of each record by field name; none for a deleted one, which keeps its place. */
  recs: (Record<string, string> | null)[]
}

/** Reads the attribute table (`.dbf`) of a Shapefile. */
export function parseDBF(bytes: Uint8Array): AttributeTable {
  if (bytes.length < 32) throw new Error('DBF 文件头损坏')
  const view = new DataView(bytes.buffer, bytes.byteOffset, bytes.byteLength)
  const headerLength = view.getUint16(8, true)
  const recordLength = view.getUint16(10, true)
  const decoder = decoderFor(bytes.subarray(headerLength))
  const fields: AttributeTable['fields'] = []
  const headerEnd = Math.min(headerLength - 1, bytes.length)
  for (let at = 32; at + 32 <= headerEnd && bytes[at] !== 0x0d; at += 32) {
    const [name] = String.fromCharCode(...bytes.subarray(at, at + 11)).split('\0')
    fields.push({ name, type: String.fromCharCode(bytes[at + 11]), len: bytes[at + 16] })
  }
  const recs: AttributeTable['recs'] = []
  for (let record = 0; record < view.getUint32(4, true); record++) {
    let at = headerLength + record * recordLength
    if (!recordLength || at + recordLength > bytes.length) break
    const isDeleted = bytes[at++] === 0x2a
    const texts: Record<string, string> = {}
    for (const { name, len } of fields) {
      texts[name] = decoder
        .decode(bytes.subarray(at, at + len))
        .replaceAll('\0', '')
        .trim()
      at += len
    }
    recs.push(isDeleted ? null : texts)
  }
  return { fields, recs }
}

/** Texts that only computers read: without blanks and with a digit, or two or three capitals. */
const CODE = /^(?=.*\d)[!-~]+$|^[A-Z]{2,3}$/

/** What a code counts beside a name: a name may stand twice and still be the better label. */
const CODE_WORTH = 0.6

/** The text field that best tells the features apart, a name before a code. */
function nameField({ fields, recs }: AttributeTable): string | undefined {
  const ranked = fields
    .filter(({ type }) => type === 'C')
    .map(({ name }) => {
      const texts = [...new Set(recs.map((texts) => texts?.[name] ?? ''))].filter(Boolean)
      const isCode = texts.every((text) => CODE.test(text))
      return { name, rank: texts.length * (isCode ? CODE_WORTH : 1) }
    })
  return ranked.sort((a, b) => b.rank - a.rank)[0]?.name
}

/** A name for each feature, as its record in the table tells it. */
export function featureLabels(feats: ShapeFeature[], table?: AttributeTable | null): string[] {
  const field = table && nameField(table)
  return feats.map(({ record }, n) => {
    const texts = table?.recs[record] ?? {}
    const name = field && texts[field]
    return name || Object.values(texts).filter(Boolean).join(' ') || `要素 ${n + 1}`
  })
}
