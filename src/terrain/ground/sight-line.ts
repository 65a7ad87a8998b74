import type { Grid, LineOfSight, SightSample } from '../../core/state/records'
import { alongGround } from '../grid/ground-size'
import { heightAt } from '../grid/sample-grid'
import { globeOf, sagOf } from './round-earth'

/** Ground that rises above a look by less, in metres, doesn't block it: that is told as 0.0 m. */
const LEAST_OVER = 0.05

/**
 * Whether two points see each other, `hA` and `hB` metres above the ground, with the ground between
 * them and the worst obstruction. Fails with a message for the user where an end has no height.
 */
export function computeLOS(
  grid: Grid,
  ax: number,
  ay: number,
  bx: number,
  by: number,
  hA: number,
  hB: number,
): LineOfSight {
  const globe = globeOf(grid)
  const surfaceAt = (x: number, y: number) => Math.max(heightAt(grid, x, y), globe.water)
  const eA = surfaceAt(ax, ay)
  const eB = surfaceAt(bx, by)
  if (!Number.isFinite(eA) || !Number.isFinite(eB)) {
    throw new Error('视线端点处没有高程数据，请把 A、B 两点都放在有地形的位置')
  }
  const zA = eA + hA
  const zB = eB + hB
  const cells = Math.hypot(bx - ax, by - ay)
  const steps = Math.max(8, Math.ceil(cells * 3))
  const { length: dist, places } = alongGround(grid, { ax, ay, bx, by }, steps)
  const pts: SightSample[] = []
  let worst: LineOfSight['worst']
  for (const [i, { x, y }] of places.entries()) {
    const t = i / steps
    const sample = {
      d: t * dist,
      e: surfaceAt(x, y),
      line: zA + (zB - zA) * t - sagOf(globe, dist, t),
    }
    pts.push(sample)
    const e = Number.isNaN(sample.e) ? globe.water : sample.e
    const over = e - sample.line
    if (i > 0 && i < steps && over > (worst?.over ?? LEAST_OVER))
      worst = { ...sample, e, over, x, y }
  }
  return { blocked: !!worst, worst, pts, eA, eB, dist, zA, zB, hA, hB, ax, ay, bx, by }
}
