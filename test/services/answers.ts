import { allAreas, areaByCode, asGeoJSON, COUNTRY, outline, partsOf } from './areas'
import { type Bounds, type Feature, featuresIn } from './land'
import { type MapKind, mapTile, terrainTile } from './pictures'

export interface Answer {
  status: number
  type: string
  body: string | Buffer
}

export interface Question {
  method: string
  url: URL
  headers: Record<string, string | string[] | undefined>
  body: string
}

const json = (value: unknown): Answer => ({
  status: 200,
  type: 'application/json; charset=utf-8',
  body: JSON.stringify(value),
})
const refusal = (status: number, body = ''): Answer => ({ status, type: 'text/plain', body })
const picture = (body: Buffer): Answer => ({ status: 200, type: 'image/png', body })

async function terrain({ url }: Question): Promise<Answer | undefined> {
  const address = /^\/elevation-tiles-prod\/terrarium\/(\d+)\/(\d+)\/(\d+)\.png$/.exec(url.pathname)
  if (!address) return undefined
  const [z, x, y] = address.slice(1).map(Number)
  return x < 2 ** z && y < 2 ** z ? picture(await terrainTile(z, x, y)) : refusal(404)
}

/** What stands behind the provinces: the line in the South China Sea. */
const SEA_LINE = {
  type: 'Feature',
  properties: { adcode: '100000_JD', name: '', parent: null },
  geometry: {
    type: 'MultiPolygon',
    coordinates: [[outline({ west: 119.5, east: 119.6, south: 15, north: 16 })]],
  },
}

/** Like the real service, this one turns away whoever names a web page as the referrer. */
async function boundaries({ url, headers }: Question): Promise<Answer | undefined> {
  const address = /^\/areas_v3\/bound\/(?:all|(\d+)(_full)?)\.json$/.exec(url.pathname)
  if (!address) return undefined
  if (headers.referer) return refusal(403)
  const [, code, full] = address
  if (!code)
    return json(allAreas().map(({ code: adcode, name, level }) => ({ adcode, name, level })))
  const area = areaByCode(Number(code))
  if (!area && Number(code) !== COUNTRY) return refusal(404)
  const areas = full ? partsOf(area) : area ? [area] : partsOf(undefined)
  if (!areas.length) return refusal(404)
  const answer = asGeoJSON(areas)
  return json(area ? answer : { ...answer, features: [...answer.features, SEA_LINE] })
}

/** Kinds of map tiles by the styles in their address. */
function mapKind(query: URLSearchParams): MapKind {
  const layer = query.get('ltype')
  if (layer) return layer === '11' ? 'roads' : 'names'
  if (query.get('style') === '6') return 'satellite'
  return query.get('style') === '7' ? 'street without names' : 'street'
}

async function mapTiles({ url }: Question): Promise<Answer | undefined> {
  if (!url.pathname.endsWith('/appmaptile')) return undefined
  const [x, y, z] = ['x', 'y', 'z'].map((name) => Number(url.searchParams.get(name) ?? Number.NaN))
  const isThere = z >= 1 && z <= 18 && x >= 0 && y >= 0 && x < 2 ** z && y < 2 ** z
  return isThere ? picture(await mapTile(mapKind(url.searchParams), { z, x, y })) : refusal(404)
}

/** Tells whether tags fit `natural=water` or `highway~"^(primary|trunk)$"`. */
function fits(tags: Record<string, string>, filter: string): boolean {
  const parts = /^"?([^"=~]+)"?([=~])"?([^"]*)"?$/.exec(filter)
  if (!parts) throw new Error(`Unknown filter ${filter}`)
  const [, key, sign, value] = parts
  const own = tags[key]
  return own !== undefined && (sign === '=' ? own === value : new RegExp(value).test(own))
}

const asNodes = (points: Feature['points']) => points.map(([lon, lat]) => ({ lat, lon }))

const isClosed = ({ points }: Feature) => points[0].join() === points.at(-1)!.join()

/** Every third lake is a relation: its outline in two pieces that meet, and an island. */
const isRelation = (feature: Feature) => isClosed(feature) && feature.id % 3 === 0

function asElement(feature: Feature) {
  const { id, tags, points } = feature
  if (!isRelation(feature)) return { type: 'way', id, tags, geometry: asNodes(points) }
  const half = points.length >> 1
  const [lon, lat] = points[0].map((edge, n) => (edge + points[half][n]) / 2)
  const island = [0, 1, 2, 0].map((n) => [lon + (n % 2) * 0.001, lat + (n >> 1) * 0.001])
  const members = [
    { type: 'way', role: 'outer', geometry: asNodes(points.slice(0, half + 1)) },
    { type: 'way', role: 'outer', geometry: asNodes(points.slice(half).reverse()) },
    { type: 'way', role: 'inner', geometry: asNodes(island as Feature['points']) },
  ]
  return { type: 'relation', id, tags: { ...tags, type: 'multipolygon' }, members }
}

const STATEMENT = /(way|relation)\[(.+?)\]\(([-\d.,]+)\);/g

async function features({ url, method, headers, body }: Question): Promise<Answer | undefined> {
  if (!url.pathname.endsWith('/api/interpreter')) return undefined
  const isForm = String(headers['content-type']).startsWith('application/x-www-form-urlencoded')
  if (method !== 'POST' || !isForm) return refusal(406)
  const query = new URLSearchParams(body).get('data') ?? ''
  const found = new Map<number, Feature>()
  for (const [, kind, filter, box] of query.matchAll(STATEMENT)) {
    const [south, west, north, east] = box.split(',').map(Number)
    const bounds: Bounds = { west, south, east, north }
    for (const feature of featuresIn(bounds)) {
      const isWanted = isRelation(feature) === (kind === 'relation') && fits(feature.tags, filter)
      if (isWanted) found.set(feature.id, feature)
    }
  }
  const most = Number(/out geom (\d+);/.exec(query)?.[1] ?? Number.POSITIVE_INFINITY)
  return json({ version: 0.6, elements: [...found.values()].slice(0, most).map(asElement) })
}

async function places({ url }: Question): Promise<Answer | undefined> {
  if (!url.pathname.endsWith('/api/')) return undefined
  const text = url.searchParams.get('q') ?? ''
  const found = allAreas().filter(({ name }) => text && name.includes(text))
  const byFit = found.sort((a, b) => a.name.length - b.name.length || a.code - b.code)
  const features = byFit.slice(0, Number(url.searchParams.get('limit') ?? 15)).map((area) => {
    const coordinates = [(area.west + area.east) / 2, (area.south + area.north) / 2]
    const county = areaByCode(area.parent)?.name
    const properties = { name: area.name, county, country: '中国', osm_id: area.code }
    return { type: 'Feature', properties, geometry: { type: 'Point', coordinates } }
  })
  return json({ type: 'FeatureCollection', features })
}

const SERVICES = [terrain, boundaries, mapTiles, features, places]

/** What the services of the world would say. */
export async function answer(question: Question): Promise<Answer> {
  for (const service of SERVICES) {
    const said = await service(question)
    if (said) return said
  }
  return refusal(404, 'No such service')
}
