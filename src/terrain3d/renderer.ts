import { lerp } from '../core/numbers'
import { hexRGB, type Ramp, rampColor } from '../core/schemes'
import type { View3d } from './camera'
import type { Level } from './levels'
import { type Block, buildMesh, FIELDS, wallBase } from './mesh'
import type { Mosaic } from './satellite'
import type { Look } from './settings'
import { FRAGMENT_SHADER, MOST_LEVELS, VERTEX_SHADER } from './shaders'

/** All that a picture of the terrain is made from. */
export interface Scene {
  view: View3d
  look: Look
  levels: Level[]
  /** Lies on the ground in place of the colours by height. */
  satellite?: Mosaic
}

type GL = WebGLRenderingContext

/** A block of the model in the memory of the graphics card. */
interface Piece {
  corners: WebGLBuffer
  triangles: WebGLBuffer
  count: number
}

/** What the graphics card holds. All of it is gone when the context is lost. */
interface Store {
  program: WebGLProgram
  place: (uniform: string) => WebGLUniformLocation | null
  /** The grid that the model was made of, by its revision. */
  revision?: number
  ground: Piece[]
  walls: Piece[]
  palette: WebGLTexture
  ramp?: string
  satellite: WebGLTexture
  mosaic?: Mosaic
}

function compile(gl: GL, type: number, source: string): WebGLShader {
  const shader = gl.createShader(type)!
  gl.shaderSource(shader, source)
  gl.compileShader(shader)
  return shader
}

/** The program that draws the terrain; nothing when the graphics card refuses it. */
function makeProgram(gl: GL): WebGLProgram | undefined {
  const program = gl.createProgram()
  gl.attachShader(program, compile(gl, gl.VERTEX_SHADER, VERTEX_SHADER))
  gl.attachShader(program, compile(gl, gl.FRAGMENT_SHADER, FRAGMENT_SHADER))
  for (const [at, name] of Object.keys(FIELDS).entries()) gl.bindAttribLocation(program, at, name)
  gl.linkProgram(program)
  if (gl.getProgramParameter(program, gl.LINK_STATUS)) return program
  const logs = gl.getAttachedShaders(program)?.map((shader) => gl.getShaderInfoLog(shader)) ?? []
  console.error('[3D] shader', gl.getProgramInfoLog(program), ...logs)
  return undefined
}

/** A texture that blends its pixels and ends at its edges, of one grey pixel until it is filled. */
function makeTexture(gl: GL): WebGLTexture {
  const texture = gl.createTexture()
  gl.bindTexture(gl.TEXTURE_2D, texture)
  const grey = new Uint8Array([120, 130, 110, 255])
  gl.texImage2D(gl.TEXTURE_2D, 0, gl.RGBA, 1, 1, 0, gl.RGBA, gl.UNSIGNED_BYTE, grey)
  for (const filter of [gl.TEXTURE_MIN_FILTER, gl.TEXTURE_MAG_FILTER]) {
    gl.texParameteri(gl.TEXTURE_2D, filter, gl.LINEAR)
  }
  for (const axis of [gl.TEXTURE_WRAP_S, gl.TEXTURE_WRAP_T]) {
    gl.texParameteri(gl.TEXTURE_2D, axis, gl.CLAMP_TO_EDGE)
  }
  return texture
}

function makeStore(gl: GL): Store | undefined {
  const program = makeProgram(gl)
  if (!program) return undefined
  const places = new Map<string, WebGLUniformLocation | null>()
  return {
    program,
    place(uniform) {
      if (!places.has(uniform)) places.set(uniform, gl.getUniformLocation(program, uniform))
      return places.get(uniform)!
    },
    ground: [],
    walls: [],
    palette: makeTexture(gl),
    satellite: makeTexture(gl),
  }
}

function upload(gl: GL, { corners, triangles }: Block): Piece {
  const fill = (target: number, data: Float32Array | Uint16Array) => {
    const buffer = gl.createBuffer()
    gl.bindBuffer(target, buffer)
    gl.bufferData(target, data, gl.STATIC_DRAW)
    return buffer
  }
  return {
    corners: fill(gl.ARRAY_BUFFER, corners),
    triangles: fill(gl.ELEMENT_ARRAY_BUFFER, triangles),
    count: triangles.length,
  }
}

/** Brings the model in step with the grid: the costly part, done once for each. */
function updateModel(gl: GL, store: Store, { grid }: View3d) {
  if (store.revision === grid.revision) return
  for (const { corners, triangles } of [...store.ground, ...store.walls]) {
    gl.deleteBuffer(corners)
    gl.deleteBuffer(triangles)
  }
  const mesh = buildMesh(grid)
  store.ground = mesh.ground.map((block) => upload(gl, block))
  store.walls = mesh.walls.map((block) => upload(gl, block))
  store.revision = grid.revision
}

function updatePalette(gl: GL, store: Store, ramp: Ramp) {
  gl.activeTexture(gl.TEXTURE0)
  gl.bindTexture(gl.TEXTURE_2D, store.palette)
  const key = JSON.stringify(ramp)
  if (store.ramp === key) return
  const colors = new Uint8Array(256 * 4).fill(255)
  for (let n = 0; n < 256; n++) colors.set(rampColor(ramp, n / 255), 4 * n)
  gl.texImage2D(gl.TEXTURE_2D, 0, gl.RGBA, 256, 1, 0, gl.RGBA, gl.UNSIGNED_BYTE, colors)
  store.ramp = key
}

function updateSatellite(gl: GL, store: Store, mosaic: Mosaic | undefined) {
  gl.activeTexture(gl.TEXTURE1)
  gl.bindTexture(gl.TEXTURE_2D, store.satellite)
  if (!mosaic || store.mosaic === mosaic) return
  gl.texImage2D(gl.TEXTURE_2D, 0, gl.RGBA, gl.RGBA, gl.UNSIGNED_BYTE, mosaic.canvas)
  store.mosaic = mosaic
}

/** Where the light comes from: east, up, south. */
function lightOf({ azimuth, elevation }: Look): [number, number, number] {
  const [az, el] = [azimuth, elevation].map((degrees) => (degrees * Math.PI) / 180)
  return [Math.sin(az) * Math.cos(el), Math.sin(el), Math.cos(az) * Math.cos(el)]
}

/** Half the width of a contour line in CSS pixels. */
const LINE_WIDTH = 0.75

/** Below this brightness ground is dark. Satellite pictures count as dark. */
const DARK = 0.52 * 255

/** The colour of a line: lighter than its own on dark ground, darker on light ground. */
function inkOf({ v, color }: Level, { view, look, satellite }: Scene): number[] {
  const { lo, hi } = view.band
  const [red, green, blue] = rampColor(look.palette, (v - lo) / (hi - lo))
  const isDark = satellite || 0.299 * red + 0.587 * green + 0.114 * blue < DARK
  const [ink, share] = isDark ? [[0.99, 0.95, 0.85], 0.52] : [[0.22, 0.15, 0.08], 0.36]
  return hexRGB(color).map((channel, n) => lerp(channel / 255, ink[n], share))
}

/** The share of all heights that a line lies above its own: so a sea at that height isn't all line. */
const HAIR = 0.001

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
  const { view, look, satellite } = scene
  const { place } = store
  const { grid, band, wpp } = view
  const perPixel = (axis: number[]) => axis.map((part) => part / wpp)
  gl.uniformMatrix4fv(place('uMVP'), false, view.mvp)
  gl.uniform1f(place('uYS'), view.ys)
  gl.uniform3fv(place('uLight'), lightOf(look))
  gl.uniform1f(place('uLo'), band.lo)
  gl.uniform1f(place('uHi'), band.hi)
  gl.uniform2f(place('uGridInv'), 1 / grid.cols, 1 / grid.rows)
  gl.uniform1i(place('uPal'), 0)
  gl.uniform1i(place('uSat'), 1)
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
  updatePalette(gl, store, scene.look.palette)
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
