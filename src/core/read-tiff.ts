/*
 * Decodes a TIFF image block by block into a `ReadGrid` and makes a `DEM` of it. The tags come
 * first: size, sample form and compression are checked before any pixels are read, so an
 * unsupported file fails early. Each block is then unpacked, turned into numbers and put into the
 * grid, with the `Image` record holding what all blocks share. Pixels that a cut-off file lacks
 * are counted and end as a remark instead of an error.
 */
import { DEM } from './dem'
import { fmtInt } from './numbers'
import { ReadGrid } from './read-grid'
import { Reading } from './read-progress'
import { type Block, BlockTable, splitStored } from './tiff/blocks'
import { type Directory, readDirectory, Tag } from './tiff/directory'
import { FilePieces } from './tiff/file-pieces'
import { readPlacement } from './tiff/placement'
import { readSampleForm, SampleBlock } from './tiff/samples'
import { COMPRESSIONS, STORED, type Unpack } from './tiff/unpack'

const MOST_PIXELS = 400_000_000

function readSize(tags: Directory): [width: number, height: number] {
  const width = tags.tiffOne(Tag.width, 0)
  const height = tags.tiffOne(Tag.height, 0)
  if (!width || !height) throw new Error('TIFF 缺少图像宽高标签')
  // 20000 × 20000 is exactly the limit and still passes.
  const pixels = width * height
  if (pixels > MOST_PIXELS) {
    const millions = Math.round(pixels / 1e6)
    throw new Error(`图像过大（${width}×${height} ≈ ${millions} 百万像素），已超出处理上限`)
  }
  return [width, height]
}

function readCompression(tags: Directory): number {
  // A file without this tag counts as uncompressed.
  const code = tags.tiffOne(Tag.compression, STORED)
  if (COMPRESSIONS[code]) return code
  throw new Error(
    `不支持的压缩方式 ${code}（支持：无压缩 / LZW / Deflate / PackBits），请另存为 .asc`,
  )
}

/** An image on its way into the grid. */
interface Image {
  file: FilePieces
  width: number
  height: number
  unpack: Unpack
  samples: SampleBlock
  missing: number
  grid: ReadGrid
}

/** Reads a block. Answers how many of its pixels a damaged file lacks. */
async function readBlock(image: Image, block: Block, reading: Reading): Promise<number> {
  const { file, samples, grid } = image
  // Blocks can reach beyond the right and bottom edges: in an image 20 wide, a block 16 wide at x
  // = 16 has only 4 columns that count.
  const cols = Math.min(block.width, image.width - block.x)
  const rows = Math.min(block.height, image.height - block.y)
  // A block that runs past the end of the file isn't read at all: all its pixels inside the image
  // count as lacking.
  if (block.offset + block.size > file.size) return cols * rows

  const packed = await file.bytes(block.offset, block.size)
  // Room is needed for the whole block, since the part beyond the image is packed along with the
  // rest.
  const room = samples.room(block.width * block.height)
  const pixels = samples.settle(block.width, await image.unpack(packed, room, reading))
  const values = new Float64Array(cols)
  let lacking = 0
  for (let j = 0; j < rows; j++) {
    const first = j * block.width
    // Unpacking may give fewer pixels than the block should have. With 34 pixels, a block width of
    // 16 and 4 columns, row 2 starts at 32 and gets 2 values; row 3 would start at 48 and gets
    // none.
    const count = Math.max(0, Math.min(cols, pixels - first))
    samples.read(values, first, count)
    grid.put(values, count, block.x, block.y + j, image.missing)
    lacking += cols - count
  }
  return lacking
}

/** Reads the first band of the first image of a TIFF file. */
export async function readTIFF(file: Blob, name: string, reading = new Reading()): Promise<DEM> {
  const pieces = new FilePieces(file)
  const tags = await readDirectory(pieces)
  const [width, height] = readSize(tags)
  // Text that doesn't begin with a number gives NaN, and the `DEM` then gets no `nodata`.
  const noData = Number.parseFloat(tags.tiffStr(Tag.noData))
  const form = readSampleForm(tags, noData)
  const compression = readCompression(tags)
  const blocks = new BlockTable(tags, width, height)
  const grid = new ReadGrid(width, height)
  const image: Image = {
    file: pieces,
    width,
    height,
    unpack: COMPRESSIONS[compression].unpack,
    samples: new SampleBlock(form),
    missing: form.missing,
    grid,
  }

  const rowBytes = blocks.width * form.perPixel * form.size
  // Blocks that the file leaves out on purpose don't add to this.
  let lacking = 0
  let done = 0
  for (const n of blocks.inFileOrder()) {
    const block = blocks.at(n)
    // Only uncompressed data can be split and read in parts; a packed block has to be unpacked
    // from its start.
    const parts = compression === STORED ? splitStored(block, rowBytes) : [block]
    // Files leave out blocks that hold nothing.
    if (block.offset && block.size) {
      for (const part of parts) lacking += await readBlock(image, part, reading)
    }
    if (reading.due) await reading.pause(done / blocks.count)
    // Left-out blocks count here too, or the progress would fall behind.
    done++
  }
  if (lacking) reading.remarks.push(`文件不完整，缺少 ${fmtInt(lacking)} 个高程值`)

  const { cellSize, extent, epsg } = readPlacement(tags, width, height)
  const about = ['GeoTIFF', epsg && `EPSG:${epsg}`, COMPRESSIONS[compression].name]
  // The grid may be coarser than the image: with a `dec` of 2, cells of 30 become 60, while the
  // extent stays that of the full image.
  return new DEM(grid.cols, grid.rows, grid.finish(), {
    ...extent,
    cellSize: cellSize * grid.dec,
    nodata: Number.isFinite(noData) ? noData : undefined,
    name: name || 'GeoTIFF',
    source: about.filter(Boolean).join(' · ') + grid.note(width, height),
  })
}
