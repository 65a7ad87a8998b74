import { clamp } from '../core/basics/numbers'
import { type Camera, S } from '../core/state/state'
import type { Band } from './levels'
import { type Matrix, m4Mul, m4Ortho } from './matrix'
import { wallBase } from './mesh'
import { type Grid3d, RINGS } from './terrain-grid'

/** East, up, south: the axes of the 3D view, in cells of its grid. */
export type Vector = [x: number, y: number, z: number]

/** The terrain as the camera sees it, without perspective. */
export interface View3d {
  grid: Grid3d
  band: Band
  exaggeration: number
  /** Size of the picture in CSS pixels. */
  W: number
  H: number
  /** Half the width and height of what is in view, in cells. */
  hW: number
  hH: number
  /** Cells that one metre of height takes. */
  ys: number
  /** The point in the middle of the picture. */
  target: Vector
  /** Unit vectors to the right and up on screen, and towards the eye. */
  r: Vector
  u: Vector
  f: Vector
  mvp: Matrix
  /** Cells that a pixel takes. */
  wpp: number
  /** Where a height in metres at a place of the grid lies on screen. */
  proj(gx: number, gy: number, height: number): [sx: number, sy: number]
}

export const ZOOM = { nearest: 0.35, farthest: 4 }

/** Puts the camera where it frames the whole terrain; `full` also turns it back. */
export function reset3dCam(full: boolean) {
  Object.assign(S.cam3d, { dist: 1, tx: 0, ty: 0, th: 0, v: 2 })
  if (full) Object.assign(S.cam3d, { yaw: 0.42, pitch: 0.72 })
}

const dot = (a: Vector, b: Vector) => a[0] * b[0] + a[1] * b[1] + a[2] * b[2]

/** Unit vectors of a camera that looks down at `pitch` from the side that `yaw` names. */
function axesOf(yaw: number, pitch: number): Pick<View3d, 'r' | 'u' | 'f'> {
  const [sin, cos] = [Math.sin(yaw), Math.cos(yaw)]
  const [rise, level] = [Math.sin(pitch), Math.cos(pitch)]
  return {
    r: [cos, 0, -sin],
    u: [-rise * sin, level, -rise * cos],
    f: [level * sin, rise, level * cos],
  }
}

/** World to camera: its rows are the unit vectors. */
function viewMatrix(target: Vector, { r, u, f }: Pick<View3d, 'r' | 'u' | 'f'>): number[] {
  const columns = [0, 1, 2].flatMap((axis) => [r[axis], u[axis], f[axis], 0])
  return [...columns, -dot(r, target), -dot(u, target), -dot(f, target), 1]
}

/**
 * How far the block with its walls reaches above and below its middle on screen, in cells, from
 * whatever side it is seen.
 */
function reachOf(grid: Grid3d, ys: number, middle: number, { u, f }: Pick<View3d, 'u' | 'f'>) {
  const ring = Math.hypot(grid.cols, grid.rows) / 2 / RINGS
  const depth = (middle - wallBase(grid) * ys) * u[1]
  let up = 0
  let down = 0
  grid.crest.forEach((height, n) => {
    if (height === Number.NEGATIVE_INFINITY) return
    const away = (n + 1) * ring * f[1]
    up = Math.max(up, away + (height * ys - middle) * u[1])
    down = Math.max(down, away + depth)
  })
  return { up, down }
}

/** Room around the block, as a share of it. */
const ROOM = 0.04

/** What a camera sees of a terrain in a picture of W x H CSS pixels. */
export function d3View(
  grid: Grid3d,
  band: Band,
  exaggeration: number,
  camera: Camera,
  W: number,
  H: number,
): View3d {
  const { cols, rows } = grid
  const ys = exaggeration / Math.max(1e-6, grid.cellSize)
  const pitch = clamp(camera.pitch, 0.06, 1.5)
  const axes = axesOf(camera.yaw, pitch)
  const { r, u } = axes
  const middle = ((band.lo + band.hi) / 2) * ys
  const radius = Math.hypot(cols, rows) / 2
  const relief = (band.hi - band.lo) * ys
  const aspect = Math.max(0.4, W / Math.max(1, H))
  const { up, down } = reachOf(grid, ys, middle, axes)
  const high = (0.5 + ROOM) * (up + down) + 1
  const zoom = clamp(camera.dist || 1, ZOOM.nearest, ZOOM.farthest)
  const hH = Math.max(high, (1.12 * radius + 1) / aspect) * zoom
  const hW = hH * aspect
  // The block stands in the middle of the picture, not the middle of its ground.
  const lift = ((up - down) / 2) * zoom
  const target: Vector = [
    cols / 2 + (camera.tx || 0) + u[0] * lift,
    middle + (camera.th || 0) + u[1] * lift,
    rows / 2 + (camera.ty || 0) + u[2] * lift,
  ]
  const span = Math.max(cols, rows) * 1.6 + 2 * relief
  return {
    grid,
    band,
    exaggeration,
    W,
    H,
    hW,
    hH,
    ys,
    target,
    ...axes,
    mvp: m4Mul(m4Ortho(-hW, hW, -hH, hH, -2 * span, 2 * span), viewMatrix(target, axes)),
    wpp: (2 * hH) / Math.max(1, H),
    proj(gx, gy, height) {
      const x = gx - target[0]
      const y = height * ys - target[1]
      const z = gy - target[2]
      return [
        (1 + (x * r[0] + z * r[2]) / hW) * (W / 2),
        (1 - (x * u[0] + y * u[1] + z * u[2]) / hH) * (H / 2),
      ]
    },
  }
}
