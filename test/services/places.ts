/*
 * Answers a search for places by the text in the address: areas whose name contains it come back
 * as GeoJSON points at the middle of their bounds.
 */
import { json, type Service } from './answer'
import { allAreas, areaByCode } from './areas'

export const places: Service = ({ url }) => {
  if (!url.pathname.endsWith('/api/')) return undefined
  const text = url.searchParams.get('q') ?? ''
  // An empty text finds nothing, though includes('') would match every name.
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
