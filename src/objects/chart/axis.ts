interface Axis {
  low: number
  high: number
  /** Heights of the lines, lowest first. */
  ticks: number[]
  /** Digits after the point that tell the lines apart. */
  digits: number
}

const STEPS = [1, 2, 2.5, 5, 10]

/** A round number so that four or five steps span the range. */
function roundStep(range: number): number {
  const size = 10 ** Math.floor(Math.log10(range / 4))
  return STEPS.find((step) => step * size * 4 >= range * 0.999)! * size
}

/** An axis from zero, or from below the lowest value, to above the highest. */
export function axisFor(values: number[]): Axis {
  const lowest = Math.min(0, ...values)
  const highest = Math.max(0, ...values) || (lowest ? 0 : 1)
  const step = roundStep(highest - lowest)
  const from = Math.floor(lowest / step + 1e-9)
  const to = Math.max(from + 1, Math.ceil(highest / step - 1e-9))
  const ticks = Array.from({ length: to - from + 1 }, (_, at) => (from + at) * step)
  const digits = [0, 1, 2, 3, 4, 5].find((count) => {
    return Math.abs(step - Number(step.toFixed(count))) < step * 1e-6
  })
  return { low: from * step, high: to * step, ticks, digits: digits ?? 6 }
}
