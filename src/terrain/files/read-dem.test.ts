/*
 * Loads terrain files of many formats through loadDEMFile and compares S.dem and the toast with
 * what each file should give. Most of them hold one made-up terrain of 20 × 17 cells: as fixtures,
 * as lists of points, and as files from demToGeoTIFF and demToASCBlob, so that writing and reading
 * are checked against each other. Some tests patch bytes of such a file to get a variant of it.
 * The tests share one workbench with its toast and S, and a refused file has to leave the terrain
 * and the layers as they were.
 */
import { beforeAll, expect, test, vi } from 'vitest'
import { openWorkbench } from '../../../test/workbench'
import { $ } from '../../core/markup/element'
import { DEM, type DemOptions } from '../../core/state/dem'
import { S } from '../../core/state/state'
import { cropDEM } from '../cut/crop'
import { ReadGrid } from '../read/read-grid'
import { detectPngMode, parsePNGImage } from '../read/read-png'
import { loadDEMFile } from './read-dem'
import { demToASCBlob, demToGeoTIFF } from './write-dem'

beforeAll(openWorkbench)

// The fixtures were written by GDAL from the terrain below.
const fixtures = import.meta.glob<string>('./fixtures/*.{tif,png}', {
  query: '?url',
  import: 'default',
  eager: true,
})

async function fixture(name: string): Promise<File> {
  const answer = await fetch(fixtures[`./fixtures/${name}`])
  return new File([await answer.arrayBuffer()], name)
}

const COLS = 20
const ROWS = 17
/**
 * 0.02° over 20 columns and 0.017° over 17 rows both make cells of 0.001°, which is 111.32 m at
 * 111.32 km to the degree.
 */
const EXTENT = { xll: 104, yll: 29.9, xur: 104.02, yur: 29.917 }

const heights = Float32Array.from({ length: COLS * ROWS }, (_, n) => {
  const [i, j] = [n % COLS, Math.floor(n / COLS)]
  // Steps of 37 to the right and 91 downward make neighbours differ, so shifted or swapped rows
  // show up: column 5 of row 2 holds 185 + 182 − 60 = 307. All heights are whole numbers from −60
  // to 439, which 32-bit floats hold exactly. The two top cells of column 3 are holes.
  return i === 3 && j < 2 ? Number.NaN : ((i * 37 + j * 91) % 500) - 60
})

const textFile = (name: string, lines: string[]) => new File([lines.join('\n')], name)

/** A list of points from the south up, without those that lack a height. */
const points = [...heights.keys()]
  .filter((n) => !Number.isNaN(heights[n]))
  .reverse()
  .map((n) => `${500000 + 30 * (n % COLS)},${-30 * Math.floor(n / COLS)},${heights[n]}`)

const told = () => $('toast').textContent

test.each([
  ['int16-lzw-big-endian.tif', 'GeoTIFF · LZW'],
  ['float32-deflate-tiles.tif', 'GeoTIFF · Deflate'],
  ['float32-lzw-bigtiff.tif', 'GeoTIFF · LZW'],
  ['uint16-packbits.tif', 'GeoTIFF · PackBits'],
])('%s gives the terrain it was made of', async (name, source) => {
  await loadDEMFile(await fixture(name))
  expect(told()).toBe(`已载入 ${name}（20 × 17）`)
  const dem = S.dem!
  // toEqual takes NaN as equal to NaN, so the holes are compared too and must lie in the same
  // cells.
  expect(dem.data).toEqual(heights)
  expect(dem).toMatchObject({ name, source })
  expect(dem.cellSize).toBeCloseTo(111.32, 6)
  for (const [edge, degrees] of Object.entries(EXTENT)) {
    expect(dem[edge as keyof typeof EXTENT]).toBeCloseTo(degrees, 9)
  }
})

test('a list of points gives a grid, with holes where points lack', async () => {
  await loadDEMFile(textFile('points.csv', ['x,y,z', ...points]))
  expect(S.dem?.data).toEqual(heights)
  // The spacing of the points becomes the cell size. Plain metres without a projection tell no
  // place on the globe, so xll stays undefined.
  expect(S.dem).toMatchObject({ name: 'points', cellSize: 30, xll: undefined })
})

/**
 * Unlike the list above, this one keeps the points that lack a height and writes NaN as their
 * text.
 */
const inDegrees = [...heights.keys()].map((n) => [
  (104 + (n % COLS) / 100).toFixed(2),
  (30 - Math.floor(n / COLS) / 100).toFixed(2),
  String(heights[n]),
])

test.each([
  ['纬度,经度,高程', ([lon, lat, height]: string[]) => [lat, lon, height].join()],
  ['序号,经度（°）,纬度（°）,海拔（米）', (cells: string[], n: number) => [n, ...cells].join()],
  ['点号 x y z', (cells: string[], n: number) => [`P${n}`, ...cells].join(' ')],
  [
    '实测高程点,,,\n点号,经度(°),纬度(°),高程',
    (cells: string[], n: number) => [n, ...cells].join(),
  ],
  ['"name","lat","lon","DEM"', ([lon, lat, height]: string[]) => `a,${lat},${lon},${height}`],
])('a list of points is read by its heading: %s', async (heading, line) => {
  await loadDEMFile(textFile('points.csv', [heading, ...inDegrees.map(line)]))
  expect(S.dem!.data).toEqual(heights)
  const { xll, yll, xur, yur } = S.dem!
  // The extent ends at the outer points themselves: 19 steps of 0.01° lead from 104 to 104.19, and
  // 16 steps from 30 down to 29.84.
  expect([xll, yll, xur, yur]).toEqual([104, 29.84, 104.19, 30])
})

/**
 * Where the keys of the place begin in an image that the program has written; each has four numbers, the first
 * four tell of all.
 */
const key = (n: number) => 266 + 8 * (n + 1)

test('an image lies where its projection has it', async () => {
  const dem = new DEM(COLS, ROWS, heights.slice(), { cellSize: 100 })
  const bytes = new DataView(await (await demToGeoTIFF(dem)).arrayBuffer())
  // A key takes 8 bytes, four numbers of two bytes each, and the last is its value. key(2) is 266
  // + 24 = 290, so the code of the projection goes to byte 296.
  bytes.setUint16(key(2) + 6, 4547, true)
  // Its north-western corner, in metres east and north.
  bytes.setFloat64(242, 600_000, true)
  bytes.setFloat64(250, 3_500_000, true)
  await loadDEMFile(new File([bytes], '高斯.tif'))
  expect(S.dem!.source).toContain('EPSG:4547')
  expect(S.dem!.cellSize).toBeCloseTo(100, 0)
  const { xll, xur, yll, yur } = S.dem!
  // 20 columns of 100 m are 2 km, about 0.021° of longitude here, and 17 rows are 1.7 km, about
  // 0.015° of latitude. Three digits leave 0.0005° of room.
  const edges = [115.054, 115.075, 31.603, 31.618].map((edge) => expect.closeTo(edge, 3))
  expect([xll, xur, yll, yur]).toEqual(edges)
  // The same corner, as the middle of its cell.
  bytes.setUint16(key(1) + 6, 2, true)
  await loadDEMFile(new File([bytes], '高斯.tif'))
  // When the corner is the middle of a cell, the outer edges move half a cell, 50 m, to the west
  // and north. Both differences are taken so that such a move is positive.
  const ways = [xll! - S.dem!.xll!, S.dem!.yur! - yur!].map((way) => way * 111_320)
  // A degree of longitude shrinks with the cosine of the latitude, here 0.5515 radians or 31.6°. A
  // precision of −1 accepts 5 m either way.
  expect(ways[0] * Math.cos(0.5515)).toBeCloseTo(50, -1)
  expect(ways[1]).toBeCloseTo(50, -1)
})

test('cells and heights in feet become metres, and marks of missing heights stay marks', async () => {
  const inFeet = heights.map((height) => (Number.isNaN(height) ? -9999 : height / 0.3048))
  const dem = new DEM(COLS, ROWS, inFeet.slice(), { cellSize: 100 })
  // The heights are set once more after the DEM is made, so that the file is sure to be written
  // from −9999 and not from NaN.
  dem.data.set(inFeet)
  const bytes = new DataView(await (await demToGeoTIFF(dem)).arrayBuffer())
  bytes.setUint16(key(2), 4099, true)
  bytes.setUint16(key(2) + 6, 9002, true)
  bytes.setUint16(key(3) + 6, 9002, true)
  await loadDEMFile(new File([bytes], 'feet.tif'))
  // 100 feet × 0.3048 = 30.48 m.
  expect(S.dem!.cellSize).toBeCloseTo(30.48, 6)
  // Rounding takes off what the division and multiplication in 32-bit floats leave over. A mark
  // that was scaled like a height would come out as −3048 instead of NaN.
  expect([...S.dem!.data].map((height) => Math.round(height))).toEqual([...heights])
})

test('terrain whose size nobody knows says so, also when it was cut and saved', async () => {
  await loadDEMFile(await fixture('grey16.png'))
  expect(told()).toContain('没有比例尺，按每格 30 m 估算')
  // The part has 7 × 7 cells. That its scale is a mere estimate must survive both cropDEM and the
  // way through the file, or 30 m would later pass for measured.
  const part = cropDEM(S.dem!, { x0: 2, y0: 2, x1: 9, y1: 9 })
  await loadDEMFile(new File([await demToGeoTIFF(part)], 'part.tif'))
  expect(told()).toContain('没有比例尺，按每格 30 m 估算')
})

test('a text grid whose rows come from the south, with the middles of its outer cells', async () => {
  const rows = ['4 5 1.70141E+38', '1 2 3']
  await loadDEMFile(textFile('a.grd', ['DSAA', '3 2', '118 118.02', '31 31.01', '1 5', ...rows]))
  // The first line of heights is the southern row, so it ends up last in the data, and the huge
  // number in it becomes a hole.
  expect(S.dem!.data).toEqual(new Float32Array([1, 2, 3, 4, 5, Number.NaN]))
  // The file gives middles of cells: 0.02° between three columns is a step of 0.01°, so the west
  // edge lies half a step out at 117.995 and the north edge at 31.015. The cell size is 0.01 ×
  // 111,320 = 1113.2 m.
  const { xll, yur, cellSize, inDegrees } = S.dem!
  expect([xll, yur, cellSize].map((value) => value!.toFixed(3))).toEqual([
    '117.995',
    '31.015',
    '1113.200',
  ])
  expect(inDegrees).toBe(true)
})

test('a picture of 16-bit greys tells heights with all their digits', async () => {
  await loadDEMFile(await fixture('grey16.png'))
  const expected = [...heights.keys()].map(
    (n) => ((n % COLS) * 37 + Math.floor(n / COLS) * 91) % 500,
  )
  // The greys reach up to 13 × 499 + 40 = 6527, far beyond the 255 of 8 bits, and lie 13 apart, so
  // a reader that dropped the low byte would fail here.
  expect([...S.dem!.data]).toEqual(expected.map((height) => 13 * height + 40))
})

const placed = { ...EXTENT, cellSize: 111.32 }
test.each<[string, DemOptions]>([
  ['in degrees', placed],
  ['whose cells are longer than wide', { ...placed, xur: 104.01 }],
  ['without a place', { cellSize: 30 }],
  ['without a place, of small cells', { cellSize: 0.25 }],
])('a saved terrain %s opens as it was', async (_, options) => {
  const dem = new DEM(COLS, ROWS, heights, options)
  const packed = await demToGeoTIFF(dem)
  // Without CompressionStream the writer has to store the heights unpacked. The real one is put
  // back before the files are read.
  vi.stubGlobal('CompressionStream', undefined)
  const plain = await demToGeoTIFF(dem)
  vi.unstubAllGlobals()
  // The difference in size proves that the two files were really written in different ways.
  expect(plain.size).toBeGreaterThan(packed.size)
  for (const file of [
    new File([packed], 'saved.tif'),
    new File([plain], 'saved.tif'),
    new File([await demToASCBlob(dem)], 'saved.asc'),
  ]) {
    await loadDEMFile(file)
    expect(S.dem!.data).toEqual(heights)
    expect(S.dem!.cellSize).toBeCloseTo(dem.cellSize, 4)
    for (const edge of Object.keys(EXTENT) as (keyof typeof EXTENT)[]) {
      // A terrain without a place must not gain one by being saved.
      if (dem[edge] === undefined) expect(S.dem![edge]).toBeUndefined()
      else expect(S.dem![edge]).toBeCloseTo(dem[edge], 8)
    }
  }
})

const grid = (cols: number, values: string) => [`ncols ${cols}`, 'nrows 3', values]

// The list with n * n has 40 points of which no two share an x or a y, so no rows or columns can
// be found in it. In the grid with 1 2 3 4, three columns and three rows need 9 heights and only 4
// are there.
test.each<[string, BlobPart, string]>([
  ['a.tif', 'II*', '文件太小，不是有效的 TIFF'],
  [
    'a.tif',
    'PK\x03\x04 a packed file',
    '不是有效的 TIFF 文件（字节序标记错误，文件可能已损坏或不是 TIFF）',
  ],
  ['a.tif', 'II*\0\xff\0\0\0', 'TIFF 文件头损坏'],
  ['a.asc', 'ncols 3\n1 2 3', 'ASC 头部缺少 ncols / nrows'],
  ['a.asc', 'ncols 3\nnrows 3', 'ASC 文件没有数据段'],
  ['a.asc', grid(3, '1 2 3 4').join('\n'), 'ASC 数据不完整（需要 9 个高程值，实际 4 个）'],
  ['a.txt', '1;2;3\n'.repeat(9), '未解析到有效的 XYZ 点（至少需要 3×3 个点）'],
  ['a.xyz', '1 2 3\n'.repeat(9), 'XYZ 数据只有一列，不能生成地形'],
  [
    'a.xyz',
    Array.from({ length: 40 }, (_, n) => `${n * n} ${(n * 17) % 41} 5`).join('\n'),
    'XYZ 点没有排成规则格网，请先插值成格网',
  ],
  ['a.grd', 'DSAA\n0 9\n1 2\n1 2\n1 2\n5', 'DSAA 格网的大小不对'],
  ['a.png', 'no picture', '文件已损坏或格式不对，请换一个文件'],
  ['a.doc', '', '不支持的格式：.doc'],
])('%s with %j is refused, and nothing changes', async (name, content, message) => {
  // The list of layers is copied, as one that was changed in place would otherwise be compared
  // with itself.
  const before = { dem: S.dem, layers: [...S.layers] }
  await loadDEMFile(new File([content], name))
  expect(told()).toBe(`载入失败：${message}`)
  expect({ dem: S.dem, layers: S.layers }).toEqual(before)
})

test('borders are sent to where they are read', async () => {
  await loadDEMFile(new File([''], '县界.shp'))
  expect(told()).toContain('「导入 SHP」')
})

test('a scanned picture in colours is no terrain; greys and floats are', async () => {
  const whole = new Uint8Array(await (await fixture('int16-lzw-big-endian.tif')).arrayBuffer())
  const view = new DataView(whole.buffer)
  // The file is big-endian, which is what DataView reads by default. Byte 4 holds the offset of
  // the directory, which starts with a count of two bytes; the entries of 12 bytes follow, each
  // beginning with its tag.
  const first = view.getUint32(4) + 2
  const entry = [...Array(view.getUint16(first - 2)).keys()]
    .map((n) => first + 12 * n)
    .find((at) => view.getUint16(at) === 262)!
  // In TIFF, tag 262 tells how pixel values are meant: 2 is RGB, 3 a palette and 0 grey. The
  // pixels stay the same, so the tag alone decides here.
  for (const [meaning, message] of [
    [2, '载入失败：图片的颜色不是高程编码'],
    [3, '载入失败：图片的颜色不是高程编码'],
    [0, '已载入 scan.tif（20 × 17）'],
  ] as const) {
    // The value of an entry starts at its ninth byte. A File copies the bytes when it is made, so
    // each round needs a new one.
    view.setUint16(entry + 8, meaning)
    await loadDEMFile(new File([whole], 'scan.tif'))
    expect(told()).toBe(message)
  }
})

test('a file of 64-bit floats is refused', async () => {
  await loadDEMFile(await fixture('float64.tif'))
  expect(told()).toBe('载入失败：不支持的位深：64 bit（仅支持 8/16/32）')
})

test('a file whose packed heights are damaged is refused', async () => {
  const whole = new Uint8Array(await (await fixture('float32-deflate-tiles.tif')).arrayBuffer())
  // Only the last 100 bytes are overwritten, so the header is still readable and the failure comes
  // from unpacking.
  await loadDEMFile(new File([whole.fill(0x55, -100)], 'damaged.tif'))
  expect(told()).toBe('载入失败：Deflate 解压失败（文件已损坏）')
})

test('a file that ends early loads, and the message says what it lacks', async () => {
  await loadDEMFile(textFile('short.asc', grid(3, ' 1,2 * 4\n5 6 7 ')))
  // A comma parts numbers as a blank does. The star is a cell without a height and keeps its
  // place, so it is not among the 2 that the message counts: 9 cells less 7 entries.
  expect(S.dem!.data).toEqual(
    new Float32Array([1, 2, Number.NaN, 4, 5, 6, 7, Number.NaN, Number.NaN]),
  )
  expect(told()).toBe(
    '已载入 short（3 × 3），文件不完整，缺少 2 个高程值，没有比例尺，按每格 30 m 估算',
  )

  const head = ['DSAA', '3 3', '118 118.02', '31 31.02', '1 7']
  await loadDEMFile(textFile('short.grd', [...head, '1 2 3 4 5 6 7']))
  expect(told()).toContain('文件不完整，缺少 2 个高程值')

  const whole = await fixture('int16-lzw-big-endian.tif')
  await loadDEMFile(new File([whole.slice(0, whole.size - 9)], 'short.tif'))
  // Though just 9 bytes are gone, the rows 15 and 16 come out empty, which makes the 40 heights of
  // the message.
  const lacking = heights.slice().fill(Number.NaN, 15 * COLS)
  expect(S.dem!.data).toEqual(lacking)
  expect(told()).toBe('已载入 short.tif（20 × 17），文件不完整，缺少 40 个高程值')
})

test('a picture tells heights in the encoding that makes them plausible', () => {
  const picture = (...rgb: number[]) => ({ w: 2, h: 1, ch: 3, data: new Uint8Array(rgb) })
  // Terrarium is R × 256 + G + B / 256 − 32768, so 128, 30, 0 gives 30 m and 118, 0, 0 gives −2560
  // m. Mapbox is (R × 65536 + G × 256 + B) / 10 − 10000, so 1, 134, 160 gives 0 m. Equal channels
  // are read as plain grey.
  const cases = [
    [picture(128, 30, 0, 128, 31, 0), 'terrarium', 30],
    [picture(118, 0, 0, 118, 1, 0), 'terrarium', -2560],
    [picture(1, 134, 160, 1, 134, 170), 'mapbox', 0],
    [picture(128, 128, 128, 9, 9, 9), 'gray8', 128],
  ] as const
  for (const [pixels, mode, height] of cases) {
    expect(detectPngMode(pixels)).toBe(mode)
    expect(parsePNGImage(pixels, mode, '').data[0]).toBe(height)
  }
})

test('a photo is no terrain', async () => {
  const canvas = new OffscreenCanvas(8, 8)
  const context = canvas.getContext('2d')!
  // This colour is 204, 136, 68: about 19,592 m as terrarium and more than a million metres as
  // mapbox, and its channels are too unequal for grey.
  context.fillStyle = '#c84'
  context.fillRect(0, 0, 8, 8)
  await loadDEMFile(new File([await canvas.convertToBlob()], 'photo.png'))
  expect(told()).toBe('载入失败：图片的颜色不是高程编码')
})

test('a source of more than 36 million cells shrinks by block means, without marks of missing heights', () => {
  // 6000 × 6000 is exactly 36 million cells and is still kept whole; one more column halves both
  // sides, with 6001 rounded up to 3001.
  expect(new ReadGrid(6000, 6000).dec).toBe(1)
  const large = new ReadGrid(6001, 6000)
  // Both rows of a 2 × 2 block are put, four cells from column 0 here and from column 4 below,
  // with −9 as the mark of a missing height.
  for (const y of [0, 1]) large.put(new Int16Array([10, 20, -9, 30]), 0, 1, 4, 0, y, -9)
  for (const y of [0, 1]) large.put(new Int16Array([-9999, 20, -9999, -9999]), 0, 1, 4, 4, y, -9)
  expect([large.cols, large.rows]).toEqual([3001, 3000])
  // The first block is the mean of 10 and 20. In the second, −9 is left out and 30 remains; in the
  // third, −9999 is left out as well, though the mark is −9. A block of nothing but −9999 keeps
  // that value, and one that received no cells is NaN.
  expect([...large.finish().subarray(0, 5)]).toEqual([15, 30, 20, -9999, Number.NaN])
})

test('the first file dropped on the stage is loaded', async () => {
  const files = new DataTransfer()
  for (const name of ['first.asc', 'second.asc']) {
    files.items.add(textFile(name, grid(3, '1 2 3 4 5 6 7 8 9')))
  }
  const send = (type: string) =>
    $('cv2d').dispatchEvent(
      new DragEvent(type, { bubbles: true, cancelable: true, dataTransfer: files }),
    )
  // dispatchEvent returns false when a listener cancelled the event, and a browser allows a drop
  // only where dragover was cancelled.
  expect(send('dragover')).toBe(false)
  expect($('stage').classList.contains('dragover')).toBe(true)
  const count = S.layers.length
  send('drop')
  expect($('stage').classList.contains('dragover')).toBe(false)
  await expect.poll(() => S.dem?.name).toBe('first')
  // One more layer, not two: the second file is named in the message but not loaded.
  expect(S.layers.length).toBe(count + 1)
  expect(told()).toContain('已载入 first（3 × 3）')
  expect(told()).toContain('「second.asc」要单独拖进来')
})

test('terrain is saved under its name, in the format that was chosen', async () => {
  await loadDEMFile(textFile('山.asc', grid(3, '1 2 3 4 5 6 7 8 9')))
  const saved: string[] = []
  for (const format of ['tif', 'asc']) {
    let name = ''
    const write = async (content: Blob) => {
      // The chosen name and the first five characters are enough to tell the formats apart: II
      // opens a little-endian TIFF, ncols a text grid.
      saved.push(`${name} ${(await content.text()).slice(0, 5)}`)
    }
    const file = { createWritable: async () => ({ write, close: async () => {} }) }
    // Stands in for the browser's save dialog, which a test cannot operate, and accepts the name
    // that the program suggests.
    const showSaveFilePicker = async ({ suggestedName }: { suggestedName: string }) => {
      name = suggestedName
      return { ...file, name }
    }
    Object.assign(window, { showSaveFilePicker })
    $<HTMLSelectElement>('demFmt').value = format
    $('btnSaveDEM').click()
    // Waiting for the message of this format keeps the next round from replacing the dialog while
    // a file is still being written.
    await expect.poll(told).toContain(`已导出 山.${format}（`)
  }
  expect(saved).toEqual([expect.stringMatching(/^山.tif II/), '山.asc ncols'])
})

test('terrain that can not be written where the user wants it says why', async () => {
  // The dialog succeeds and the failure comes when the file is opened for writing. The name of the
  // error picks the message, as its text is empty. The terrain saved here is the one that the test
  // before has loaded.
  const createWritable = async () => {
    throw new DOMException('', 'NoModificationAllowedError')
  }
  Object.assign(window, { showSaveFilePicker: async () => ({ name: '山.tif', createWritable }) })
  $('btnSaveDEM').click()
  await expect.poll(() => $('toast').textContent).toBe('导出失败：文件正被别的程序使用')
})
