import { readFileSync } from 'node:fs'
import type { LonLat } from '../../src/core/basics/geodesy'

/** An area of an outside map. Its rings are closed: the last point repeats the first. */
export interface Area {
  code: string
  name: string
  rings: LonLat[][]
}

/** Rings are packed as differences of 1/1024 degree, a character each, its lowest bit the sign. */
function unpackRing(packed: string, [startX, startY]: [number, number]): LonLat[] {
  const step = (at: number) => {
    const value = packed.charCodeAt(at) - 64
    return (value >> 1) ^ -(value & 1)
  }
  const ring: LonLat[] = []
  let x = startX
  let y = startY
  for (let at = 0; at < packed.length; at += 2) {
    x += step(at)
    y += step(at + 1)
    ring.push([x / 1024, y / 1024])
  }
  return ring
}

/** Reads a map of the charting package. */
export function readAreas(file: string): Area[] {
  const { features } = JSON.parse(readFileSync(file, 'utf8'))
  return features.map(({ id, properties, geometry }: (typeof features)[0]) => {
    const packed: string[] = geometry.coordinates.flat()
    const offsets = geometry.encodeOffsets.flat(geometry.type === 'Polygon' ? 0 : 1)
    const rings = packed.map((ring, n) => unpackRing(ring, offsets[n]))
    for (const ring of rings) {
      const [first, last] = [ring[0], ring[ring.length - 1]]
      if (first[0] !== last[0] || first[1] !== last[1]) ring.push(first)
    }
    return { code: String(id), name: properties.name, rings }
  })
}
