import { ST } from './state'

/** Colours of the lines, on the map and in its legend. */
export const STEP_COLOR = '#b02a5b'
export const HU_COLOR = '#00e5ff'

const ISOHYET_COLOR: Record<number, string> = {
  200: '#d1452f',
  400: '#e2871c',
  800: '#1f9d63',
  1600: '#1d6fd1',
}

/** On the map of the climate all of them are magenta: its ground has the other colours. */
export const isohyetColor = (mm: number) => (ST.topic === 'climate' ? '#a8206b' : ISOHYET_COLOR[mm])
