/** How a kind of features looks. */
export interface KindStyle {
  color: string
  /** Pixels on screen. */
  width?: number
  fill?: string
  dash?: string
  /** The white sign on a point. */
  shape?: 'pin' | 'school' | 'cup' | 'cross' | 'dot'
}

/** What the tags of a feature must be: a value, one that fits a pattern, or none that does. */
export type Filter = Record<string, string | RegExp | { not: RegExp }>

interface Kind extends KindStyle {
  name: string
  t: 'line' | 'poly' | 'point'
  /** Natural or human geography. */
  cat?: 'nat' | 'hum'
  /** The feature servers find it by any of these. */
  filters?: Filter[]
  /** Its outlines may be put together from several ways. */
  rel?: true
}

/** Waterways that are water, without docks, locks and weirs. */
const WATERWAY = /^(river|stream|canal|drain|ditch|brook|wadi|tidal_channel|fairway)$/

/** Water whose surface is that of a river. */
const FLOWING = /^(river|canal|stream|ditch)$/

/** Every kind of features, in the order of legends. */
export const KINDS: Record<string, Kind> = {
  river: {
    name: '河流 / 溪流 / 渠道',
    t: 'line',
    color: '#3b8ec4',
    width: 1.7,
    cat: 'nat',
    filters: [{ waterway: WATERWAY }],
  },
  water: {
    name: '湖泊 / 水库',
    t: 'poly',
    color: '#2b7fb8',
    width: 1,
    fill: 'rgba(95,168,216,.55)',
    cat: 'nat',
    filters: [{ natural: 'water', water: { not: FLOWING } }, { landuse: 'reservoir' }],
    rel: true,
  },
  wetland: {
    name: '湿地',
    t: 'poly',
    color: '#4e9e6a',
    width: 1,
    fill: 'rgba(110,180,140,.45)',
    cat: 'nat',
    filters: [{ natural: 'wetland' }],
    rel: true,
  },
  riverbank: {
    name: '河道面',
    t: 'poly',
    color: '#3f96c9',
    width: 1,
    fill: 'rgba(80,150,200,.42)',
    cat: 'nat',
    filters: [{ natural: 'water', water: FLOWING }, { waterway: 'riverbank' }],
    rel: true,
  },
  high: {
    name: '高速公路',
    t: 'line',
    color: '#e8743b',
    width: 2.6,
    cat: 'hum',
    filters: [{ highway: /^(motorway|motorway_link)$/ }],
  },
  road: {
    name: '国省干道',
    t: 'line',
    color: '#e5a83c',
    width: 1.8,
    cat: 'hum',
    filters: [{ highway: /^(trunk|trunk_link|primary|primary_link|secondary|secondary_link)$/ }],
  },
  cityroad: {
    name: '城市道路',
    t: 'line',
    color: '#c9ced6',
    width: 1,
    cat: 'hum',
    filters: [{ highway: /^(tertiary|tertiary_link|residential|unclassified)$/ }],
  },
  rail: {
    name: '铁路',
    t: 'line',
    color: '#4a5262',
    width: 1.6,
    dash: '7 4',
    cat: 'hum',
    filters: [{ railway: /^(rail|light_rail|subway)$/ }],
  },
  poi: { name: '兴趣点', t: 'point', color: '#d94f2b', shape: 'pin' },
  school: { name: '学校', t: 'point', color: '#2b6cb0', shape: 'school' },
  tea: { name: '奶茶店', t: 'point', color: '#b83280', shape: 'cup' },
  hospital: { name: '医院', t: 'point', color: '#c53030', shape: 'cross' },
  shop: { name: '商店', t: 'point', color: '#2f855a', shape: 'pin' },
  custom: { name: '自定义点', t: 'point', color: '#4a5568', shape: 'dot' },
  admin: {
    name: '行政区边界',
    t: 'poly',
    color: '#c0392b',
    width: 1.6,
    fill: 'rgba(192,57,43,.06)',
  },
}

export const kindName = (kind: string) => KINDS[kind]?.name ?? kind

/** Whose tags decide where those of several kinds are there. */
const ORDER = ['high', 'road', 'cityroad', 'rail', 'riverbank', 'water', 'wetland', 'river']

type Tags = Record<string, string>

const fits = (tags: Tags, filter: Filter) =>
  Object.entries(filter).every(([tag, wanted]) => {
    const value = tags[tag] ?? ''
    if (typeof wanted === 'string') return value === wanted
    return wanted instanceof RegExp ? wanted.test(value) : !wanted.not.test(value)
  })

/** The kind of an element by its tags; nothing for what isn't shown. */
export const classify = (tags: Tags = {}) =>
  ORDER.find((kind) => KINDS[kind].filters!.some((filter) => fits(tags, filter)))
