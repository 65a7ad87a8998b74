/*
 * Exercises `readPicture` and `shrink` with real files, so it needs a browser that draws on
 * canvases and decodes pictures. Plain pictures are drawn on a canvas and read back to check size
 * and format. Vector pictures are built as text, in which each level repeats the one before, and
 * must be refused or let through by what their references add up to.
 */
import { expect, test } from 'vitest'
import { h } from './element'
import { readPicture, shrink } from './pictures'

/** A picture file with a blue ground, or with none. */
function file(width: number, height: number, ground?: string): Promise<Blob> {
  const canvas = h('canvas', { width, height })
  const pen = canvas.getContext('2d')!
  pen.fillStyle = ground ?? 'transparent'
  pen.fillRect(0, 0, width, height)
  // Without a type `toBlob` writes PNG, which keeps the clear ground that the choice between PNG
  // and JPEG depends on.
  return new Promise((resolve) => canvas.toBlob((blob) => resolve(blob!)))
}

/**
 * Answers format, width and height. The format is the ten letters after `data:`, so PNG shows up
 * with its semicolon.
 */
async function shrunk(picture: HTMLImageElement, longest: number, ground?: string) {
  const small = new Image()
  small.src = await shrink(picture, longest, 0.8, ground)
  await small.decode()
  return [small.src.slice(5, 15), small.naturalWidth, small.naturalHeight]
}

test('a picture is read whole and made smaller, never larger; what is clear stays so', async () => {
  const photo = await readPicture(await file(400, 300, '#00f'))
  expect(photo.src).toMatch(/^data:image\/png/)
  expect(await shrunk(photo, 100)).toEqual(['image/jpeg', 100, 75])
  expect(await shrunk(photo, 900)).toEqual(['image/jpeg', 400, 300])
  const sign = await readPicture(await file(10, 2000))
  // 100 / 2000 makes the width 0.5, and a side never falls below 1.
  expect(await shrunk(sign, 100)).toEqual(['image/png;', 1, 100])
  expect(await shrunk(sign, 100, '#fff')).toEqual(['image/jpeg', 1, 100])
})

test('a file that is too large or no picture is refused in words', async () => {
  const text = new File(['地形'], '图.png', { type: 'image/png' })
  await expect(readPicture(text)).rejects.toThrow('这张图片读不出来')
  // One byte above the limit; the size is checked before anything is read.
  const heavy = new Blob([new Uint8Array(16 * 1024 * 1024 + 1)])
  await expect(readPicture(heavy)).rejects.toThrow('上限 16 MB')
})

/** A picture in which each drawing is made of ten of the one before. */
function nested(levels: number, first: string, next: (last: string) => string, sheet = '') {
  // `replace` with a string changes only the first `@`, which is the id of the new group.
  const groups = Array.from({ length: levels }, (_, at) =>
    next(`a${at}`).replace('@', `a${at + 1}`),
  )
  const all = `${sheet}<defs>${first}${groups.join('')}</defs><use href="#a${levels}"/>`
  return `<svg xmlns="http://www.w3.org/2000/svg" width="9" height="9">${all}</svg>`
}

const uses = (last: string) => `<g id="@">${`<use href="#${last}"/>`.repeat(10)}</g>`
const masks = (last: string) => `<mask id="@">${`<rect class="${last}"/>`.repeat(10)}</mask>`
const sheet = Array.from({ length: 9 }, (_, at) => `.a${at}{mask:url(#a${at})}`).join('')

test('a picture whose drawings stand for too many is refused with the reason, before it is shown', async () => {
  // Ten levels of ten stand for more than 10¹⁰ rectangles.
  const bomb = nested(10, '<rect id="a0"/>', uses)
  const wide = Uint16Array.from(`\ufeff${bomb}`, (letter) => letter.charCodeAt(0))
  const inside = `<svg xmlns="http://www.w3.org/2000/svg"><image href="data:image/svg+xml,${encodeURIComponent(bomb)}"/></svg>`
  // `way` writes how a level refers to the one before: by an escaped `url`, or by a variable.
  const masked = (way: (id: string) => string, sheet = '') =>
    nested(
      9,
      '<mask id="a0"/>',
      (last) => `<mask id="@">${`<rect ${way(last)}/>`.repeat(10)}</mask>`,
      sheet,
    )
  for (const content of [
    bomb,
    masked((id) => `mask="u\\72l(#${id})"`).replace('href="#a9"', 'mask="url(#a9)"'),
    masked((id) => `style="mask:var(--${id})"`, '<style>svg{--a0:url(#a0)}</style>'),
    `<?xml-stylesheet href="data:text/css,${encodeURIComponent(sheet)}"?>${nested(9, '<mask id="a0"/>', masks)}`,
    `<svg xmlns="http://www.w3.org/2000/svg"><g style="background:url('data:image/svg+xml,${encodeURIComponent(bomb)}')"/></svg>`,
    wide,
    inside,
    nested(9, '<mask id="a0"/>', masks, `<style>@media all{${sheet}}</style>`).replace(
      '<use href="#a9"/>',
      '<rect mask="url(#a9)"/>',
    ),
  ]) {
    // The type puts `data:image/svg` in front of the address; without it nothing would be counted.
    const file = new Blob([content], { type: 'image/svg+xml' })
    await expect(readPicture(file)).rejects.toThrow('层层嵌套')
  }
  // Letters of a printed page are drawn once, and used wherever they stand.
  const letters = nested(0, '<path id="a0" d="M0 0h9v9z"/>', uses).replace(
    /<use.*?>/,
    '$&'.repeat(20_000),
  )
  // Each `use` counts 1 + 2 × 1; less the elements that stand there, 40,000 remain, below the
  // limit of 100,000.
  const file = new Blob([letters], { type: 'image/svg+xml' })
  expect((await readPicture(file)).naturalWidth).toBe(9)
})
