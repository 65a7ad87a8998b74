import { expect, test } from 'vitest'
import { withRaisedDigits } from './raised-digits'

test.each([
  ['x0123456789+-', 'x<sup>0123456789+-</sup>', 'x⁰¹²³⁴⁵⁶⁷⁸⁹⁺⁻'],
  ['y0123456789+-', 'y<sub>0123456789+-</sub>', 'y₀₁₂₃₄₅₆₇₈₉₊₋'],
  // Only that of two equal numbers which is raised there.
  ['面积 2 km2，共 2 处', '<p>面积 2\n km<sup>2</sup>，共 2 处</p>', '面积 2 km²，共 2 处'],
  ['第3班', '第<sup>班3</sup>', '第3班'],
])('%j is pasted with the digits raised that are so', (text, html, pasted) => {
  expect(withRaisedDigits(text, html)).toBe(pasted)
})
