/*
 * Measures reading GeoTIFF files of 6000 × 6000 cells and compares it with the geotiff library.
 * One terrain is written in three packings, all in memory and before anything is measured. For
 * each file the memory, the longest block and the time of `readTIFF` are taken, and then its time
 * against that of the peer.
 */
import { fromArrayBuffer } from 'geotiff'
import { genTerrain } from '../src/terrain/files/sample-terrain'
import { readTIFF } from '../src/terrain/read/read-tiff'
import { compare, longestBlock, memory, time } from '../tools/bench-page'
import { makeTiff, type Packing } from './support/make-tiff'

const SIDE = 6000
const MB = 1e6

/** A terrain of 6000 x 6000 cells: a smaller one, mirrored at its edges. */
function largeTerrain(): Float32Array<ArrayBuffer> {
  const size = 1000
  const { data } = genTerrain('mountain', size)
  // Every second tile runs backwards. 999 and 1000 both give 999, and 1999 and 2000 both give 0,
  // so heights don't jump where tiles meet.
  const mirrored = (n: number) => (Math.floor(n / size) % 2 ? size - 1 - (n % size) : n % size)
  const heights = new Float32Array(SIDE * SIDE)
  for (let j = 0; j < SIDE; j++) {
    const row = mirrored(j) * size
    for (let i = 0; i < SIDE; i++) heights[j * SIDE + i] = data[row + mirrored(i)]
  }
  return heights
}

async function peer(file: Blob) {
  const image = await (await fromArrayBuffer(await file.arrayBuffer())).getImage()
  // Just the first band is read, the one with the heights.
  return image.readRasters({ samples: [0] })
}

/** One piece, as a file on the disk is. */
async function makeFile(terrain: Parameters<typeof makeTiff>[0], packing: Packing) {
  // `makeTiff` gives a blob put together from thousands of strips. Reading it into one buffer
  // first spares the readers that patchwork.
  return new Blob([await (await makeTiff(terrain, SIDE, packing)).arrayBuffer()])
}

const heights = largeTerrain()
const files = [
  { name: 'uncompressed', most: 0.6, ms: 280, file: await makeFile(heights, 'none') },
  { name: 'Deflate, predictor 3', most: 0.65, ms: 600, file: await makeFile(heights, 'deflate') },
  { name: 'LZW, predictor 2', most: 0.35, file: await makeFile(new Int16Array(heights), 'lzw') },
]
for (const { name, most, ms, file } of files) {
  const title = `GeoTIFF 6000², ${name}`
  const read = () => readTIFF(file, 'terrain.tif')
  // In megabytes: the file itself, 144 for the heights as floats, and 150 to spare. For the
  // uncompressed file this makes about 438.
  await memory(title, read, (file.size + SIDE * SIDE * 4) / MB + 150)
  await longestBlock(title, read)
  await time(title, read, ms)
  await compare(title, read, () => peer(file), most, 3)
}
