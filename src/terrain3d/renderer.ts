import { lerp } from '../core/basics/numbers'
import { colourAt, type HeightColours } from '../terrain/ground/height-colours'
import { hexRGB } from '../terrain/ground/schemes'
import type { View3d } from './camera'
import {
  type GL,
  makeStore,
  type Piece,
  type Store,
  updateModel,
  updatePalette,
  updateSatellite,
  updateSea,
} from './graphics-card'
import type { Level } from './levels'
import { FIELDS, wallBase } from './mesh'
import type { Look } from './settings'
import { MOST_LEVELS } from './shaders'
import { HAIR, type TerrainWork } from './terrain-grid'

/** All that a picture of the terrain is made from. */
export interface Scene {
  view: View3d
  look: Look
  /** The terrain that the relief was made of. */
  work: TerrainWork
  colours: HeightColours
  levels: Level[]
  /** Lies on the ground in place of the colours by height. */
  satellite?: HTMLCanvasElement
}

/** Where the light comes from: east, up, south. */
function lightOf({ azimuth, elevation }: Look): [number, number, number] {
  const [az, el] = [azimuth, elevation].map((degrees) => (degrees * Math.PI) / 180)
  return [Math.sin(az) * Math.cos(el), Math.sin(el), -Math.cos(az) * Math.cos(el)]
}

/** Half the width of a contour line in CSS pixels. */
const LINE_WIDTH = 0.75

/** Below this brightness ground is dark. Satellite pictures count as dark. */
const DARK = 0.52 * 255

/** The colour of a line, each channel up to 1: lighter than its own on dark ground, else darker. */
export function inkOf({ v, color }: Level, { colours, satellite }: Scene): number[] {
  const [red, green, blue] = colourAt(colours, v)
  const isDark = satellite || 0.299 * red + 0.587 * green + 0.114 * blue < DARK
  const [ink, share] = isDark ? [[0.99, 0.95, 0.85], 0.52] : [[0.22, 0.15, 0.08], 0.36]
  return hexRGB(color).map((channel, n) => lerp(channel / 255, ink[n], share))
}

function setLines(gl: GL, { place }: Store, scene: Scene) {
  const levels = scene.look.hasLines ? scene.levels : []
  gl.uniform1i(place('uLevN'), levels.length)
  const heights = new Float32Array(MOST_LEVELS)
  const colors = new Float32Array(3 * MOST_LEVELS)
  levels.forEach((level, n) => {
    heights[n] = level.v + HAIR * (scene.view.band.hi - scene.view.band.lo)
    colors.set(inkOf(level, scene), 3 * n)
  })
  gl.uniform1fv(place('uLev'), heights)
  gl.uniform3fv(place('uLevC'), colors)
}

function setScene(gl: GL, store: Store, scene: Scene, ratio: number) {
  const { view, look, colours, satellite } = scene
  const { place } = store
  const { grid, wpp } = view
  const perPixel = (axis: number[]) => axis.map((part) => part / wpp)
  gl.uniformMatrix4fv(place('uMVP'), false, view.mvp)
  gl.uniform1f(place('uYS'), view.ys)
  gl.uniform3fv(place('uLight'), lightOf(look))
  gl.uniform2f(place('uSeaEnds'), colours.sea.low, colours.sea.high)
  gl.uniform2f(place('uLandEnds'), colours.land.low, colours.land.high)
  gl.uniform2f(place('uGridInv'), 1 / grid.cols, 1 / grid.rows)
  gl.uniform1i(place('uPal'), 0)
  gl.uniform1i(place('uSat'), 1)
  gl.uniform1i(place('uSea'), 2)
  gl.uniform1f(place('uSatOn'), satellite ? 1 : 0)
  gl.uniform3fv(place('uRight'), perPixel(view.r))
  gl.uniform3fv(place('uUp'), perPixel(view.u))
  gl.uniform1f(place('uLineW'), LINE_WIDTH)
  gl.uniform1f(place('uSoft'), 0.5 / ratio)
  gl.uniform1f(place('uBase'), wallBase(grid))
  setLines(gl, store, scene)
}

const WALLS = { light: [0.42, 0.47, 0.52], dark: [0.16, 0.2, 0.24] }

function drawPieces(gl: GL, pieces: Piece[]) {
  const sizes = Object.values(FIELDS)
  const stride = 4 * sizes.reduce((sum, size) => sum + size)
  for (const { corners, triangles, count } of pieces) {
    gl.bindBuffer(gl.ARRAY_BUFFER, corners)
    gl.bindBuffer(gl.ELEMENT_ARRAY_BUFFER, triangles)
    let offset = 0
    sizes.forEach((size, at) => {
      gl.enableVertexAttribArray(at)
      gl.vertexAttribPointer(at, size, gl.FLOAT, false, stride, offset)
      offset += 4 * size
    })
    gl.drawElements(gl.TRIANGLES, count, gl.UNSIGNED_SHORT, 0)
  }
}

function clear(gl: GL) {
  gl.viewport(0, 0, gl.drawingBufferWidth, gl.drawingBufferHeight)
  gl.clearColor(0, 0, 0, 0)
  gl.clear(gl.COLOR_BUFFER_BIT | gl.DEPTH_BUFFER_BIT)
}

function drawScene(gl: GL, store: Store, scene: Scene) {
  gl.useProgram(store.program)
  gl.enable(gl.DEPTH_TEST)
  gl.depthFunc(gl.LEQUAL)
  updateModel(gl, store, scene.view)
  updatePalette(gl, store, scene.colours)
  updateSea(gl, store, scene.work, scene.colours)
  updateSatellite(gl, store, scene.satellite)
  setScene(gl, store, scene, gl.drawingBufferWidth / scene.view.W)
  gl.uniform4f(store.place('uWall'), 0, 0, 0, 0)
  drawPieces(gl, store.ground)
  const [red, green, blue] = scene.look.isLight ? WALLS.light : WALLS.dark
  const { grid } = scene.view
  gl.uniform4f(store.place('uWall'), red, green, blue, grid.min - wallBase(grid))
  drawPieces(gl, store.walls)
}

/**
 * Draws the terrain into a surface, or empties it without a scene. Answers false while WebGL can't
 * be had.
 */
export type Renderer = (scene: Scene | undefined) => boolean

/**
 * Draws terrain into a surface of its own. The graphics card can be taken away at any time, by sleep
 * or another projector: `changed` is called then, and when it is back.
 */
export function makeRenderer(surface: HTMLCanvasElement, changed?: () => void): Renderer {
  const gl = surface.getContext('webgl', { antialias: true })
  if (!gl) {
    console.warn('[3D] WebGL 不可用')
    return () => false
  }
  let store = makeStore(gl)
  surface.addEventListener('webglcontextlost', (event) => {
    // Otherwise it never comes back.
    event.preventDefault()
    store = undefined
    changed?.()
  })
  surface.addEventListener('webglcontextrestored', () => {
    store = makeStore(gl)
    changed?.()
  })
  return (scene) => {
    if (!store) return false
    clear(gl)
    if (scene) drawScene(gl, store, scene)
    return true
  }
}
