import { fmtInt } from '../../core/basics/numbers'
import { DEM } from '../../core/state/dem'
import { ReadGrid } from './read-grid'
import { Reading } from './read-progress'
import { type Block, BlockTable, splitStored } from './tiff/blocks'
import { type Directory, readDirectory, Tag } from './tiff/directory'
import { FilePieces } from './tiff/file-pieces'
import { metresPerHeight } from './tiff/geo-keys'
import { readPlacement } from './tiff/placement'
import { readSampleForm, SampleBlock, type SampleForm } from './tiff/samples'
import { COMPRESSIONS, STORED, type Unpack } from './tiff/unpack'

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
  width: number
  height: number
  unpack: Unpack
  form: SampleForm
  block: SampleBlock
  grid: ReadGrid
}

/** Reads a strip or tile. Answers how many of its pixels a damaged file lacks. */
async function readBlock(image: Image, place: Block, reading: Reading): Promise<number> {
  const { file, block } = image
  if (place.offset + place.size > file.size) return fillGrid(image, place, 0)
  const packed = await file.bytes(place.offset, place.size)
  const room = block.room(place.width * place.height)
  const written = await image.unpack(packed, room, reading)
  return fillGrid(image, place, block.settle(place.width, written))
}

/** Puts a block's first `pixels` pixels into the grid. Answers how many others it has. */
function fillGrid({ form, block, grid, width, height }: Image, place: Block, pixels: number) {
  const { perPixel, missing } = form
  const cols = Math.min(place.width, width - place.x)
  const end = Math.min(place.y + place.height, height)
  let lacking = 0
  for (let y = place.y, first = 0; y < end; y++, first += place.width) {
    const count = Math.max(0, Math.min(cols, pixels - first))
    grid.put(block.samples, first * perPixel, perPixel, count, place.x, y, missing)
    if (count < cols) grid.skip(cols - count, place.x + count, y)
    lacking += cols - count
  }
  return lacking
}

/** Reads all blocks. Answers how many pixels a damaged file lacks. */
async function readBlocks(image: Image, blocks: BlockTable, isStored: boolean, reading: Reading) {
  const rowBytes = blocks.width * image.form.perPixel * image.form.size
  let lacking = 0
  for (const n of blocks.inFileOrder()) {
    const block = blocks.at(n)
    if (!block.offset || !block.size) {
      // Files leave out blocks that hold nothing.
      fillGrid(image, block, 0)
      continue
    }
    for (const part of isStored ? splitStored(block, rowBytes) : [block]) {
      lacking += await readBlock(image, part, reading)
      if (reading.due) await reading.pause(part.offset / image.file.size)
    }
  }
  return lacking
}

/** Reads the first band of the first image of a TIFF file. */
export async function readTIFF(source: Blob, name: string, reading = new Reading()): Promise<DEM> {
  const file = new FilePieces(source)
  const tags = await readDirectory(file)
  const [width, height] = readSize(tags)
  const noData = Number.parseFloat(tags.tiffStr(Tag.noData))
  const form = readSampleForm(tags, noData)
  const compression = readCompression(tags)
  const { name: packing, unpack } = COMPRESSIONS[compression]
  const blocks = new BlockTable(tags, width, height)
  const grid = new ReadGrid(width, height)
  const image = { file, width, height, unpack, form, block: new SampleBlock(form), grid }
  const lacking = await readBlocks(image, blocks, compression === STORED, reading)
  if (lacking) reading.remarks.push(`文件不完整，缺少 ${fmtInt(lacking)} 个高程值`)

  const { cellSize, extent, epsg, inDegrees } = readPlacement(tags, width, height)
  const about = ['GeoTIFF', epsg && `EPSG:${epsg}`, packing].filter(Boolean).join(' · ')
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
