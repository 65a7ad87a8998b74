import { meanOf } from '../../core/basics/corners'
import { announce } from '../../core/joints/announce'
import { redraw } from '../../core/joints/redraw'
import type { Feature, FeatureLabel } from '../../core/state/records'
import type { Layer } from '../../core/state/state'
import { toast } from '../../core/windows/messages'
import { pushUndo } from '../../mapview/undo/history'
import { screenToDem, stageSize, viewToLonLat } from '../../mapview/view/view'
import { type FeatureLayer, isFeatureLayer } from './feature-layer'

type Place = FeatureLabel['pts'][number]

const placesOf = ({ coords }: Feature): Place[] =>
  Array.from({ length: coords.length >> 1 }, (_, n) => [coords[2 * n], coords[2 * n + 1]])

/** Where the name of a feature stands: about one of its places when it is a line or several points. */
function standAt(feature: Feature, place: number): Pick<FeatureLabel, 'point' | 'pts'> {
  const places = placesOf(feature)
  if (feature.t === 'poly') return { point: true, pts: [meanOf(places)] }
  if (feature.t === 'point') return { point: true, pts: [places[place]] }
  const half = Math.min(14, Math.max(2, Math.round(0.28 * places.length)))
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

interface Candidate {
  index: number
  feature: Feature
  text: string
  /** How many longer pieces bear the same name. */
  turn: number
}

/** Named features, the longest piece of each name before the second of any. */
function candidatesOf({ feat, kindOn, itemOn, fLabels = [] }: FeatureLayer): Candidate[] {
  const taken = new Set(fLabels.map(({ text }) => text))
  const turns = new Map<string, number>()
  return feat.items
    .map((feature, index) => ({ feature, index, text: feature.name?.trim() ?? '' }))
    .filter(({ feature: { kind, t, coords }, index, text }) => {
      const isHidden = kindOn?.[kind] === false || itemOn?.[index] === false
      return text.length > 1 && !isHidden && !taken.has(text) && (t !== 'line' || coords.length > 4)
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

/** The place of a feature next to the middle of the map. */
function placeInView({ coords }: Feature): number {
  const [W, H] = stageSize()
  const middle = viewToLonLat(...screenToDem(W / 2, H / 2))
  if (!middle) return coords.length >> 2
  let best = 0
  let least = Infinity
  for (let n = 0; n + 1 < coords.length; n += 2) {
    const away = (coords[n] - middle[0]) ** 2 + (coords[n + 1] - middle[1]) ** 2
    if (away < least) [least, best] = [away, n >> 1]
  }
  return best
}

/** Names the most important features of a layer. */
export function nameAutomatically(layer: Layer | undefined) {
  if (!isFeatureLayer(layer)) return toast('请先选中一个要素图层', 2600)
  const chosen = choose(candidatesOf(layer))
  if (!chosen.length) {
    const lack = layer.fLabels?.length ? '其余要素没有名称' : '这批要素没有名称字段'
    return toast(`${lack}，请用「要素标注」手动点选命名`, 3600)
  }
  const names = chosen.map(({ index, feature, text }) => {
    const place = standAt(feature, placeInView(feature))
    return { text, kind: feature.kind, auto: true, itemIdx: index, ...place }
  })
  setNames(layer, [...(layer.fLabels ?? []), ...names])
  const count = names.length
  toast(`已自动标注 ${count} 个要素名称（重叠的自动省略，可再用「要素标注」手动补充）`)
}

/** Takes all names off a layer. */
export function clearNames(layer: Layer) {
  if (layer.fLabels?.length) setNames(layer, [])
  toast('已清除该要素图层的全部标注')
}
