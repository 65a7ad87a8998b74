import { settingsNow } from '../core/state/layers'
import type { WorkGrid } from '../core/state/records'
import { S } from '../core/state/state'
import { type HeightColours, schemeColours } from '../terrain/ground/height-colours'

/** How the 3D view looks, as its panel says. */
export interface Look {
  /** Vertical exaggeration; 1 shows true proportions. */
  exaggeration: number
  /** Contour lines that the terrain carries. */
  levels: number
  hasLines: boolean
  hasLabels: boolean
  /** Where the light comes from in degrees: clockwise from the north, and above the horizon. */
  azimuth: number
  elevation: number
  /** A light background for projectors and print; otherwise a dark one. */
  isLight: boolean
}

export const smoothingPasses = () => S.settings.d3Smooth

/** The colours of the relief, or those of the map. */
export function d3Colours(work: WorkGrid): HeightColours {
  const isSandbox = S.settings.d3Palette === 'sandbox'
  return schemeColours(work, isSandbox ? 'sandbox' : settingsNow().colorScheme)
}

export function lookNow(): Look {
  const { d3CtLevels, d3Contour, d3CtLabels, d3Az, d3El, d3Bg } = S.settings
  return {
    exaggeration: settingsNow().d3Exag,
    levels: d3CtLevels,
    hasLines: d3Contour,
    hasLabels: d3CtLabels,
    azimuth: d3Az,
    elevation: d3El,
    isLight: d3Bg === 'light',
  }
}
