import type { Box4 } from './country'

export type Topic = 'pop' | 'climate' | 'relief'
type Group = Topic | 'common'

/** A layer of the map, as the panel lists it. */
interface AtlasLayer {
  label: string
  group: Group
  /** Whether it is ticked at first. */
  on: boolean
}

/** In the order of the panel. */
export const LAYER_DEF = {
  prov: { label: '省界', group: 'common', on: true },
  name: { label: '省名标签', group: 'common', on: true },
  popOn: { label: '人口分布（分级着色）', group: 'pop', on: true },
  hui: { label: '胡焕庸线', group: 'pop', on: true },
  city: { label: '前十人口城市', group: 'pop', on: true },
  band: { label: '年降水量色带', group: 'climate', on: false },
  iso: { label: '年等降水量线', group: 'climate', on: false },
  elev: { label: '高程色带', group: 'relief', on: true },
  step: { label: '三级阶梯界线', group: 'relief', on: true },
  units: { label: '地形单元', group: 'relief', on: true },
} as const satisfies Record<string, AtlasLayer>

export type LayerKey = keyof typeof LAYER_DEF

export const LAYER_KEYS = Object.keys(LAYER_DEF) as LayerKey[]

export const TOPIC_NAME: Record<Topic, string> = {
  pop: '人口分布',
  climate: '气候',
  relief: '地形地势',
}

export const TOPICS = Object.keys(TOPIC_NAME) as Topic[]

/** What the user chose: the topic, and a tick for each layer. It lasts as long as the program runs. */
type AtlasState = Record<LayerKey, boolean> & {
  topic: Topic
  /** A group that is off keeps the ticks of its layers. */
  topicOn: Record<Topic, boolean>
  /** The user has set the tick, so that topics leave it alone. */
  _bandTouched: boolean
  _nameTouched: boolean
}

const firstTicks = Object.fromEntries(LAYER_KEYS.map((key) => [key, LAYER_DEF[key].on]))

export const ST: AtlasState = {
  ...(firstTicks as Record<LayerKey, boolean>),
  topic: 'pop',
  topicOn: { pop: true, climate: false, relief: false },
  _bandTouched: false,
  _nameTouched: false,
}

/** What part of the map is shown: a box in kilometres, and the province that is shown by itself. */
export const V: { cur?: Box4; drilled: string } = { drilled: '' }

/** Whether a layer is ticked and its group on. */
function isOn(key: LayerKey): boolean {
  const group: Group = LAYER_DEF[key].group
  return ST[key] && (group === 'common' || ST.topicOn[group])
}

/**
 * Whether a layer is seen on the map of the country: painting, title and legend go by it. Of the
 * colours, those of the population hide the heights, and the heights the precipitation. Population
 * and precipitation show through each other.
 */
export function isSeen(key: LayerKey): boolean {
  if (V.drilled || !isOn(key)) return false
  if (key === 'elev') return !isOn('popOn')
  return key !== 'band' || !isOn('elev')
}

/** Turns to a topic: its group alone is on, with what belongs to its map. */
export function chooseTopic(topic: Topic) {
  ST.topic = topic
  for (const other of TOPICS) ST.topicOn[other] = other === topic
  if (topic === 'climate' && !ST._bandTouched) ST.band = ST.iso = true
  // The terrain units take the room of the names.
  if (!ST._nameTouched) ST.name = topic !== 'relief'
}

export function tickLayer(key: LayerKey, on: boolean) {
  ST[key] = on
  if (key === 'band') ST._bandTouched = true
  if (key === 'name') ST._nameTouched = true
}
