import { type Service, serviceAddress } from '../../core/outside/services'
import { settingsNow } from '../../core/state/layers'

/** Where each kind of tile comes from. Overlays are transparent and lie on satellite pictures. */
const BM_URL = {
  street: ['streetTiles', 'lang=zh_cn&size=1&scale=1&style=8'],
  /** The street map without names. */
  street7: ['streetTiles', 'lang=zh_cn&size=1&scale=1&style=7'],
  sat: ['satelliteTiles', 'style=6'],
  road: ['overlayTiles', 'lang=zh_cn&size=1&scl=1&style=8&ltype=11'],
  label: ['overlayTiles', 'lang=zh_cn&size=1&scl=1&style=8&ltype=12'],
} as const satisfies Record<string, [Service, string]>

export type TileKind = keyof typeof BM_URL

/** The address of a map tile. `x` lies within the world's columns. */
export function tileURL(kind: TileKind, x: number, y: number, z: number): string {
  const [service, look] = BM_URL[kind]
  const host = serviceAddress(service).replace('{s}', String(((x + y) % 4) + 1))
  return `${host}/appmaptile?${look}&x=${x}&y=${y}&z=${z}`
}

/** The kind of tile that a style is made of: the street map has a form without names. */
function mainKind(style: string): TileKind {
  if (style === 'sat') return 'sat'
  return settingsNow().bmLabelOn ? 'street' : 'street7'
}

/** The kinds that lie over each other in a style, lowest first. */
export function kindsOf(style: string): TileKind[] {
  const kinds = [mainKind(style)]
  if (style === 'sat' && settingsNow().bmRoadOn) kinds.push('road')
  if (style === 'sat' && settingsNow().bmLabelOn) kinds.push('label')
  return kinds
}
