import { keptRecord } from '../basics/keep'

/**
 * The outside services, each at an address that is a setting. `{s}` stands for the number of a
 * tile host. The published addresses serve an ordinary machine; a school with services of its own
 * stores others under the key below, as a JSON object with the same names.
 */
const PUBLIC_SERVICES = {
  /** Terrarium-encoded terrain tiles, below `/elevation-tiles-prod/terrarium`. */
  terrain: 'https://s3.amazonaws.com',
  /** Administrative boundaries, below `/areas_v3/bound`. */
  boundaries: 'https://geo.datav.aliyun.com',
  /** Raster tiles in GCJ-02, below `/appmaptile`: street maps, satellite pictures, overlays. */
  streetTiles: 'https://wprd0{s}.is.autonavi.com',
  satelliteTiles: 'https://webst0{s}.is.autonavi.com',
  overlayTiles: 'https://wprd0{s}.is.autonavi.com',
  /** Geographic features, from several servers: their addresses, split by blanks. */
  features: [
    'https://overpass-api.de/api/interpreter',
    'https://overpass.private.coffee/api/interpreter',
    'https://maps.mail.ru/osm/tools/overpass/api/interpreter',
  ].join(' '),
  /** Places by name, below `/api/`. */
  places: 'https://photon.komoot.io',
  /** A school's own atlas page, in place of the built-in one; may be relative to the document. */
  atlasPage: '',
}

export type Service = keyof typeof PUBLIC_SERVICES

export const SERVICES_KEY = 'tolvane.services.v1'

/** The address of a service, without a slash at its end. */
export function serviceAddress(service: Service): string {
  const own = keptRecord<Record<Service, string>>(SERVICES_KEY)[service]
  return (typeof own === 'string' && own ? own : PUBLIC_SERVICES[service]).replace(/\/+$/, '')
}
