import { expect, test } from 'vitest'
import { mk } from '../../core/markup/element'
import { openChart } from './chart'

const margins = { left: 52, right: 16, top: 14, bottom: 26 }

test.each<[string, [number, number], [number, number], string]>([
  ['a ridge of 300 m', [0, 4160], [85, 415], '100 200 300 400 | 0 km 1 km 2 km 3 km 4 km'],
  [
    'one of 3,000 m',
    [0, 21_130],
    [1800, 5100],
    '2,000 3,000 4,000 5,000 | 0 km 5 km 10 km 15 km 20 km',
  ],
  ['a short line below the sea', [0, 640], [-4.2, 3.1], '-4 -2 0 2 | 0 m 200 m 400 m 600 m'],
  [
    'a piece of a long line',
    [8401, 8512],
    [85, 415],
    '100 200 300 400 | 8,425 m 8,450 m 8,475 m 8,500 m',
  ],
])('the axes of %s have round figures', (_, distances, heights, expected) => {
  const drawing = mk('svg') as SVGSVGElement
  openChart(drawing, { width: 440, height: 130, margins, distances, heights })
  const texts = [...drawing.querySelectorAll('text')]
  const told = (anchor: boolean) =>
    texts
      .filter((text) => (text.getAttribute('x') === String(margins.left - 6)) === anchor)
      .map(({ textContent }) => textContent)
      .join(' ')
  expect(`${told(true)} | ${told(false)}`).toBe(expected)
})
