/*
 * Checks the symbol library and its import through the real, shared `SYM_LIB`. Imports append
 * categories that no test takes away, so the count of built-in symbols has to run before the first
 * import. Helpers read the newest category, and the import tests compare names, markup and the
 * library's length. The last test passes markup straight to `parseDrawing`.
 */
import { describe, expect, test } from 'vitest'
import { parseDrawing } from '../../core/markup/markup'
import { SYM_LIB, symDrawing, symGet, symRecolour, symTypeName } from './symbol-library'
import { importSymbolLib } from './symbol-library-import'

/**
 * The newest import, since `symAddCategory` pushes at the end. Read it before importing again.
 */
const lastCategory = () => SYM_LIB[SYM_LIB.length - 1]
const lastItems = () =>
  lastCategory().items.map((item) => ({ name: item.name, svg: item.svg ?? '' }))

/**
 * Expects the import to throw and answers how many categories it added all the same; 0 means that
 * it failed before touching the library.
 */
function refusedCount(text: string, file: string): number {
  const before = SYM_LIB.length
  expect(() => importSymbolLib(text, file)).toThrow()
  return SYM_LIB.length - before
}

test('every built-in drawing takes the colour of a placed symbol and keeps its white', () => {
  const items = SYM_LIB.flatMap((category) => category.items)
  // A set drops duplicates, so a repeated id lowers the count. Adding or removing a built-in
  // symbol means changing this number.
  expect(new Set(items.map((item) => item.id)).size).toBe(87)
  for (const item of items.filter((item) => !item.area)) {
    const drawing = symDrawing(item)
    symRecolour(drawing, '#123456')
    const markup = drawing.outerHTML
    const paints = [...markup.matchAll(/(?:fill|stroke)="([^"]*)"/g)].map((match) => match[1])
    // `currentColor` may stay, because `symRecolour` sets the `color` attribute on the group.
    const others = paints.filter((paint) => !/^(none|#fff|currentColor|#123456)$/.test(paint))
    // The id stands on both sides so that a failure names the symbol.
    expect([item.id, others]).toEqual([item.id, []])
    expect(markup).toContain('#123456')
  }
})

// The three cases follow the fallbacks in order: the library's name, the trimmed own name, then
// the id without `sym_`.
test('a placed symbol counts under its name in the library, else under its own', () => {
  expect(symTypeName({ sym: 'factory', name: '一号厂' })).toBe('工厂')
  expect(symTypeName({ sym: 'sym_old', name: ' 泵房 ' })).toBe('泵房')
  expect(symTypeName({ sym: 'sym_old', name: '' })).toBe('old')
})

describe('imported symbols', () => {
  test('an SVG file gives one centred symbol for each shape at its top', () => {
    const svg =
      '<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 100 50"><defs><rect id="z"/></defs>' +
      '<rect id="操场" width="9" height="9" style="fill: red; stroke: url(#z)"/><circle r="3"/><g/></svg>'
    // The `defs` don't count, but the empty group does: rectangle, circle and group make three.
    expect(importSymbolLib(svg, '校园.svg')).toBe(3)
    const [first, second] = lastItems()
    expect(lastCategory().cat).toBe('校园')
    expect([first.name, second.name]).toEqual(['操场', '符号 2'])
    // The longer side gives 22 / 100 = 0.22; the shifts are 12 - 50 × 0.22 = 1 and 12 - 25 × 0.22
    // = 6.5.
    expect(first.svg).toContain('translate(1.00,6.50) scale(0.2200)')
    expect(first.svg).toContain('fill="red"')
    expect(first.svg).not.toMatch(/url|\sid=/)
    // Without a box that can be used, its size tells the same.
    for (const box of [
      '',
      'viewBox="0 0 100"',
      'viewBox="0 0 0 50"',
      'viewBox="0 0 100 0"',
      'viewBox="0 0 a b"',
    ]) {
      importSymbolLib(
        `<svg xmlns="http://www.w3.org/2000/svg" width="100px" height="50" ${box}><circle r="3"/></svg>`,
      )
      // `parseFloat` reads `100px` as 100, so width and height give the same box as before.
      expect(lastItems()[0].svg, box).toContain('translate(1.00,6.50) scale(0.2200)')
    }
  })

  test('a JSON file gives markup and path data alike, and skips entries without a drawing', () => {
    const entries = [
      { name: 'A', d: 'M0 0 L24 24' },
      null,
      { name: '空' },
      { svg: '<circle r="4"/>' },
    ]
    expect(importSymbolLib(JSON.stringify({ items: entries }), '')).toBe(2)
    expect(lastCategory().cat).toBe('外接符号')
    // The unnamed circle is the fourth entry but gets number 2, since numbers count the drawings
    // found so far.
    expect(lastItems().map((item) => item.name)).toEqual(['A', '符号 2'])
    expect(lastItems()[0].svg).toContain('stroke="#2b3440"')
    const id = lastCategory().items[1].id
    // Finding the item by id shows that the import rebuilt the index too.
    expect(symDrawing(symGet(id)!).querySelector('circle')).not.toBeNull()
    const others = [{ label: 'B', path: 'M0 0 L9 9' }, { markup: '<rect width="4" height="4"/>' }]
    for (const file of [others, { symbols: others }]) {
      expect(importSymbolLib(JSON.stringify(file), 'b.json')).toBe(2)
      expect(lastItems().map((item) => item.name)).toEqual(['B', '符号 2'])
    }
  })

  test('files that hold nothing, or that cannot be read, leave the library as it is', () => {
    const before = SYM_LIB.length
    expect(importSymbolLib('[]', 'a.json')).toBe(0)
    // The broken file throws while it is parsed, before a category is added.
    expect(refusedCount('{"symbols": [', 'a.json')).toBe(0)
    expect(refusedCount('<svg><g></svg>', 'a.svg')).toBe(0)
    expect(SYM_LIB.length).toBe(before)
  })
})

test('nothing active survives in an outside drawing', () => {
  const hostile = [
    '<path d="M0 0" onclick="alert(1)" style="fill:u\\72l(http://a.b)"/><script>alert(1)</script>',
    '<a href="javascript:alert(1)"><path d="M1 1"/></a><image href="http://a.b/c.png"/>',
    '<foreignObject><img src="x" onerror="alert(1)"></foreignObject><use href="#x"/>',
    '</g></svg><img src="x" onerror="alert(1)"><svg><g><animate attributeName="href"/>',
  ]
  // The results are joined, so one pair of checks covers the four inputs. The last of them closes
  // the surrounding group and opens another.
  const left = hostile.map((markup) => parseDrawing(markup).outerHTML).join('')
  expect(left).toContain('<path d="M0 0"></path>')
  expect(left).not.toMatch(/alert|script|href|http|img|image|style|animate/)
})
