import { meanOf } from '../../core/basics/corners'
import { turnTo } from '../../core/basics/geodesy'
import { clamp } from '../../core/basics/numbers'
import { announce } from '../../core/joints/announce'
import { redraw } from '../../core/joints/redraw'
import type { Feature, FeatureLabel } from '../../core/state/records'
import { type Layer, S } from '../../core/state/state'
import { toast } from '../../core/windows/messages'
import { pushUndo } from '../../mapview/undo/history'
import { screenToDem, stageSize, viewToLonLat } from '../../mapview/view/view'
import { placeFilter } from './clip'
import { isStanding } from './draw-names'
import { type FeatureLayer, isFeatureLayer } from './feature-layer'
import { isOn } from './tiles'

type Place = FeatureLabel['pts'][number]

const placesOf = ({ coords }: Feature): Place[] =>
  Array.from({ length: coords.length >> 1 }, (_, n) => [coords[2 * n], coords[2 * n + 1]])

type Stand = Pick<FeatureLabel, 'point' | 'pts'>

/** Where the name of a feature stands: about one of its places when it is a line or several points. */
function standAt(feature: Feature, place: number): Stand {
  const places = placesOf(feature)
  if (feature.t === 'poly') return { point: true, pts: [meanOf(places)] }
  if (feature.t === 'point') return { point: true, pts: [places[place]] }
  const most = Math.min(14, Math.max(2, Math.round(0.28 * places.length)))
  // The place stays in the middle, unless the line ends there.
  const half = clamp(Math.min(place, places.length - 1 - place), 1, most)
  return { pts: places.slice(Math.max(0, place - half), place + half + 1) }
}

/** Replaces the names of a layer as one undo step. */
export function setNames(layer: Layer, names: FeatureLabel[]) {
  pushUndo(layer)
  layer.fLabels = names
  announce('layers')
  redraw()
}

/** Names a feature by hand, at one of its places. */
export function addName(layer: FeatureLayer, index: number, text: string, place: number) {
  const feature = layer.feat.items[index]
  const { kind } = feature
  const name = { text, kind, manual: true, itemIdx: index, ...standAt(feature, place) }
  setNames(layer, [...(layer.fLabels ?? []), name])
}

/** Lower comes first. */
const PRIORITY = ['admin', 'river', 'high', 'water', 'rail', 'road', 'cityroad']

function priority(kind: string): number {
  const at = PRIORITY.indexOf(kind)
  return at < 0 ? PRIORITY.length : at
}

function middleOfMap(): Place | null {
  const [W, H] = stageSize()
  return viewToLonLat(...screenToDem(W / 2, H / 2))
}

/** Where the name of a feature is seen, as near to the middle of the map as it can be. */
function shownStand(
  feature: Feature,
  isShown: (place: Place) => boolean,
  middle: Place | null,
): Stand | undefined {
  const places = placesOf(feature)
  if (feature.t === 'poly') {
    const stand = standAt(feature, 0)
    const seen = places.filter(isShown)
    if (isShown(stand.pts[0]) || !seen.length) return isShown(stand.pts[0]) ? stand : undefined
    return { point: true, pts: [meanOf(seen)] }
  }
  const [lon, y] = middle ?? places[places.length >> 1]
  const x = lon + turnTo(lon, places[0][0])
  // A line has its name about one of its bends.
  const ends = feature.t === 'line' ? 1 : 0
  let best: number | undefined
  let least = Infinity
  for (let n = ends; n < places.length - ends; n++) {
    const away = (places[n][0] - x) ** 2 + (places[n][1] - y) ** 2
    if (away < least && isShown(places[n])) [least, best] = [away, n]
  }
  return best === undefined ? undefined : standAt(feature, best)
}

interface Candidate {
  index: number
  feature: Feature
  text: string
  stand: Stand
  /** How many longer pieces bear the same name. */
  turn: number
}

/** Named features that the layer shows, the longest piece of each name before the second of any. */
function candidatesOf(layer: FeatureLayer): Candidate[] {
  const taken = new Set(layer.fLabels?.map(({ text }) => text))
  const turns = new Map<string, number>()
  const isShown = placeFilter(layer)
  const middle = middleOfMap()
  return layer.feat.items
    .flatMap((feature, index) => {
      const text = feature.name?.trim() ?? ''
      const { kind, t, coords } = feature
      const isShort = t === 'line' && coords.length <= 4
      if (text.length < 2 || isShort || taken.has(text) || !isOn(layer, kind, index)) return []
      const stand = shownStand(feature, isShown, middle)
      return stand ? [{ feature, index, text, stand }] : []
    })
    .sort((a, b) => b.feature.coords.length - a.feature.coords.length)
    .map((candidate) => {
      const key = `${candidate.feature.kind} ${candidate.text}`
      const turn = turns.get(key) ?? 0
      turns.set(key, turn + 1)
      return { ...candidate, turn }
    })
    .sort((a, b) => priority(a.feature.kind) - priority(b.feature.kind) || a.turn - b.turn)
}

/** Each kind gets as many names as the others, as far as it has them. */
function choose(candidates: Candidate[]): Candidate[] {
  const kinds = new Set(candidates.map(({ feature }) => feature.kind)).size
  const each = Math.max(3, Math.round(18 / kinds))
  const counts = new Map<string, number>()
  return candidates.filter(({ feature: { kind } }) => {
    const count = (counts.get(kind) ?? 0) + 1
    counts.set(kind, count)
    return count <= each
  })
}

/** Names the most important features of a layer. */
export function nameAutomatically(layer: Layer | undefined) {
  if (!isFeatureLayer(layer)) return toast('请先选中一个要素图层', 2600)
  const chosen = choose(candidatesOf(layer))
  if (!chosen.length) {
    const lack = layer.fLabels?.length ? '其余要素没有名称' : '这批要素没有名称字段'
    return toast(`${lack}，请用「要素标注」手动点选命名`, 3600)
  }
  const names = chosen.map(({ index, feature: { kind }, text, stand }) => {
    return { text, kind, auto: true, itemIdx: index, ...stand }
  })
  setNames(layer, [...(layer.fLabels ?? []), ...names])
  const count = S.view3d ? names.length : names.filter(isStanding).length
  toast(`已自动标注 ${count} 个要素名称（重叠的自动省略，可再用「要素标注」手动补充）`)
}

/** Takes all names off a layer. */
export function clearNames(layer: Layer) {
  if (layer.fLabels?.length) setNames(layer, [])
  toast('已清除该要素图层的全部标注')
}
