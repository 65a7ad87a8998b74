import { expect, test } from 'vitest'
import { gridStats } from './grid-stats'

test('heights are told by their ends, their mean and their middle 98 %', () => {
  // From 100 m to 1,099 m, in no order, and two that are missing.
  const heights = Array.from({ length: 1000 }, (_, n) => 100 + ((n * 617) % 1000))
  const { min, max, mean, valid, invalid, p1, p99 } = gridStats(
    Float32Array.from([...heights, -5, Number.NaN]),
    -5,
  )
  expect([min, max, mean, valid, invalid]).toEqual([100, 1099, 599.5, 1000, 2])
  expect([Math.abs(p1! - 110) < 5, Math.abs(p99! - 1089) < 5]).toEqual([true, true])
  // Missing ones may have a height that others could have.
  const marked = [...heights.filter((height) => height !== 101), ...Array(300).fill(101)]
  expect(Math.abs(gridStats(Float32Array.from(marked), 101).p1! - 110)).toBeLessThan(5)
})
