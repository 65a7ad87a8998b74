/*
 * Answers Overpass queries with features computed from the land instead of stored data. A request
 * passes the checks of path, form and sender, then its text is searched for statements, and each
 * statement's box goes to `featuresIn`. What fits the kind and the tags is gathered by id, cut to
 * the limit of the query and turned into elements.
 */
import { json, type Question, refusal, type Service } from './answer'
import { type Feature, featuresIn } from './land'

/** Tells whether tags fit `[natural=water][water!~"^(river|canal)$"]`. */
function fits(tags: Record<string, string>, filters: string): boolean {
  const all = [...filters.matchAll(/\["?([^"=~!]+)"?(=|~|!~)"?([^"\]]*)"?\]/g)]
  // The recognised filters must add up to the whole text. A form such as `["name"]`, which has no
  // sign, therefore throws instead of being ignored.
  if (all.map(([filter]) => filter).join('') !== filters) throw new Error(`Unknown ${filters}`)
  // A missing tag fails `=` and `~` but passes `!~`, so a lake without a `water` tag still fits
  // `[natural=water][water!~"..."]`.
  return all.every(([, key, sign, value]) => {
    const own = tags[key]
    if (sign === '=') return own === value
    return (own !== undefined && new RegExp(value).test(own)) === (sign === '~')
  })
}

const asNodes = (points: Feature['points']) => points.map(([lon, lat]) => ({ lat, lon }))

const isClosed = ({ points }: Feature) => points[0].join() === points.at(-1)!.join()

/** Every third lake is a relation: its outline in two pieces that meet, and an island. */
const isRelation = (feature: Feature) => isClosed(feature) && feature.id % 3 === 0

function asElement(feature: Feature) {
  const { id, tags, points } = feature
  if (!isRelation(feature)) return { type: 'way', id, tags, geometry: asNodes(points) }
  // A lake has 37 points, so half is 18: the pieces hold points 0 to 18 and, reversed, 36 to 18.
  // They share both ends, but a reader has to turn one round to join them.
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

/**
 * Filter values may hold brackets of their own, so the filters end only where `](` is followed by
 * a box of numbers.
 */
const STATEMENT = /(way|relation)(\[.+?\])\(([-\d.,]+)\);/g

/** The main server wants websites to name themselves. Programs do it in their own way. */
const isNamed = ({ url, headers }: Question) =>
  !url.pathname.startsWith('/features1/') ||
  !!headers.referer ||
  !String(headers['user-agent']).startsWith('Mozilla')

export const features: Service = (question) => {
  const { url, method, headers, body } = question
  if (!url.pathname.endsWith('/api/interpreter')) return undefined
  const isForm = String(headers['content-type']).startsWith('application/x-www-form-urlencoded')
  if (method !== 'POST' || !isForm) return refusal(406)
  if (!isNamed(question)) return refusal(403)
  const query = new URLSearchParams(body).get('data') ?? ''
  // Keyed by id, so a feature that two statements or both halves of a box find is listed once.
  const found = new Map<number, Feature>()
  for (const [, kind, filter, box] of query.matchAll(STATEMENT)) {
    const [south, west, north, east] = box.split(',').map(Number)
    // A box whose west is greater than its east lies across the 180th meridian.
    const pieces =
      west > east ? [[west, 180] as const, [-180, east] as const] : [[west, east] as const]
    for (const feature of pieces.flatMap(([west, east]) =>
      featuresIn({ west, south, east, north }),
    )) {
      const isWanted = isRelation(feature) === (kind === 'relation') && fits(feature.tags, filter)
      if (isWanted) found.set(feature.id, feature)
    }
  }
  // `out geom 5;` keeps the first five found; without a number the limit is infinite and all stay.
  const most = Number(/out geom (\d+);/.exec(query)?.[1] ?? Number.POSITIVE_INFINITY)
  return json({ version: 0.6, elements: [...found.values()].slice(0, most).map(asElement) })
}
