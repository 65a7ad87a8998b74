const DIGITS = [1, 2, 2.5, 5, 10]

/** The least round number of which so many span the range. */
export function roundStep(range: number, most: number): number {
  const size = 10 ** Math.floor(Math.log10(range / most))
  return DIGITS.find((digit) => digit * size * most >= range * 0.999)! * size
}

/** The multiples of a step from one value to another, lowest first. */
export function multiples(low: number, high: number, step: number): number[] {
  const first = Math.ceil(low / step - 1e-9)
  const count = Math.floor(high / step + 1e-9) - first + 1
  return Array.from({ length: Math.max(0, count) }, (_, i) => (first + i) * step)
}
