import { FONT } from '../../mapview/marks/style'

/** How the name of a feature is written; sizes in pixels on screen. */
interface NameStyle {
  size: number
  weight: number
  color: string
  isItalic?: boolean
}

const POINT = { size: 10, weight: 600 }
const WATER = { color: '#1e6195', weight: 500, isItalic: true }

const STYLES: Record<string, NameStyle> = {
  high: { size: 12, weight: 700, color: '#96470e' },
  road: { size: 11, weight: 600, color: '#7d5a10' },
  cityroad: { size: 9.5, weight: 500, color: '#5c6673' },
  rail: { size: 10.5, weight: 600, color: '#39414f' },
  river: { size: 11, ...WATER },
  water: { size: 11.5, ...WATER },
  admin: { size: 13, weight: 700, color: '#4a3140' },
  school: { ...POINT, color: '#24568c' },
  tea: { ...POINT, color: '#8e2660' },
  hospital: { ...POINT, color: '#8c2020' },
  shop: { ...POINT, color: '#20573b' },
}

const OTHER: NameStyle = { size: 10.5, weight: 600, color: '#5f3a22' }

export const nameStyle = (kind: string) => STYLES[kind] ?? OTHER

/** Space after each letter, as a share of the letters' size. */
export const SPACING = 0.216

const pen = document.createElement('canvas').getContext('2d')!
const widths = new Map<string, number>()

/** How far the next letter stands, for letters of size 1. */
export function advance(letter: string, weight: number): number {
  const key = letter + weight
  const known = widths.get(key)
  if (known) return known
  pen.font = `${weight} 100px ${FONT}`
  const width = pen.measureText(letter).width / 100 + SPACING
  widths.set(key, width)
  return width
}
