import { json, refusal, type Service } from './answer'
import { allAreas, areaByCode, asGeoJSON, COUNTRY, outline, partsOf } from './areas'

/** What stands behind the provinces: the line in the South China Sea. */
const SEA_LINE = {
  type: 'Feature',
  properties: { adcode: '100000_JD', name: '', parent: null },
  geometry: {
    type: 'MultiPolygon',
    coordinates: [15, 9, 4].map((south) => [
      outline({ west: 104.4 + south, east: 104.5 + south, south, north: south + 1 }),
    ]),
  },
}

/** Like the real service, this one turns away whoever names a web page as the referrer. */
export const boundaries: Service = ({ url, headers }) => {
  const address = /^\/areas_v3\/bound\/(?:all|(\d+)(_full)?)\.json$/.exec(url.pathname)
  if (!address) return undefined
  if (headers.referer) return refusal(403)
  const [, code, full] = address
  if (!code) {
    const country = { code: COUNTRY, name: '中华人民共和国', level: 'country' }
    const all = [country, ...allAreas()]
    return json(all.map(({ code: adcode, name, level }) => ({ adcode, name, level })))
  }
  const area = areaByCode(Number(code))
  if (!area && Number(code) !== COUNTRY) return refusal(404)
  const areas = full ? partsOf(area) : area ? [area] : partsOf(undefined)
  if (!areas.length) return refusal(404)
  const answer = asGeoJSON(areas)
  return json(area ? answer : { ...answer, features: [...answer.features, SEA_LINE] })
}
