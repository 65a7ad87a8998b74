export function clamp(value: number, low: number, high: number): number {
  if (value < low) return low
  return Math.min(value, high)
}

export function lerp(a: number, b: number, t: number): number {
  return a + (b - a) * t
}

/** The number at the start of a text; `undefined` when there is none. */
export function readNumber(text: unknown): number | undefined {
  const value = Number.parseFloat(String(text ?? ''))
  return Number.isFinite(value) ? value : undefined
}

const formats = new Map<number, Intl.NumberFormat>()

function formatWith(digits: number): Intl.NumberFormat {
  let format = formats.get(digits)
  if (!format) {
    format = new Intl.NumberFormat('zh-CN', {
      minimumFractionDigits: digits,
      maximumFractionDigits: digits,
      // What rounds to zero has no minus.
      signDisplay: 'negative',
    })
    formats.set(digits, format)
  }
  return format
}

/** A number with exactly `digits` decimals, grouped by three; a dash when there is none. */
export function fmt(value: number | null | undefined, digits = 1): string {
  return Number.isFinite(value) ? formatWith(digits).format(value as number) : '—'
}

const decimalsOf = (step: number) => (String(+step.toFixed(3)).split('.')[1] ?? '').length

/** A level or an interval with the decimals that the steps have, so that it names its own line. */
export function fmtStep(value: number | null | undefined, ...steps: number[]): string {
  return fmt(value, Math.max(...steps.map(decimalsOf)))
}

/** A whole number, rounded half up and grouped by three; a dash when there is none. */
export function fmtInt(value: number | null | undefined): string {
  if (!Number.isFinite(value)) return '—'
  return formatWith(0).format(Math.round(value as number))
}

/** The same number as school maps write it: 1000, and not 1,000 as in texts. */
export const ungrouped = (number: string) => number.replaceAll(',', '')

/** A height or a length in whole metres. */
export const inMetres = (metres: number) => `${fmt(metres, 0)} m`

/** How far apart two values lie as they are told, with so many decimals: pupils work it out again. */
export function toldDifference(high: number, low: number, digits = 0): number {
  const told = (value: number) => Math.round(value * 10 ** digits)
  return (told(high) - told(low)) / 10 ** digits
}

/** A span of time as minutes and seconds, "75:03"; minutes go on beyond the hour. */
export function spanText(seconds: number): string {
  const whole = Math.max(0, Math.round(seconds))
  const two = (value: number) => String(value).padStart(2, '0')
  return `${two(Math.floor(whole / 60))}:${two(whole % 60)}`
}
