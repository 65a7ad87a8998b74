import { gridStats } from '../../core/state/grid-stats'
import type { WorkGrid } from '../../core/state/records'
import type { LayerSettings } from '../../core/state/settings'
import { middleHeights } from '../contours/contours'
import { knownScheme, type Ramp, type Rgb, rampColor, SEA_STOPS, schemeStops } from './schemes'

/** Colours between two heights in metres. Ground beyond them has those of the ends. */
export interface Spread {
  low: number
  high: number
  ramp: Ramp
}

/** The colours of ground up to 0 m and of ground above: one and the same spread, unless blue is sea. */
export interface HeightColours {
  sea: Spread
  land: Spread
}

/** Whether the colours tell sea from land. */
export const hasShore = ({ sea, land }: HeightColours) => sea !== land

export function colourAt({ sea, land }: HeightColours, height: number): Rgb {
  const { low, high, ramp } = height <= 0 ? sea : land
  return rampColor(ramp, (height - low) / (high - low || 1))
}

/** The heights between which colours spread: the middle ones, or all around an island in a flat sea. */
export function colouredHeights(work: WorkGrid): [low: number, high: number] {
  const [low, high] = middleHeights(work)
  return low < high ? [low, high] : [work.min, work.max]
}

/** One ramp for all heights. */
function evenColours(work: WorkGrid, ramp: Ramp): HeightColours {
  const [low, high] = colouredHeights(work)
  const spread = { low, high, ramp }
  return { sea: spread, land: spread }
}

/** Some stops of a ramp as one of their own. */
function stretch(stops: Ramp): Ramp {
  const [[from], [to]] = [stops[0], stops.at(-1)!]
  return stops.map(([position, color]) => [(position - from) / (to - from), color])
}

/** How deep the sea of a terrain is and how high its land, but for the last hundredth of each. */
const reaches = new WeakMap<WorkGrid, [depth: number, height: number]>()

function reachOf(work: WorkGrid): [depth: number, height: number] {
  let reach = reaches.get(work)
  if (!reach) {
    const data = work.data!
    const [sea, land] = [0, 0].map(() => new Float32Array(data.length).fill(Number.NaN))
    for (let n = 0; n < data.length; n++) (data[n] <= 0 ? sea : land)[n] = data[n]
    reach = [gridStats(sea).p1 ?? 0, gridStats(land).p99 ?? 0]
    reaches.set(work, reach)
  }
  return reach
}

/** Sea that is less deep than this share of the land's height has no floor worth colours. */
const NOISE = 0.01

/** The colours that a scheme gives to the heights of a terrain. */
export function schemeColours(work: WorkGrid, scheme: string): HeightColours {
  const name = knownScheme(scheme)
  const stops = schemeStops(name)
  const wet = SEA_STOPS[name]
  if (!wet) return evenColours(work, stops)
  const [sea, land] = [stretch(stops.slice(0, wet)), stretch(stops.slice(wet))]
  if (work.min > 0) return evenColours(work, land)
  if (work.max <= 0 && work.min < 0) return evenColours(work, sea)
  const [depth, height] = reachOf(work)
  // A sea without a floor is as light as along a coast, also where noise roughens it.
  const shallow = sea.at(-1)![1]
  const hasFloor = depth < -height * NOISE
  const water: Ramp = hasFloor ? sea : sea.map(([position]) => [position, shallow])
  return { sea: { low: depth, high: 0, ramp: water }, land: { low: 0, high: height, ramp: land } }
}

/** Brightness of the lowest and the highest ground where it has no other colours. */
const GREYS: Ramp = [25, 240].map((grey, position) => [position, [grey, grey, grey]])

/** The colours that heights have on the map; nothing where all ground has the same. */
export function mapColours(work: WorkGrid, settings: LayerSettings): HeightColours | undefined {
  const { baseMode, colorScheme } = settings
  if (baseMode === 'shade' || baseMode === 'none') return undefined
  return baseMode === 'gray' ? evenColours(work, GREYS) : schemeColours(work, colorScheme)
}
