import { centroidOf, labelPoint, type Point } from '../../src/cartography/atlas/rings'
import { inRing } from '../../src/core/basics/corners'
import type { Area } from './areas'

/** Edges without direction, by their two ends. */
type Edges = Map<string, [Point, Point]>

const nameOf = (point: Point) => `${point[0]},${point[1]}`

function edgeName(a: Point, b: Point): string {
  const [p, q] = [nameOf(a), nameOf(b)]
  return p < q ? `${p} ${q}` : `${q} ${p}`
}

/** Adds the ring's area to what the edges enclose, or takes it away where they enclose it already. */
function toggleRing(edges: Edges, ring: Point[]) {
  for (let n = 1; n < ring.length; n++) {
    const name = edgeName(ring[n - 1], ring[n])
    if (nameOf(ring[n - 1]) === nameOf(ring[n])) continue
    if (!edges.delete(name)) edges.set(name, [ring[n - 1], ring[n]])
  }
}

function edgesOf(rings: Point[][]): Edges {
  const edges: Edges = new Map()
  for (const ring of rings) toggleRing(edges, ring)
  return edges
}

/** For each point the ends of its edges. */
function neighboursOf(edges: Edges): Map<string, Point[]> {
  const neighbours = new Map<string, Point[]>()
  const add = (from: Point, to: Point) => {
    const name = nameOf(from)
    if (!neighbours.get(name)?.push(to)) neighbours.set(name, [to])
  }
  for (const [a, b] of edges.values()) {
    add(a, b)
    add(b, a)
  }
  return neighbours
}

/** Takes the edges apart into closed rings that touch no point twice. */
function ringsOf(edges: Edges): Point[][] {
  const neighbours = neighboursOf(edges)
  const rings: Point[][] = []
  for (const [start] of edges.values()) {
    const path = [start]
    const places = new Map([[nameOf(start), 0]])
    for (;;) {
      const from = path[path.length - 1]
      const to = neighbours.get(nameOf(from))?.pop()
      if (!to) break
      const back = neighbours.get(nameOf(to))!
      back.splice(
        back.findIndex((end) => nameOf(end) === nameOf(from)),
        1,
      )
      const seen = places.get(nameOf(to))
      path.push(to)
      if (seen === undefined) places.set(nameOf(to), path.length - 1)
      else {
        const ring = path.splice(seen, path.length, to)
        for (const point of ring.slice(1, -1)) places.delete(nameOf(point))
        rings.push(ring)
      }
    }
  }
  return rings
}

/** The area in square units; its sign tells the direction that the ring runs in. */
export const areaOf = (ring: Point[]) => centroidOf(ring).area2 / 2

/** Largest first; holes run against the direction of what they lie in, so that fills leave them out. */
function ordered(rings: Point[][]): Point[][] {
  const bySize = rings.toSorted((a, b) => Math.abs(areaOf(b)) - Math.abs(areaOf(a)))
  return bySize.map((ring, n) => {
    const [x, y] = labelPoint([ring])!
    const around = bySize.slice(0, n).filter((other) => inRing(x, y, other)).length
    return areaOf(ring) > 0 === (around % 2 === 0) ? ring : ring.toReversed()
  })
}

/** The edges that only one of the areas has: coasts, outer borders, and gaps and overlaps. */
function singleEdges(areas: Edges[]): Edges {
  const single: Edges = new Map()
  for (const edges of areas) {
    for (const [name, edge] of edges) if (!single.delete(name)) single.set(name, edge)
  }
  return single
}

/** Gaps and overlaps are far smaller than this, in square degrees; whole countries are larger. */
const LARGEST_GAP = 0.1

function ownersOf(ring: Point[], areas: Edges[]): number[] {
  const owned = areas.map((edges) => {
    return ring.filter((point, n) => n && edges.has(edgeName(ring[n - 1], point))).length
  })
  const owners = [...owned.keys()].filter((n) => owned[n])
  return owners.sort((a, b) => owned[b] - owned[a])
}

/** Gives each sliver between areas to one of them, and each hole to what lies around it. */
function closeSlivers(areas: Area[]): Area[] {
  const edges = areas.map((area) => edgesOf(area.rings))
  for (const ring of ringsOf(singleEdges(edges))) {
    const owners = ownersOf(ring, edges)
    if (owners.length > 1) {
      if (Math.abs(areaOf(ring)) < LARGEST_GAP) toggleRing(edges[owners[0]], ring)
      continue
    }
    const [x, y] = labelPoint([ring])!
    const size = Math.abs(areaOf(ring))
    const isAround = (other: Point[]) => Math.abs(areaOf(other)) > 2 * size && inRing(x, y, other)
    const host = areas.findIndex((area) => area.rings.some(isAround))
    if (host >= 0) toggleRing(edges[host], ring)
  }
  return areas.map((area, n) => ({ ...area, rings: ordered(ringsOf(edges[n])) }))
}

/**
 * Makes neighbours share their borders exactly. Each was drawn by itself, which leaves slivers
 * between them; each sliver goes to the neighbour that has most of its edge. An area that lies
 * inside another is cut out of it; a hole that nobody fills is closed.
 */
export function shareBorders(areas: Area[]): Area[] {
  // Closing a sliver can leave a small area of the same owner as a hole, which is closed next.
  return closeSlivers(closeSlivers(areas))
}

/** The outline of all areas together. */
export function outlineOf(areas: Area[]): Point[][] {
  return ordered(ringsOf(singleEdges(areas.map((area) => edgesOf(area.rings)))))
}
