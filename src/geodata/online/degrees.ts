const NUMBER = '(\\d+(?:\\.\\d+)?)'
const HEMISPHERE = '(?:([EWNS东西北南])[经纬]?)?'
const SECONDS = `${NUMBER}(?:′′|''|["”“秒])?`
const MINUTES = `${NUMBER}(?:[′'’‘分]?|[′'’‘分: ]${SECONDS})`
const DEGREES = `${NUMBER}(?:[°度]?|[°度: ]${MINUTES})`

/** Degrees, minutes and seconds; the name of the hemisphere stands before or after them. */
const PLACE = new RegExp(`^${HEMISPHERE}${DEGREES}${HEMISPHERE}$`, 'i')

/** Plain numbers, also as spreadsheets shorten them: 1.165E+02. */
const PLAIN = /^[+-]?(\d+\.?\d*|\.\d+)(e[+-]?\d+)?$/i

const LETTERS: Record<string, string> = { 东: 'E', 西: 'W', 北: 'N', 南: 'S' }

/** One way of writing for signs that look alike; blanks stay only between numbers. */
const plainSigns = (text: string) =>
  text
    .replace(/[º˚]/g, '°')
    .replace(/[−–]/g, '-')
    .normalize('NFKC')
    .trim()
    .replace(/\s+/g, ' ')
    .replace(/(?<!\d) | (?!\d)/g, '')

/**
 * The degrees that a text such as `116°58′40″`, `东经118度3分` or `E117.104` means; west and south are
 * negative. Nothing when any sign of it isn't understood, or it names the other axis.
 */
export function readDegrees(text: string, axis: 'lon' | 'lat'): number | undefined {
  const plain = plainSigns(text)
  if (PLAIN.test(plain)) return Number(plain)
  const isMinus = plain.startsWith('-')
  const [, before, degrees, minutes = '', seconds = '', after] =
    PLACE.exec(isMinus ? plain.slice(1) : plain) ?? []
  if (!degrees || (before && after)) return undefined
  const name = (before ?? after ?? '').toUpperCase()
  const letter = LETTERS[name] ?? name
  const isOfAxis = !letter || (!isMinus && (axis === 'lon' ? 'EW' : 'NS').includes(letter))
  // Only the last of the three can have decimals.
  const isWhole = !(minutes && degrees.includes('.')) && !(seconds && minutes.includes('.'))
  const [m, s] = [Number(minutes), Number(seconds)]
  if (!isOfAxis || !isWhole || m >= 60 || s >= 60) return undefined
  const value = Number(degrees) + m / 60 + s / 3600
  return isMinus || letter === 'W' || letter === 'S' ? -value : value
}
