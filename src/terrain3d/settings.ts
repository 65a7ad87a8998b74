import { clamp, readNumber } from '../core/basics/numbers'
import { isTicked, readControl } from '../core/markup/controls'
import { knownScheme, type Ramp, schemeStops } from '../terrain/relief/schemes'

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
  palette: Ramp
  /** A light background for projectors and print; otherwise a dark one. */
  isLight: boolean
}

const value = (id: string) => {
  const held = readControl(id)
  return held === undefined ? undefined : String(held)
}

export function smoothingPasses(): number {
  return Math.trunc(readNumber(value('d3Smooth') ?? 3) ?? 0)
}

/** The colours of the relief, or those of the map. */
function d3Stops(): Ramp {
  const isSandbox = (value('d3Palette') ?? 'sandbox') === 'sandbox'
  return schemeStops(isSandbox ? 'sandbox' : knownScheme(value('colorScheme') ?? ''))
}

export function lookNow(): Look {
  return {
    exaggeration: readNumber(value('d3Exag')) || 4,
    levels: clamp(Math.trunc(readNumber(value('d3CtLevels')) ?? 5), 3, 8),
    hasLines: isTicked('d3Contour'),
    hasLabels: isTicked('d3CtLabels'),
    azimuth: readNumber(value('d3Az')) ?? 315,
    elevation: readNumber(value('d3El')) ?? 46,
    palette: d3Stops(),
    isLight: value('d3Bg') === 'light',
  }
}
