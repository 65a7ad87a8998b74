import { multiples, roundStep } from '../../core/basics/round-steps'

interface Axis {
  low: number
  high: number
  /** Heights of the lines, lowest first. */
  ticks: number[]
  /** Digits after the point that tell the lines apart. */
  digits: number
}

/** An axis from zero, or from below the lowest value, to above the highest. */
export function axisFor(values: number[]): Axis {
  const lowest = Math.min(0, ...values)
  const highest = Math.max(0, ...values) || (lowest ? 0 : 1)
  const step = roundStep(highest - lowest, 4)
  const from = Math.floor(lowest / step + 1e-9)
  const to = Math.max(from + 1, Math.ceil(highest / step - 1e-9))
  const ticks = multiples(from * step, to * step, step)
  const digits = [0, 1, 2, 3, 4, 5].find((count) => {
    return Math.abs(step - Number(step.toFixed(count))) < step * 1e-6
  })
  return { low: from * step, high: to * step, ticks, digits: digits ?? 6 }
}
