// Draws the program's icon from src/app/build/icon.svg: node tools/make-icon.mjs
import { readFileSync, writeFileSync } from 'node:fs'
import { fileURLToPath } from 'node:url'
import { chromium } from 'playwright'
import { runnerImport } from 'vite'

const root = fileURLToPath(new URL('..', import.meta.url))
/**
 * `pack` pairs each picture with the size at the same index, so pictures must be drawn in this
 * order.
 */
const SIZES = [16, 24, 32, 48, 64, 128, 256]

const { chromiumPath } = (
  await runnerImport(`${root}tools/chromium.ts`, { root, configFile: false })
).module
const svg = readFileSync(`${root}src/app/build/icon.svg`)

async function draw() {
  const browser = await chromium.launch({ executablePath: chromiumPath() })
  const page = await browser.newPage()
  const pictures = []
  for (const size of SIZES) {
    // The screenshot covers the viewport, so the picture comes out exactly this wide and high.
    await page.setViewportSize({ width: size, height: size })
    await page.goto(`data:image/svg+xml;base64,${svg.toString('base64')}`)
    pictures.push(await page.screenshot({ omitBackground: true }))
  }
  await browser.close()
  return pictures
}

/** An icon file: a head, one line of 16 bytes for each picture, then the pictures as PNG. */
function pack(pictures) {
  // Seven pictures need 6 + 16 × 7 = 118 bytes, so the first picture starts at byte 118. Fields
  // that aren't written below stay zero.
  const head = Buffer.alloc(6 + 16 * pictures.length)
  head.writeUInt16LE(1, 2)
  head.writeUInt16LE(pictures.length, 4)
  let offset = head.length
  pictures.forEach((picture, i) => {
    const at = 6 + 16 * i
    // One byte can't hold 256, and the format reads 0 as 256: 256 % 256 gives 0, while 48 stays
    // 48.
    head.writeUInt8(SIZES[i] % 256, at)
    head.writeUInt8(SIZES[i] % 256, at + 1)
    head.writeUInt16LE(1, at + 4)
    head.writeUInt16LE(32, at + 6)
    head.writeUInt32LE(picture.length, at + 8)
    // Offsets count from the start of the file, and each picture follows the one before without a
    // gap.
    head.writeUInt32LE(offset, at + 12)
    offset += picture.length
  })
  return Buffer.concat([head, ...pictures])
}

writeFileSync(`${root}src/app/build/icon.ico`, pack(await draw()))
