import { yieldFrame } from '../../core/basics/timing'
import type { DEM } from '../../core/state/dem'

const SHORT = 3
const LONG = 4
const ASCII = 2
const DOUBLE = 12

const DEFLATE = 8
const STORED = 1
const FLOAT = 3

/** Where the values begin that don't fit into their directory entry, and the image. */
const SCALE_AT = 194
const TIE_AT = 218
const KEYS_AT = 266
const IMAGE_AT = 306

/** Sizes of a cell, west to east and north to south: degrees, or metres without an extent. */
function demPixelScale(dem: DEM): [x: number, y: number] {
  const extent = dem.geoInfo()
  if (!extent) return [dem.cellSize, dem.cellSize]
  return [(extent.xur - extent.xll) / dem.cols, (extent.yur - extent.yll) / dem.rows]
}

/** Packs bytes as a zlib stream; none when the platform can't. */
async function deflateBytes(bytes: Blob): Promise<Blob | null> {
  try {
    return await new Response(bytes.stream().pipeThrough(new CompressionStream('deflate'))).blob()
  } catch {
    return null
  }
}

/** Geographic in WGS-84 degrees, or of unknown place in metres. */
function geoKeys(dem: DEM): number[] {
  const isPlaced = dem.geoInfo() !== null
  const keys = isPlaced
    ? [1024, 0, 1, 2, 1025, 0, 1, 1, 2048, 0, 1, 4326, 2054, 0, 1, 9102]
    : [1024, 0, 1, 1, 1025, 0, 1, 1, 3072, 0, 1, 32767, 3076, 0, 1, 9001]
  return [1, 1, 0, 4, ...keys]
}

/** Tags of the size of a cell and the place of the image. */
const ABOUT_PLACE = [33550, 33922, 34735]

function geoTiffHead(dem: DEM, compression: number, imageSize: number): ArrayBuffer {
  const view = new DataView(new ArrayBuffer(IMAGE_AT))
  const entries: [tag: number, type: number, count: number, value: number][] = [
    [256, LONG, 1, dem.cols],
    [257, LONG, 1, dem.rows],
    [258, SHORT, 1, 32],
    [259, SHORT, 1, compression],
    [262, SHORT, 1, 1],
    [273, LONG, 1, IMAGE_AT],
    [277, SHORT, 1, 1],
    [278, LONG, 1, dem.rows],
    [279, LONG, 1, imageSize],
    [284, SHORT, 1, 1],
    [339, SHORT, 1, FLOAT],
    [33550, DOUBLE, 3, SCALE_AT],
    [33922, DOUBLE, 6, TIE_AT],
    [34735, SHORT, 20, KEYS_AT],
    [42113, ASCII, 4, 0x006e616e], // "nan"
  ]
  // Whoever reads the file again shall not take a guess for a fact.
  const told = entries.filter(([tag]) => !dem.isUnscaled || !ABOUT_PLACE.includes(tag))
  view.setUint32(0, 0x49492a00)
  view.setUint32(4, 8, true)
  view.setUint16(8, told.length, true)
  // A short value stands in the first bytes of its field, as a long one of the same size does.
  told.forEach(([tag, type, count, value], n) => {
    const at = 10 + 12 * n
    view.setUint16(at, tag, true)
    view.setUint16(at + 2, type, true)
    view.setUint32(at + 4, count, true)
    view.setUint32(at + 8, value, true)
  })
  const doubles = [...demPixelScale(dem), 0, 0, 0, 0, dem.xll ?? 0, dem.yur ?? 0, 0]
  for (const [n, value] of doubles.entries()) view.setFloat64(SCALE_AT + 8 * n, value, true)
  for (const [n, value] of geoKeys(dem).entries()) view.setUint16(KEYS_AT + 2 * n, value, true)
  return view.buffer
}

/** The samples, NaN wherever one is missing. */
function plainSamples({ data }: DEM): Float32Array<ArrayBuffer> {
  const samples = new Float32Array(data)
  for (let n = 0; n < samples.length; n++) {
    if (!Number.isFinite(samples[n])) samples[n] = Number.NaN
  }
  return samples
}

/** Writes a grid as a GeoTIFF of 32-bit floats in one strip, packed when the platform can. */
export async function demToGeoTIFF(dem: DEM): Promise<Blob> {
  const stored = new Blob([plainSamples(dem)])
  const packed = await deflateBytes(stored)
  const image = packed ?? stored
  const head = geoTiffHead(dem, packed ? DEFLATE : STORED, image.size)
  return new Blob([head, image], { type: 'image/tiff' })
}

const MISSING = -9999
/** Rows between two reports. */
const ROWS = 256
/** Cells that are written before the page may answer. */
const TURN = 300_000

function ascHead(dem: DEM): string {
  const [stepX, stepY] = demPixelScale(dem).map((step) => step.toFixed(10))
  return [
    `ncols ${dem.cols}`,
    `nrows ${dem.rows}`,
    `xllcorner ${dem.xll?.toFixed(10) ?? 0}`,
    `yllcorner ${dem.yll?.toFixed(10) ?? 0}`,
    // Cells that aren't square in degrees have a size for each direction.
    ...(stepX === stepY ? [`cellsize ${stepX}`] : [`dx ${stepX}`, `dy ${stepY}`]),
    `NODATA_value ${MISSING}`,
    '',
  ].join('\n')
}

/** Writes a grid as ESRI ASCII grid. `tell` hears the share done. */
export async function demToASCBlob(dem: DEM, tell?: (share: number) => void): Promise<Blob> {
  const parts: BlobPart[] = [ascHead(dem)]
  const turn = Math.ceil(TURN / dem.cols)
  for (let j = 0; j < dem.rows; j++) {
    const row = Array.from(dem.data.subarray(j * dem.cols, (j + 1) * dem.cols), (value) =>
      Number.isFinite(value) ? value.toFixed(2) : MISSING,
    )
    parts.push(`${row.join(' ')}\n`)
    if (j % ROWS === ROWS - 1) tell?.(j / dem.rows)
    if (j % turn === turn - 1) await yieldFrame()
  }
  return new Blob(parts, { type: 'text/plain' })
}
