import { createStore, del, get, set, type UseStore } from 'idb-keyval'
import { eitherSignal } from '../../core/basics/either-signal'
import { pause } from '../../core/basics/timing'
import { refusal } from '../../core/outside/net'
import { serviceAddress } from '../../core/outside/services'
import { decodePNG8, type Pixels } from '../read/png'

/** Where the tiles of a fetch came from. */
export interface TileStats {
  /** Loaded from the network. */
  net: number
  /** Taken from memory or from the database. */
  cacheHit: number
}

export const TILE_SIZE = 256

const TILE_TIME = 25_000
const PAUSES = [500, 1000]
const TILE_MEM_MAX = 400
const OPEN_TIME = 3000

const tileAddress = (key: string) =>
  `${serviceAddress('terrain')}/elevation-tiles-prod/terrarium/${key}.png`

/** PNG bytes as downloaded, by `z/x/y`; the ones that came first go first. */
const tileMem = new Map<string, Uint8Array>()

function remember(key: string, bytes: Uint8Array) {
  tileMem.set(key, bytes)
  if (tileMem.size > TILE_MEM_MAX) tileMem.delete(tileMem.keys().next().value!)
}

let tileStore: Promise<UseStore | null> | undefined

/** The database of the run, or none where it can't be had: memory does then. */
function ensureTileDB(): Promise<UseStore | null> {
  tileStore ??= (async () => {
    if (typeof indexedDB === 'undefined') return null
    const store = createStore('dem-tile-cache-v1', 'tiles')
    const opening = get('', store).then(
      () => store,
      () => null,
    )
    return Promise.race([opening, pause(OPEN_TIME).then(() => null)])
  })()
  return tileStore
}

async function storedTile(key: string): Promise<Uint8Array | undefined> {
  const store = await ensureTileDB()
  const bytes = store && (await get<Uint8Array | ArrayBuffer>(key, store).catch(() => null))
  return bytes ? new Uint8Array(bytes) : undefined
}

/** Changes the database without waiting for it; where that fails, the tile is fetched again. */
async function inStore(change: (store: UseStore) => Promise<void>) {
  const store = await ensureTileDB()
  if (store) await change(store).catch(() => {})
}

async function decodeTile(bytes: Uint8Array): Promise<Pixels> {
  const pixels = await decodePNG8(bytes)
  const { w, h, ch } = pixels
  if (w !== TILE_SIZE || h !== TILE_SIZE || ch < 3) throw new Error('高程瓦片格式不符')
  return pixels
}

interface Tile {
  bytes: Uint8Array
  pixels: Pixels
}

/** One download. The time limit covers it up to the last byte, and only a whole picture counts. */
async function fetchTile(url: string, signal?: AbortSignal): Promise<Tile> {
  const limit = AbortSignal.timeout(TILE_TIME)
  const response = await fetch(url, { signal: signal ? eitherSignal(signal, limit) : limit })
  if (!response.ok) throw refusal(response.status)
  const bytes = new Uint8Array(await response.arrayBuffer())
  return { bytes, pixels: await decodeTile(bytes) }
}

async function fetchTileWithRetry(url: string, signal?: AbortSignal): Promise<Tile> {
  for (let attempt = 0; ; attempt++) {
    try {
      return await fetchTile(url, signal)
    } catch (error) {
      if (attempt === PAUSES.length || signal?.aborted) throw error
      await pause(PAUSES[attempt])
    }
  }
}

async function cachedTile(key: string): Promise<Pixels | undefined> {
  const bytes = tileMem.get(key) ?? (await storedTile(key))
  if (!bytes) return undefined
  try {
    const pixels = await decodeTile(bytes)
    remember(key, bytes)
    return pixels
  } catch {
    tileMem.delete(key)
    inStore((store) => del(key, store))
    return undefined
  }
}

/** One terrain tile from memory, the database or the network. Fails when it can't be had whole. */
export async function getTile(
  z: number,
  x: number,
  y: number,
  stats: TileStats,
  signal?: AbortSignal,
): Promise<Pixels> {
  const key = `${z}/${x}/${y}`
  const cached = await cachedTile(key)
  if (cached) {
    stats.cacheHit++
    return cached
  }
  const { bytes, pixels } = await fetchTileWithRetry(tileAddress(key), signal)
  stats.net++
  remember(key, bytes)
  inStore((store) => set(key, bytes, store))
  return pixels
}
