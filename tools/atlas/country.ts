import { readFileSync } from 'node:fs'
import { join } from 'node:path'
import type { Point } from '../../src/cartography/atlas/rings'
import { type Area, readAreas } from './areas'
import { areaOf, outlineOf, shareBorders } from './borders'

/** Leaves out points that lie nearer than this to the line without them. */
const TOLERANCE = 0.01

function simplified(line: Point[]): Point[] {
  const [x1, y1] = line[0]
  const [x2, y2] = line[line.length - 1]
  const length = Math.hypot(x2 - x1, y2 - y1)
  const away = ([x, y]: Point) => {
    if (!length) return Math.hypot(x - x1, y - y1)
    return Math.abs((x2 - x1) * (y - y1) - (y2 - y1) * (x - x1)) / length
  }
  const distances = line.map(away)
  const farthest = Math.max(...distances)
  if (line.length < 3 || farthest < TOLERANCE) return [line[0], line[line.length - 1]]
  const at = distances.indexOf(farthest)
  return [...simplified(line.slice(0, at + 1)).slice(0, -1), ...simplified(line.slice(at))]
}

/**
 * The charting package draws two large islands with few points and leaves the small ones of the
 * South China Sea out; its maps of single provinces have them all.
 */
function withIslands(areas: Area[], maps: string): Area[] {
  const shore = (province: string) => {
    return outlineOf(shareBorders(readAreas(join(maps, `province/${province}.json`))))
  }
  const hainan = shore('hainan').map((ring) => (ring.length > 20 ? simplified(ring) : ring))
  const taiwan = simplified(shore('taiwan')[0])
  const isSmall = (ring: Point[]) => Math.abs(areaOf(ring)) < 1
  return areas.map((area) => {
    if (area.name === '海南') return { ...area, rings: hainan }
    if (area.name === '台湾') return { ...area, rings: [taiwan, ...area.rings.filter(isSmall)] }
    return area
  })
}

/** The ten dashes in the South China Sea: the only long rings of the world map that are mere lines. */
export function dashes(world: string): Point[][] {
  const { features } = JSON.parse(readFileSync(world, 'utf8'))
  const china = features.find(
    (feature: (typeof features)[0]) => feature.properties.iso_a3 === 'CHN',
  )
  const rings: Point[][] = china.geometry.coordinates.flat()
  const lines = rings.filter((ring) => {
    const length = ring.slice(1).reduce((sum, [x, y], n) => {
      return sum + Math.hypot(x - ring[n][0], y - ring[n][1])
    }, 0)
    return length > 2 && Math.abs(areaOf(ring)) < 0.012 * length
  })
  if (lines.length !== 10) throw new Error(`${lines.length} dashes were found, not 10`)
  return lines
}

/** The provinces with all their islands, in degrees. Neighbours share their borders. */
export function readProvinces(maps: string): Area[] {
  return shareBorders(withIslands(readAreas(join(maps, 'china.json')), maps))
}
