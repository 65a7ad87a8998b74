import type { LonLat } from '../../src/core/basics/geodesy'

/**
 * The land that all stand-in services describe, computed from longitude and latitude (WGS-84): the
 * terrain, the basemap and the geographic features fit each other, and a test knows what to expect.
 */
export interface Bounds {
  west: number
  south: number
  east: number
  north: number
}

const scramble = (hash: number, number: number) => {
  const mixed = Math.imul(hash ^ number, 0x85ebca6b)
  return Math.imul(mixed ^ (mixed >>> 13), 0xc2b2ae35)
}

/** A number from 0 to 1 that always belongs to the same whole numbers. */
export function chance(a: number, b = 0, c = 0, d = 0): number {
  const hash = scramble(scramble(scramble(scramble(0x9e3779b9, a), b), c), d)
  return ((hash ^ (hash >>> 16)) >>> 0) / 2 ** 32
}

const FIRST = '云清青石龙临安平宁永新长白金玉银高丰南北东西上双大红凤文兴和'
const SECOND = '山河溪岭湖川江源泉原阳城塘桥峰林沙谷田浦台州关门坪渡港洲潭屯'

/** Every name is made up; the same numbers give the same name. */
export function nameOf(kind: number, a = 0, b = 0): string {
  const first = Math.floor(chance(1, kind, a, b) * FIRST.length)
  return FIRST[first] + SECOND[Math.floor(chance(2, kind, a, b) * SECOND.length)]
}

/** In the far west names stand in two scripts, and the Chinese one has a tag of its own. */
const WEST = 96

const nameTags = (name: string, [[lon]]: LonLat[]): Record<string, string> =>
  lon < WEST ? { name: `${name} قاناس كولى`, 'name:zh': name } : { name }

const RIVER_SPACING = 0.4

/** Latitude of the river with this number; they all run from west to east. */
function riverLat(river: number, lon: number): number {
  const bends = 0.07 * Math.sin(3.1 * lon + 1.7 * river) + 0.018 * Math.sin(13 * lon + river)
  return river * RIVER_SPACING + bends
}

function degreesToRiver(lon: number, lat: number): number {
  const near = Math.round(lat / RIVER_SPACING)
  let nearest = 1
  for (let river = near - 1; river <= near + 1; river++) {
    nearest = Math.min(nearest, Math.abs(lat - riverLat(river, lon)))
  }
  return nearest
}

const smooth = (t: number) => t * t * t * (t * (6 * t - 15) + 10)
const SLOPES = Array.from({ length: 32 }, (_, n) => Math.sin((n * Math.PI) / 16))

/** Height at a place of the slope that belongs to the corner (i, j). */
function slopeFrom(layer: number, i: number, j: number, x: number, y: number): number {
  const direction = Math.floor(chance(layer, i, j) * 32)
  return SLOPES[direction] * (x - i) + SLOPES[(direction + 8) % 32] * (y - j)
}

/** Smooth hills between about -0.7 and 0.7. */
function hills(layer: number, x: number, y: number): number {
  const i = Math.floor(x)
  const j = Math.floor(y)
  const u = smooth(x - i)
  const north = slopeFrom(layer, i, j, x, y) * (1 - u) + slopeFrom(layer, i + 1, j, x, y) * u
  const south =
    slopeFrom(layer, i, j + 1, x, y) * (1 - u) + slopeFrom(layer, i + 1, j + 1, x, y) * u
  return north + (south - north) * smooth(y - j)
}

/** Elevation in metres: plains, and ranges with side ridges, cut by the valleys of the rivers. */
export function heightAt(lon: number, lat: number): number {
  let x = lon * 5
  let y = lat * 6
  let ranges = 0
  let share = 1
  for (let layer = 0, metres = 620; layer < 6; layer++, metres /= 2.1) {
    const crest = 1 - 1.7 * Math.abs(hills(layer, x, y))
    ranges += metres * crest * crest * share
    share = Math.min(1, crest * crest * 1.6)
    ;[x, y] = [1.6 * x + 1.2 * y, 1.6 * y - 1.2 * x]
  }
  const region = Math.min(1, Math.max(0.05, 0.55 + 1.6 * hills(40, lon * 0.8, lat * 0.9)))
  const valley = degreesToRiver(lon, lat) / 0.05
  return 60 + 40 * valley + region * ranges * (1 - Math.exp(-valley * valley))
}

/** A line or an outline with the tags that it has in the open map of the world. */
export interface Feature {
  id: number
  tags: Record<string, string>
  points: LonLat[]
}

interface Network {
  tags: Record<string, string>
  /** Degrees from one line to the next, and length of one piece. */
  spacing: number
  /** Runs from south to north instead of from west to east. */
  upright?: true
  /** Share of the pieces that exist. */
  share: number
  bends: number
  ending: string
}

const road = (highway: string, spacing: number, share: number, bends: number, ending: string) => {
  const network = { tags: { highway }, spacing, share, bends, ending }
  return [network, { ...network, upright: true as const }]
}

const NETWORKS: Network[] = [
  ...road('motorway', 0.9, 1, 0.1, '高速'),
  ...road('primary', 0.24, 0.8, 0.12, '大道'),
  ...road('secondary', 0.11, 0.55, 0.1, '路'),
  ...road('residential', 0.012, 0.45, 0.05, '街'),
  { tags: { railway: 'rail' }, spacing: 1.3, upright: true, share: 1, bends: 0.09, ending: '铁路' },
  {
    tags: { waterway: 'stream' },
    spacing: 0.13,
    upright: true,
    share: 0.5,
    bends: 0.2,
    ending: '溪',
  },
]

function piece(number: number, line: number, start: number): Feature {
  const { tags, spacing, upright, bends, ending } = NETWORKS[number]
  const points: LonLat[] = []
  const steps = Math.round(10 + spacing * 30)
  for (let n = 0; n <= steps; n++) {
    const along = (start + n / steps) * spacing
    const wave =
      Math.sin((2.4 * along) / spacing + 1.9 * line) + 0.4 * Math.sin((7 * along) / spacing)
    const across = (line + bends * wave) * spacing
    points.push(upright ? [across, along] : [along, across])
  }
  const id = (number + 1) * 1e9 + ((line + 20000) % 30000) * 30000 + ((start + 20000) % 30000)
  return { id, tags: { ...tags, name: nameOf(number, line) + ending }, points }
}

function piecesIn(number: number, { west, south, east, north }: Bounds): Feature[] {
  const { spacing, upright, share } = NETWORKS[number]
  const [low, high, from, to] = upright ? [west, east, south, north] : [south, north, west, east]
  const found: Feature[] = []
  for (let line = Math.floor(low / spacing); line <= Math.ceil(high / spacing); line++) {
    for (let start = Math.floor(from / spacing); start <= Math.floor(to / spacing); start++) {
      if (chance(number, line, start) < share) found.push(piece(number, line, start))
    }
  }
  return found
}

/** The pieces of all rivers, each a quarter of a degree long. */
function riversIn({ west, south, east, north }: Bounds): Feature[] {
  const found: Feature[] = []
  const last = Math.ceil(north / RIVER_SPACING) + 1
  for (let river = Math.floor(south / RIVER_SPACING) - 1; river <= last; river++) {
    for (let start = Math.floor(west * 4); start <= Math.floor(east * 4); start++) {
      const points: LonLat[] = []
      for (let n = 0; n <= 16; n++) {
        const lon = (start + n / 16) / 4
        points.push([lon, riverLat(river, lon)])
      }
      const id = 9e8 + river * 2000 + start
      const tags = { waterway: 'river', ...nameTags(`${nameOf(77, river)}江`, points) }
      found.push({ id, tags, points })
    }
  }
  return found
}

/** How the surface of a river is tagged: hardly ever in the old way, which comes last. */
const SURFACES: Record<string, string>[] = [
  ...['river', 'canal', 'river', 'stream', 'river', 'ditch'].map((water) => ({
    natural: 'water',
    water,
  })),
  { waterway: 'riverbank' },
]

/** Degrees from the middle of a river to its bank. */
const BANK = 0.003

/** The surface of a piece of a river, from bank to bank. */
function surfaceOf({ id, tags: { waterway, ...names }, points }: Feature): Feature {
  const bank = (side: number) => points.map(([lon, lat]): LonLat => [lon, lat + side * BANK])
  const outline = [...bank(1), ...bank(-1).reverse(), bank(1)[0]]
  return { id: id - 2e8, tags: { ...SURFACES[id % SURFACES.length], ...names }, points: outline }
}

const LAKE_SPACING = 0.2
/** Many lakes don't say what water they are. */
const STILL_WATERS: [Record<string, string>, string][] = [
  [{ natural: 'water', water: 'lake' }, '湖'],
  [{ natural: 'water', water: 'reservoir', landuse: 'reservoir' }, '水库'],
  [{ natural: 'wetland' }, '湿地'],
  [{ natural: 'water' }, '湖'],
]

/** Closed outlines; the id tells which lake. */
function lakesIn({ west, south, east, north }: Bounds): Feature[] {
  const found: Feature[] = []
  for (let i = Math.floor(west / LAKE_SPACING); i <= Math.ceil(east / LAKE_SPACING); i++) {
    for (let j = Math.floor(south / LAKE_SPACING); j <= Math.ceil(north / LAKE_SPACING); j++) {
      if (chance(5, i, j) > 0.45) continue
      const centre: LonLat = [i * LAKE_SPACING, j * LAKE_SPACING]
      const radius = 0.006 + 0.02 * chance(6, i, j)
      const points = Array.from({ length: 37 }, (_, n): LonLat => {
        const angle = ((n % 36) * Math.PI) / 18
        const reach = radius * (1 + 0.25 * Math.sin(2 * angle + i) + 0.1 * Math.sin(5 * angle + j))
        return [centre[0] + reach * Math.cos(angle), centre[1] + 0.8 * reach * Math.sin(angle)]
      })
      const [tags, ending] = STILL_WATERS[Math.floor(chance(8, i, j) * STILL_WATERS.length)]
      const names = nameTags(nameOf(8, i, j) + ending, points)
      found.push({ id: 8e8 + (i + 1000) * 2000 + j + 1000, tags: { ...tags, ...names }, points })
    }
  }
  return found
}

function reaches({ points }: Feature, { west, south, east, north }: Bounds): boolean {
  const lons = points.map(([lon]) => lon)
  const lats = points.map(([, lat]) => lat)
  const isBeside = Math.max(...lons) < west || Math.min(...lons) > east
  return !isBeside && Math.max(...lats) >= south && Math.min(...lats) <= north
}

/**
 * What lies in a box, in whole pieces that may reach out of it. Networks whose lines stand closer
 * than `finest` degrees are left out.
 */
export function featuresIn(bounds: Bounds, finest = 0): Feature[] {
  const lines = NETWORKS.flatMap((network, number) =>
    network.spacing < finest ? [] : piecesIn(number, bounds),
  )
  const rivers = riversIn(bounds)
  const waters = LAKE_SPACING < finest ? [] : [...lakesIn(bounds), ...rivers.map(surfaceOf)]
  return [...waters, ...rivers, ...lines].filter((feature) => reaches(feature, bounds))
}
