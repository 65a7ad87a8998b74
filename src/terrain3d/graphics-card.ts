import { type HeightColours, hasShore } from '../terrain/ground/height-colours'
import { rampColor } from '../terrain/ground/schemes'
import type { View3d } from './camera'
import { type Block, buildMesh, FIELDS } from './mesh'
import { FRAGMENT_SHADER, VERTEX_SHADER } from './shaders'
import type { TerrainWork } from './terrain-grid'

export type GL = WebGLRenderingContext

/** A block of the relief in the memory of the graphics card. */
export interface Piece {
  corners: WebGLBuffer
  triangles: WebGLBuffer
  count: number
}

/** What the graphics card holds. All of it is gone when the context is lost. */
export interface Store {
  program: WebGLProgram
  place: (uniform: string) => WebGLUniformLocation | null
  /** The grid that the relief was made of, by its revision. */
  revision?: number
  ground: Piece[]
  walls: Piece[]
  palette: WebGLTexture
  ramps?: string
  /** Where sea is, and the terrain that says it, by its revision. */
  sea: WebGLTexture
  seaOf?: number
  satellite: WebGLTexture
  picture?: HTMLCanvasElement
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

export function makeStore(gl: GL): Store | undefined {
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
    sea: makeTexture(gl),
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

/** Brings the relief in step with the grid: the costly part, done once for each. */
export function updateModel(gl: GL, store: Store, { grid }: View3d) {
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

/** The colours of the sea are the first row of the palette, those of the land the second one. */
export function updatePalette(gl: GL, store: Store, { sea, land }: HeightColours) {
  gl.activeTexture(gl.TEXTURE0)
  gl.bindTexture(gl.TEXTURE_2D, store.palette)
  const ramps = [sea.ramp, land.ramp]
  const key = JSON.stringify(ramps)
  if (store.ramps === key) return
  const colors = new Uint8Array(2 * 256 * 4).fill(255)
  for (const [row, ramp] of ramps.entries()) {
    for (let n = 0; n < 256; n++) colors.set(rampColor(ramp, n / 255), 4 * (256 * row + n))
  }
  gl.texImage2D(gl.TEXTURE_2D, 0, gl.RGBA, 256, 2, 0, gl.RGBA, gl.UNSIGNED_BYTE, colors)
  store.ramps = key
}

/** Says where sea is as exactly as on the map: the relief is coarser. */
export function updateSea(gl: GL, store: Store, work: TerrainWork, colours: HeightColours) {
  gl.activeTexture(gl.TEXTURE2)
  gl.bindTexture(gl.TEXTURE_2D, store.sea)
  if (!hasShore(colours) || store.seaOf === work.revision) return
  const { cols, rows } = work
  const cells = Uint8Array.from(work.data, (height) => (height <= 0 ? 255 : 0))
  gl.pixelStorei(gl.UNPACK_ALIGNMENT, 1)
  gl.texImage2D(
    gl.TEXTURE_2D,
    0,
    gl.LUMINANCE,
    cols,
    rows,
    0,
    gl.LUMINANCE,
    gl.UNSIGNED_BYTE,
    cells,
  )
  store.seaOf = work.revision
}

export function updateSatellite(gl: GL, store: Store, picture: HTMLCanvasElement | undefined) {
  gl.activeTexture(gl.TEXTURE1)
  gl.bindTexture(gl.TEXTURE_2D, store.satellite)
  if (!picture || store.picture === picture) return
  gl.texImage2D(gl.TEXTURE_2D, 0, gl.RGBA, gl.RGBA, gl.UNSIGNED_BYTE, picture)
  store.picture = picture
}
