import { type LonLat, plainLon } from '../../core/basics/geodesy'
import type { Feature } from '../../core/state/records'
import { classify, type Filter, KINDS } from '../features/kinds'

/** The edges of a part of the globe, in WGS-84 degrees. */
export interface Bounds {
  w: number
  s: number
  e: number
  n: number
}

/** A filter in the language of the feature servers. */
const filterText = (filter: Filter) =>
  Object.entries(filter)
    .map(([tag, wanted]) => {
      if (typeof wanted === 'string') return `[${tag}=${wanted}]`
      return wanted instanceof RegExp
        ? `[${tag}~"${wanted.source}"]`
        : `[${tag}!~"${wanted.not.source}"]`
    })
    .join('')

/** What asks a feature server for all features of these kinds that reach into a box. */
export function queryText({ w, s, e, n }: Bounds, kinds: string[]): string {
  // Servers take a box whose west is greater than its east for one across the 180th meridian.
  const box = [s, plainLon(w), n, plainLon(e)].map((edge) => edge.toFixed(5)).join()
  const statements = kinds.flatMap((kind) =>
    (KINDS[kind]?.filters ?? [])
      .map(filterText)
      .flatMap((filter) => [
        `way${filter}(${box});`,
        ...(KINDS[kind].rel ? [`relation${filter}(${box});`] : []),
      ]),
  )
  return ['[out:json][timeout:15];', '(', ...statements, ');', 'out geom;'].join('\n')
}

interface Node {
  lat: number
  lon: number
}

/** An element as a feature server sends it. */
export interface Element {
  type?: string
  id?: number
  tags?: Record<string, string>
  geometry?: (Node | null)[]
  members?: { type?: string; role?: string; geometry?: (Node | null)[] }[]
}

/** A feature that knows by which name other answers have it, too. */
export interface Found {
  id: string
  feature: Feature
}

/** Places beyond the asked region may be missing. */
const placesOf = (nodes: (Node | null)[] = []): LonLat[] =>
  nodes.flatMap((node) => (node ? [[node.lon, node.lat] as LonLat] : []))

const isSame = (a: LonLat, b: LonLat) => a[0] === b[0] && a[1] === b[1]

/** Joins the pieces of outlines, whichever way each runs. One that stays open is closed straight. */
function stitchRings(pieces: LonLat[][]): LonLat[][] {
  const left = [...pieces]
  const rings: LonLat[][] = []
  for (let piece = left.shift(); piece; piece = left.shift()) {
    const ring = [...piece]
    while (!isSame(ring[0], ring.at(-1)!)) {
      const end = ring.at(-1)!
      const next = left.findIndex((other) => isSame(other[0], end) || isSame(other.at(-1)!, end))
      if (next < 0) break
      const [more] = left.splice(next, 1)
      ring.push(...(isSame(more[0], end) ? more : [...more].reverse()).slice(1))
    }
    if (!isSame(ring[0], ring.at(-1)!)) ring.push(ring[0])
    rings.push(ring)
  }
  return rings
}

function outlinesOf({ geometry, members = [], type }: Element): LonLat[][] {
  if (type === 'way') return stitchRings([placesOf(geometry)].filter(({ length }) => length > 1))
  const outer = members.filter(({ type, role }) => type === 'way' && (!role || role === 'outer'))
  return stitchRings(outer.map((way) => placesOf(way.geometry)).filter(({ length }) => length > 1))
}

/** The name that the program's letters can write: others join it with those of other scripts. */
const nameOf = (tags: Element['tags'] = {}) =>
  tags['name:zh-Hans'] || tags['name:zh'] || tags.name || ''

/**
 * The features of an element: none, one, or one for each outline. What is found by the tags of one kind
 * may be of another, which nobody has asked for.
 */
export function featuresOf(element: Element, kinds: string[]): Found[] {
  const { tags, type, id } = element
  const kind = classify(tags)
  if (!kind || !kinds.includes(kind) || (type !== 'way' && type !== 'relation')) return []
  const { t } = KINDS[kind]
  const isArea = t === 'poly'
  if (!isArea && type === 'relation') return []
  const lines = isArea ? outlinesOf(element) : [placesOf(element.geometry)]
  return lines.flatMap((line, n) => {
    if (line.length < (isArea ? 4 : 2)) return []
    const feature = { kind, t, name: nameOf(tags), coords: line.flat() }
    return { id: `${kind} ${type} ${id} ${n}`, feature }
  })
}
