import { eitherSignal } from '../../core/basics/either-signal'
import { yieldFrame } from '../../core/basics/timing'
import { M_PER_DEG } from '../../core/state/dem'
import type { Feature } from '../../core/state/records'
import { askFeatures, cancelled, NoServer, probeMirrors } from './mirrors'
import { type Bounds, type Found, featuresOf, queryText } from './overpass'
import { thinFeature } from './thin'

const KM_EAST = M_PER_DEG / 1000
const KM_NORTH = 110.57

/** Kilometres from west to east and from south to north. */
export function sizeInKm({ w, s, e, n }: Bounds): [across: number, down: number] {
  const shrink = Math.cos((((s + n) / 2) * Math.PI) / 180)
  return [(e - w) * KM_EAST * shrink, (n - s) * KM_NORTH]
}

/** Side of the tiles that a region is asked for in: servers refuse larger questions. */
const TILE_KM = 28
const MOST_TILES = 36

/** The tiles of a region, row by row from the south. */
export function tilesOf(box: Bounds): Bounds[] {
  let [columns, rows] = sizeInKm(box).map((km) => Math.max(1, Math.ceil(km / TILE_KM)))
  while (columns * rows > MOST_TILES) {
    if (columns >= rows) columns--
    else rows--
  }
  const width = (box.e - box.w) / columns
  const height = (box.n - box.s) / rows
  return Array.from({ length: columns * rows }, (_, n) => {
    const w = box.w + (n % columns) * width
    const s = box.s + Math.floor(n / columns) * height
    return { w, s, e: w + width, n: s + height }
  })
}

/** What a server said about a tile. */
interface Tile {
  /** With the number of places that each had before some were left out. */
  found: (Found & { places: number })[]
  /** It ran out of time: some features are missing. */
  isCut: boolean
}

/** Whole answers serve this long, so that pressing again only asks for what is missing. */
const FRESH = 5 * 60_000
const kept = new Map<string, { tile: Tile; until: number }>()

function keepTile(query: string, tile: Tile) {
  const now = performance.now()
  for (const [other, { until }] of kept) if (until < now) kept.delete(other)
  if (!tile.isCut) kept.set(query, { tile, until: now + FRESH })
}

function keptTile(query: string): Tile | undefined {
  const found = kept.get(query)
  return found && found.until > performance.now() ? found.tile : undefined
}

async function fetchTile(
  query: string,
  kinds: string[],
  n: number,
  signal: AbortSignal,
): Promise<Tile> {
  const { elements, isCut } = await askFeatures(query, n, signal)
  const all = elements.flatMap((element) => featuresOf(element, kinds))
  const found = all.map(({ id, feature }) => ({
    id,
    feature: thinFeature(feature),
    places: feature.coords.length / 2,
  }))
  const tile = { found, isCut }
  keepTile(query, tile)
  // The page can answer between two large tiles.
  await yieldFrame()
  return tile
}

/** What a region has of some kinds of features. */
export interface Fetched {
  features: Feature[]
  /** Places before some were left out. */
  places: number
  /** Tiles that are missing, or have gaps. */
  failed: number
}

const AT_ONCE = 6

/** Joins tiles. What reaches into several of them counts once. */
function join(tiles: Tile[], failed: number): Fetched {
  const all = new Map(tiles.flatMap(({ found }) => found.map((one) => [one.id, one])))
  const found = [...all.values()]
  const places = found.reduce((sum, one) => sum + one.places, 0)
  return { features: found.map(({ feature }) => feature), places, failed }
}

/**
 * Fetches features tile by tile, several at a time. A tile that fails is left out, unless all do;
 * when no server answers at all, the first failure ends it. `told` hears how many tiles are done.
 */
export async function fetchFeatures(
  box: Bounds,
  kinds: string[],
  signal: AbortSignal,
  told: (done: number, all: number) => void,
): Promise<Fetched> {
  const queries = tilesOf(box).map((tile) => queryText(tile, kinds))
  const tiles = queries.map(keptTile)
  const missing = queries.flatMap((_, n) => (tiles[n] ? [] : [n]))
  const stop = new AbortController()
  const either = eitherSignal(signal, stop.signal)
  let done = queries.length - missing.length
  let error: unknown
  let failed = 0
  let wasHeard = false
  const work = async () => {
    for (let n = missing.shift(); n !== undefined; n = missing.shift()) {
      try {
        tiles[n] = await fetchTile(queries[n], kinds, n, either)
        if (tiles[n]?.isCut) failed++
        wasHeard = true
      } catch (failure) {
        either.throwIfAborted()
        if (failure instanceof NoServer && !wasHeard) throw failure
        wasHeard ||= !(failure instanceof NoServer)
        error ??= failure
        failed++
      }
      told(++done, queries.length)
    }
  }
  if (missing.length) probeMirrors(either)
  const workers = Array.from({ length: AT_ONCE }, work)
  try {
    await Promise.race([Promise.all(workers), cancelled(either)])
  } finally {
    stop.abort()
  }
  const fetched = join(
    tiles.filter((tile) => tile !== undefined),
    failed,
  )
  if (!fetched.features.length && error) throw error
  return fetched
}
