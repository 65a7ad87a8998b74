type Place = [x: number, y: number]

/** Whether a place lies inside a ring, by the even-odd rule. */
export function inRing(x: number, y: number, ring: Place[]): boolean {
  let isInside = false
  let [x1, y1] = ring.at(-1) ?? [0, 0]
  for (const [x2, y2] of ring) {
    if (y1 > y !== y2 > y && x < x1 + ((y - y1) / (y2 - y1)) * (x2 - x1)) isInside = !isInside
    x1 = x2
    y1 = y2
  }
  return isInside
}

/** The mean of some places. */
export function meanOf(places: Place[]): Place {
  const mean = (axis: 0 | 1) => places.reduce((sum, place) => sum + place[axis], 0) / places.length
  return [mean(0), mean(1)]
}

/** The place on the line from a to b that is nearest to x and y. */
export function nearestOn(
  x: number,
  y: number,
  ax: number,
  ay: number,
  bx: number,
  by: number,
): Place {
  const [dx, dy] = [bx - ax, by - ay]
  const along = ((x - ax) * dx + (y - ay) * dy) / (dx * dx + dy * dy || 1)
  const share = Math.min(1, Math.max(0, along))
  return [ax + share * dx, ay + share * dy]
}
