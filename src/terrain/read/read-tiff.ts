/*
 * Reads the first band of a TIFF image into a DEM. The tags are read and checked first, so that an
 * unsupported file fails before its pixels are read. Then blocks flow through generators: blocksOf
 * walks the table, partsOf reads neighbours from the file together, unpackParts gives their
 * samples, and fillGrid puts them into the one ReadGrid that the image carries. Pixels that a
 * damaged file lacks are counted on the way and end as a remark.
 */
import { fmtInt } from '../../core/basics/numbers'
import { DEM } from '../../core/state/dem'
import { ReadGrid, type Samples } from './read-grid'
import { Reading } from './read-progress'
import { type Block, BlockTable, groupBlocks, splitStored } from './tiff/blocks'
import { type Directory, readDirectory, Tag } from './tiff/directory'
import { FilePieces } from './tiff/file-pieces'
import { metresPerHeight } from './tiff/geo-keys'
import type { Part } from './tiff/part'
import { readPlacement } from './tiff/placement'
import { readSampleForm, type SampleForm } from './tiff/samples'
import { COMPRESSIONS, STORED } from './tiff/unpack'
import { unpackParts } from './tiff/unpack-parts'

/**
 * An image of 20000 × 20000 just passes. ReadGrid then makes one cell of 4 × 4 pixels, as √(400 /
 * 36) ≈ 3.3 is rounded up, which leaves 5000 × 5000.
 */
const MOST_PIXELS = 400_000_000

function readSize(tags: Directory): [width: number, height: number] {
  const width = tags.tiffOne(Tag.width, 0)
  const height = tags.tiffOne(Tag.height, 0)
  if (!width || !height) throw new Error('TIFF 缺少图像宽高标签')
  const pixels = width * height
  if (pixels > MOST_PIXELS) {
    const millions = Math.round(pixels / 1e6)
    throw new Error(`图像过大（${width}×${height} ≈ ${millions} 百万像素），已超出处理上限`)
  }
  return [width, height]
}

function readCompression(tags: Directory): number {
  const code = tags.tiffOne(Tag.compression, STORED)
  if (COMPRESSIONS[code]) return code
  throw new Error(
    `不支持的压缩方式 ${code}（支持：无压缩 / LZW / Deflate / PackBits），请另存为 .asc`,
  )
}

/** An image on its way into the grid. */
interface Image {
  file: FilePieces
  /**
   * Size in source pixels; the grid may have fewer cells.
   */
  width: number
  height: number
  compression: number
  form: SampleForm
  grid: ReadGrid
}

/** Puts a block into the grid: `pixels` pixels, the first of them in its place among the samples. Answers how many others it has. */
function fillGrid(
  { form, grid, width, height }: Image,
  block: Block,
  samples: Samples,
  start: number,
  pixels: number,
) {
  const { perPixel, missing } = form
  // Blocks at the right edge reach beyond the image: at a width of 1000, a block of 256 that
  // begins at 768 has 232 columns to keep. `first` still moves on by all 256, since the padding
  // stands among the samples.
  const cols = Math.min(block.width, width - block.x)
  const end = Math.min(block.y + block.height, height)
  let lacking = 0
  for (let y = block.y, first = 0; y < end; y++, first += block.width) {
    // A block that broke off ends within a row: with 600 pixels, 256 to a row and 232 kept, the
    // third row gets 600 - 512 = 88 values and lacks 144, and later rows get none.
    const count = Math.max(0, Math.min(cols, pixels - first))
    // Stepping by `perPixel` takes the first band alone.
    grid.put(samples, (start + first) * perPixel, perPixel, count, block.x, y, missing)
    // Without this the cells of an unshrunk grid would keep the 0 they were created with and pass
    // for heights.
    if (count < cols) grid.skip(cols - count, block.x + count, y)
    lacking += cols - count
  }
  return lacking
}

/** The blocks that hold something, as they can be read: some rows at a time of those that aren't packed. */
function* blocksOf(image: Image, table: BlockTable): Generator<Block> {
  const rowBytes = table.width * image.form.perPixel * image.form.size
  for (const n of table.inFileOrder()) {
    const block = table.at(n)
    // A block without offset or size was left out of the file. Its cells get no value, but the
    // answer is dropped, so they don't count as damage.
    if (!block.offset || !block.size) fillGrid(image, block, new Uint8Array(), 0, 0)
    else if (image.compression === STORED) yield* splitStored(block, rowBytes)
    else yield block
  }
}

/** All parts of an image that hold something. */
async function* partsOf(image: Image, table: BlockTable): AsyncGenerator<Part> {
  const { file, compression, form } = image
  for (const blocks of groupBlocks(blocksOf(image, table), form.perPixel * form.size)) {
    // Both ends are held within the file, so a cut file gives fewer bytes and never a negative
    // length: of 300 bytes from 900 on in a file of 1000, 100 are read.
    const start = Math.min(blocks[0].offset, file.size)
    const end = blocks.reduce((last, { offset, size }) => Math.max(last, offset + size), start)
    const bytes = await file.bytes(start, Math.min(end, file.size) - start)
    yield { bytes, blocks, compression, form }
  }
}

/** Reads all blocks. Answers how many pixels a damaged file lacks. */
async function readBlocks(image: Image, table: BlockTable, reading: Reading): Promise<number> {
  let lacking = 0
  for await (const { part, read } of unpackParts(partsOf(image, table), image, reading)) {
    let start = 0
    for (const [n, block] of part.blocks.entries()) {
      lacking += fillGrid(image, block, read.samples, start, read.pixels[n])
      // Moves on by the whole block, padding included, even when fewer pixels were unpacked: each
      // block has its full room among the samples.
      start += block.width * block.height
    }
    if (reading.due) await reading.pause(part.blocks[0].offset / image.file.size)
  }
  return lacking
}

/** Reads the first band of the first image of a TIFF file. */
export async function readTIFF(source: Blob, name: string, reading = new Reading()): Promise<DEM> {
  const file = new FilePieces(source)
  const tags = await readDirectory(file)
  const [width, height] = readSize(tags)
  // NaN when the tag begins with no number; the record then has no `nodata`.
  const noData = Number.parseFloat(tags.tiffStr(Tag.noData))
  const form = readSampleForm(tags, noData)
  const compression = readCompression(tags)
  const blocks = new BlockTable(tags, width, height)
  const grid = new ReadGrid(width, height)
  const image = { file, width, height, compression, form, grid }
  const lacking = await readBlocks(image, blocks, reading)
  if (lacking) reading.remarks.push(`文件不完整，缺少 ${fmtInt(lacking)} 个高程值`)

  const { cellSize, extent, epsg, inDegrees } = readPlacement(tags, width, height)
  const about = ['GeoTIFF', epsg && `EPSG:${epsg}`, COMPRESSIONS[compression].name]
    .filter(Boolean)
    .join(' · ')
  // `grid.finish()` turns sums into means in place, so it must run once, after the last block. The
  // extent stays that of the source, while the cell size grows with `dec`.
  return new DEM(grid.cols, grid.rows, grid.finish(), {
    ...extent,
    cellSize: cellSize && cellSize * grid.dec,
    inDegrees,
    metresPerUnit: metresPerHeight(tags),
    nodata: Number.isFinite(noData) ? noData : undefined,
    name: name || 'GeoTIFF',
    source: about + grid.note(width, height),
  })
}
