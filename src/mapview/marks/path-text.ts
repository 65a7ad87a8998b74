/** A polyline through a flat list x0, y0, x1, y1 … as the text of a path. */
export function ptsToPath(points: ArrayLike<number>): string {
  let text = ''
  for (let n = 0; n + 1 < points.length; n += 2) {
    text += `${n ? 'L' : 'M'}${points[n].toFixed(2)} ${points[n + 1].toFixed(2)}`
  }
  return text
}

/** A smooth curve through every point of the same kind of list. */
export function splinePath(points: ArrayLike<number>): string {
  const last = points.length / 2 - 1
  if (last < 2) return ptsToPath(points)
  const at = (point: number, axis: number) => points[2 * Math.max(0, Math.min(last, point)) + axis]
  let text = ptsToPath([points[0], points[1]])
  for (let i = 0; i < last; i++) {
    const numbers = []
    for (const axis of [0, 1]) {
      numbers.push(at(i, axis) + (at(i + 1, axis) - at(i - 1, axis)) / 6)
    }
    for (const axis of [0, 1]) {
      numbers.push(at(i + 1, axis) - (at(i + 2, axis) - at(i, axis)) / 6)
    }
    numbers.push(at(i + 1, 0), at(i + 1, 1))
    text += `C${numbers.map((number) => number.toFixed(2)).join(' ')}`
  }
  return text
}

/** A line from corner to corner, to a tenth of a pixel. */
export function cornerPath(corners: [x: number, y: number][]): string {
  return `M${corners.map(([x, y]) => `${x.toFixed(1)} ${y.toFixed(1)}`).join('L')}`
}
