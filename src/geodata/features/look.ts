import type { Feature } from '../../core/state/records'
import { KINDS, type KindStyle } from './kinds'

/** One of the lines or areas that a kind of features is drawn with, lowest first. */
export interface Stroke {
  color: string
  /** Pixels on screen. */
  width: number
  opacity?: number
  fill?: string
  cap?: 'butt'
  dash?: string
}

/** A white sign on a point, in pixels about its middle. */
const SIGNS: Partial<Record<NonNullable<KindStyle['shape']>, string[]>> = {
  cross: [
    '-2.6 -.7',
    '2.6 -.7',
    '2.6 .7',
    '-2.6 .7',
    '',
    '-.7 -2.6',
    '.7 -2.6',
    '.7 2.6',
    '-.7 2.6',
  ],
  school: ['-2.6 1.4', '0 -2.2', '2.6 1.4'],
  cup: ['-2.4 -1.6', '2.4 -1.6', '1.6 2.2', '-1.6 2.2'],
}

/** Corners of the sign on points of this kind; an empty place begins another part of it. */
export const signOf = (kind: string): string[] | undefined => SIGNS[KINDS[kind]?.shape ?? 'pin']

function pointStrokes({ color = '#d94f2b', shape }: Partial<KindStyle>): Stroke[] {
  const disc: Stroke[] = [
    { color: '#fff', width: 9.9 },
    { color, width: 6.9 },
  ]
  return shape === 'dot' ? [...disc, { color: '#fff', width: 3.2 }] : disc
}

/** How features of a kind are drawn. */
export function strokesOf(kind: string, t: Feature['t']): Stroke[] {
  const style: Partial<KindStyle> = KINDS[kind] ?? {}
  if (t === 'point') return pointStrokes(style)
  if (t === 'poly') {
    const { color = '#2b7fb8', width = 1, fill = 'rgba(95,168,216,.5)' } = style
    return [{ color, width, fill, opacity: 0.95 }]
  }
  if (kind === 'rail') {
    const { width = 2 } = style
    return [
      { color: '#20262f', width: width + 1.6, cap: 'butt', opacity: 0.95 },
      { color: '#fff', width: width * 0.62, cap: 'butt', dash: '5 5' },
    ]
  }
  const { color = '#666', width = 1.4, dash } = style
  return [
    { color: '#fff', width: width + 1.8, opacity: 0.77 },
    { color, width, dash, opacity: 0.98 },
  ]
}
