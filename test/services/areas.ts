/*
 * Makes up a map of administrative areas for the boundary service. Provinces are rectangles around
 * listed middles, and partsOf cuts an area into its next level, which allAreas gathers once into a
 * flat list. On the way out, asGeoJSON has outline bend the straight borders, then shifts the
 * points to GCJ-02.
 */
import { type LonLat, wgs84ToGcj } from '../../src/core/basics/geodesy'
import type { Bounds } from './land'
import { nameOf } from './land'

/** An administrative area. Provinces bear their names and codes; everything else is made up. */
interface Area extends Bounds {
  code: number
  name: string
  level: 'province' | 'city' | 'district'
  parent: number
}

/** Code, name, longitude and latitude of the middle. */
const PROVINCES: [number, string, number, number][] = [
  [110000, '北京市', 116.4, 40.2],
  [120000, '天津市', 117.3, 39.3],
  [130000, '河北省', 115.5, 38.2],
  [140000, '山西省', 112.3, 37.6],
  [150000, '内蒙古自治区', 111.5, 42.5],
  [210000, '辽宁省', 122.8, 41.4],
  [220000, '吉林省', 126.2, 43.7],
  [230000, '黑龙江省', 127.8, 47.6],
  [310000, '上海市', 121.4, 31.2],
  [320000, '江苏省', 119.5, 33.0],
  [330000, '浙江省', 120.0, 29.1],
  [340000, '安徽省', 117.2, 31.8],
  [350000, '福建省', 117.9, 26.0],
  [360000, '江西省', 115.7, 27.6],
  [370000, '山东省', 118.2, 36.3],
  [410000, '河南省', 113.6, 33.9],
  [420000, '湖北省', 112.2, 31.0],
  [430000, '湖南省', 111.7, 27.6],
  [440000, '广东省', 113.4, 23.4],
  [450000, '广西壮族自治区', 108.8, 23.8],
  [460000, '海南省', 109.8, 19.2],
  [500000, '重庆市', 107.8, 30.0],
  [510000, '四川省', 102.7, 30.6],
  [520000, '贵州省', 106.9, 26.8],
  [530000, '云南省', 101.5, 25.0],
  [540000, '西藏自治区', 88.4, 31.5],
  [610000, '陕西省', 108.9, 35.2],
  [620000, '甘肃省', 103.8, 36.0],
  [630000, '青海省', 96.0, 35.7],
  [640000, '宁夏回族自治区', 106.2, 37.3],
  [650000, '新疆维吾尔自治区', 85.2, 41.1],
  [710000, '台湾省', 121.0, 23.7],
  [810000, '香港特别行政区', 114.1, 22.4],
  [820000, '澳门特别行政区', 113.55, 22.16],
]

/** Areas whose next level are districts. */
const SINGLE_CITIES = new Set([110000, 120000, 310000, 500000, 810000, 820000])

/**
 * Parent of the provinces but itself not in allAreas, so areaByCode finds nothing for it, and
 * partsOf(undefined) yields the provinces.
 */
export const COUNTRY = 100000

function province([code, name, lon, lat]: (typeof PROVINCES)[number]): Area {
  // Half the width in degrees. 110000 gets 0.6 and so reaches from 115.8 to 117.0 east, and 0.48
  // to either side of 40.2 north.
  const wide = SINGLE_CITIES.has(code) ? 0.6 : 2.1
  const bounds = {
    west: lon - wide,
    east: lon + wide,
    south: lat - wide * 0.8,
    north: lat + wide * 0.8,
  }
  return { code, name, level: 'province', parent: COUNTRY, ...bounds }
}

/** Each area has nine parts, in three rows from the north. Districts have none. */
export function partsOf(area: Area | undefined): Area[] {
  if (!area) return PROVINCES.map(province)
  if (area.level === 'district') return []
  const ofCity = area.level === 'city' || SINGLE_CITIES.has(area.code)
  const width = (area.east - area.west) / 3
  const height = (area.north - area.south) / 3
  return Array.from({ length: 9 }, (_, n) => {
    // Cities of 510000 are 510100 to 510900, and districts of 510100 are 510101 to 510109. A
    // single city has no level between, so 110000 leads straight to 110101, 110202 and on to
    // 110909.
    const code = area.code + (n + 1) * (ofCity ? (area.level === 'city' ? 1 : 101) : 100)
    const west = area.west + (n % 3) * width
    const north = area.north - Math.floor(n / 3) * height
    return {
      code,
      name: nameOf(code) + (!ofCity ? '市' : area.level === 'city' ? '县' : '区'),
      level: ofCity ? 'district' : 'city',
      parent: area.code,
      west,
      east: west + width,
      south: north - height,
      north,
    }
  })
}

let all: Area[] | undefined

export function allAreas(): Area[] {
  // Built at the first call and then shared by all callers, who must not change it. Each area is
  // followed directly by its parts.
  all ??= partsOf(undefined).flatMap((one) => [
    one,
    ...partsOf(one).flatMap((two) => [two, ...partsOf(two)]),
  ])
  return all
}

export const areaByCode = (code: number) => allAreas().find((area) => area.code === code)

/** Bends a straight net of borders, the same for every level, so that neighbours share theirs. */
function bent(lon: number, lat: number): LonLat {
  // The shift depends on nothing but the point itself, so a border point moves alike for whichever
  // area it is reckoned. It stays below 0.025 degrees each way.
  return [
    lon + 0.02 * Math.sin(13 * lat + 3 * lon) + 0.004 * Math.sin(61 * lat),
    lat + 0.02 * Math.sin(11 * lon - 2 * lat) + 0.004 * Math.sin(67 * lon),
  ]
}

const STEPS = 40

/** The outline in WGS-84, closed. */
export function outline({ west, south, east, north }: Bounds): LonLat[] {
  const corners: LonLat[] = [
    [west, south],
    [east, south],
    [east, north],
    [west, north],
  ]
  const ring = corners.flatMap(([lon, lat], n) => {
    const [nextLon, nextLat] = corners[(n + 1) % 4]
    // A side leaves out its end, which is the start of the next one, so no corner comes twice. The
    // ring has 160 points.
    return Array.from({ length: STEPS }, (_, step) => {
      const part = step / STEPS
      return bent(lon + (nextLon - lon) * part, lat + (nextLat - lat) * part)
    })
  })
  // A GeoJSON ring has to end on its first point, which makes 161.
  return [...ring, ring[0]]
}

const rounded = (value: number) => Number(value.toFixed(6))

/** As the boundary service sends it: outlines in GCJ-02. */
export function asGeoJSON(areas: Area[]) {
  const features = areas.map((area) => {
    const ring = outline(area).map(([lon, lat]) => wgs84ToGcj(lon, lat).map(rounded))
    const { code: adcode, name, level, parent } = area
    const center = [rounded((area.west + area.east) / 2), rounded((area.south + area.north) / 2)]
    // 9, or 0 for a district.
    const childrenNum = partsOf(area).length
    return {
      type: 'Feature',
      properties: { adcode, name, level, center, childrenNum, parent: { adcode: parent } },
      geometry: { type: 'MultiPolygon', coordinates: [[ring]] },
    }
  })
  return { type: 'FeatureCollection', features }
}
