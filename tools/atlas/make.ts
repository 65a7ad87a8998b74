import { writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { BAND_RECT } from '../../src/cartography/atlas/bands'
import type { AtlasData, AtlasProvince } from '../../src/cartography/atlas/base-data'
import { albers } from '../../src/cartography/atlas/projection'
import { labelPoint, type Point, ringPath } from '../../src/cartography/atlas/rings'
import type { Area } from './areas'
import { outlineOf } from './borders'
import { readCensus } from './census'
import { dashes, readProvinces } from './country'
import { isohyets } from './isohyets'
import { rainPicture, reliefPicture } from './pictures'
import { rainfall } from './rainfall'

/** The ten most populous cities; the municipalities carry their province's short name. */
const CITIES: [name: string, lon: number, lat: number, people: number][] = [
  ['重庆', 106.55, 29.56, 3205],
  ['上海', 121.47, 31.23, 2487],
  ['北京', 116.41, 39.9, 2189],
  ['成都', 104.07, 30.66, 2094],
  ['广州', 113.26, 23.13, 1868],
  ['深圳', 114.06, 22.54, 1756],
  ['天津', 117.2, 39.12, 1387],
  ['西安', 108.94, 34.34, 1295],
  ['苏州', 120.59, 31.3, 1275],
  ['郑州', 113.63, 34.75, 1260],
]

const HEIHE = albers(127.53, 50.24)
const TENGCHONG = albers(98.49, 25.02)

/**
 * Where names stand that would not fit, or not read well, in the middle of their province. Those of
 * the smallest stand in the sea beside them.
 */
const LABELS: Record<string, Point> = {
  天津市: [119.3, 38.9],
  河北省: [115.4, 38.2],
  内蒙古自治区: [110.2, 41.5],
  上海市: [123.4, 31.1],
  甘肃省: [104.3, 35.5],
  香港特别行政区: [115.7, 21.6],
  澳门特别行政区: [112.9, 21],
}

const toAtlas = (ring: Point[]) => ring.map(([lon, lat]) => albers(lon, lat))

function provinceOf(name: string, people: number, areas: Area[]): AtlasProvince {
  const area = areas.find((other) => name.startsWith(other.name))!
  const rings = area.rings.map(toAtlas)
  const [x, y] = LABELS[name] ? albers(...LABELS[name]) : labelPoint(rings)!
  const v = Math.round(people / 1e4)
  return {
    n: name,
    d: ringPath(rings),
    v,
    ad: Number(area.code),
    x: Math.round(x),
    y: Math.round(y),
  }
}

/** Kilometres above and below the country in the national view. */
const MARGIN = 100

/**
 * Kilometres across the national view. Type grows with it: so wide that names can be read from
 * afar, and not so wide that they push each other out of their provinces.
 */
const WIDTH = 6000

function viewBoxOf(rings: Point[][]): AtlasData['viewBox'] {
  const xs = rings.flat().map((point) => point[0])
  const ys = rings.flat().map((point) => point[1])
  const x = (Math.min(...xs) + Math.max(...xs) - WIDTH) / 2
  const y = Math.min(...ys) - MARGIN
  return [Math.round(x), Math.round(y), WIDTH, Math.round(Math.max(...ys) + MARGIN - y)]
}

function placesOf<T extends object>(
  row: T,
  lon: number,
  lat: number,
): T & { x: number; y: number } {
  const [x, y] = albers(lon, lat).map(Math.round)
  return { ...row, x, y }
}

/** Makes the atlas's data from unpacked packages and the tables beside this file. */
export async function makeAtlas(packages: string, tables: string, out: string) {
  const areas = readProvinces(join(packages, 'echarts/map/json'))
  const shores = outlineOf(areas).map(toAtlas)
  const lines = dashes(join(packages, 'world-geo-json-zh/world.zh.json')).map(toAtlas)
  const census = Object.entries(readCensus(join(tables, 'census-2020.json')))
  const provinces = census.map(([name, { people }]) => provinceOf(name, people, areas))
  const rain = rainfall(join(tables, 'rainfall.tsv'), BAND_RECT, 330, 376)
  const names = provinces.map(({ x, y }): Point => [x, y])
  const hui = [HEIHE, TENGCHONG].map(([x, y]): Point => [Math.round(x), Math.round(y)])
  const atlas: AtlasData = {
    viewBox: viewBoxOf([...shores, ...lines]),
    provinces,
    outline: ringPath([...shores, ...lines]),
    cities: CITIES.map(([n, lon, lat, v]) => placesOf({ n, v }, lon, lat)),
    cityPop: Object.fromEntries(
      census.flatMap(([name, { parts }]) => (Object.keys(parts).length ? [[name, parts]] : [])),
    ),
    isohyets: isohyets(rain, BAND_RECT, [200, 400, 800, 1600], shores, names),
    hui: `M${hui.join('L')}`,
    huiEnds: hui,
  }
  writeFileSync(join(out, 'china.json'), `${JSON.stringify(atlas)}\n`)
  writeFileSync(join(out, 'precipitation.png'), rainPicture(rain, shores))
  const relief = join(packages, 'three-globe/example/img/earth-topology.png')
  writeFileSync(join(out, 'elevation.png'), await reliefPicture(relief, shores))
}
