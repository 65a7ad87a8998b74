import type { Box } from '../../core/state/records'
import { type AtlasProvince, CN_ATLAS } from './base-data'
import { ringsOf, shortName } from './country'
import { boxAt, findRoom, isFree } from './label-box'
import { albers } from './projection'
import { STEP_NAMES, TERRAIN } from './relief'
import type { Point } from './rings'

/** Type sizes in design pixels. All functions here get the kilometres of one as `px`. */
export const NAME_SIZE = 15
export const CITY_SIZE = 13
export const NUMBER_SIZE = 11

type City = (typeof CN_ATLAS.cities)[number]

export interface PlacedName {
  /** Full name of the province. */
  province: string
  text: string
  /** The middle of its box. */
  at: Point
  /** Stands below the name, in 万人; 0 for none. */
  people: number
}

/** The municipalities are cities too: their population stands below the province's name. */
const cityOf = ({ n }: AtlasProvince) => CN_ATLAS.cities.find((city) => city.n === shortName(n))
const isMunicipality = (city: City) =>
  CN_ATLAS.provinces.some((province) => cityOf(province) === city)

const widthOf = (number: number) => `${number} 万`.length * NUMBER_SIZE * 0.62

function placeProvince(province: AtlasProvince, people: number, px: number, taken: Box[]) {
  const text = shortName(province.n)
  const width = (Math.max(text.length * NAME_SIZE, people && widthOf(people)) + 3) * px
  const height = (NAME_SIZE * 1.2 + (people ? NUMBER_SIZE * 1.15 : 0)) * px
  const home: Point = [province.x, province.y]
  const at = findRoom(home, [width, height], ringsOf(province.d), taken)
  taken.push(boxAt(at, width, height))
  return { province: province.n, text, at, people }
}

/** A place for every province's name. No name is left out. Adds their boxes to those taken. */
export function placeProvinces(withPeople: boolean, px: number, taken: Box[]): PlacedName[] {
  return CN_ATLAS.provinces.map((province) => {
    const people = withPeople ? cityOf(province)?.v : 0
    return placeProvince(province, people ?? 0, px, taken)
  })
}

export interface PlacedCity {
  city: City
  box: Box
  /** Had to leave the dot: a line leads back. */
  isFar: boolean
}

/** Where a city's name is tried around its dot. */
const DIRS: Point[] = [
  [1, -0.6],
  [1, 0.6],
  [0.9, -1.1],
  [0.9, 1.1],
  [-1, -0.6],
  [-1, 0.6],
  [0, -1.3],
  [0, 1.3],
]

export const cityRadius = ({ v }: City) => (v >= 2000 ? 4.2 : 3.2)

/** Finds room for a city's name: beside the dot, else farther out. */
function placeCity(city: City, px: number, taken: Box[]): PlacedCity {
  const radius = cityRadius(city) * px
  const width = (Math.max(city.n.length * CITY_SIZE, widthOf(city.v)) + 3) * px
  const height = (CITY_SIZE * 1.15 + NUMBER_SIZE * 1.1) * px
  const near = [0, 1, 2].flatMap((ring) =>
    DIRS.map(([across, down]) => ({
      x: across * (radius + width / 2 + 3.5 * px + ring * width * 0.7),
      y: down * (radius + height / 2 + 2.5 * px + ring * height * 0.85),
      isFar: ring > 0,
    })),
  )
  const far = Array.from({ length: 6 }, (_, k) => ({
    x: 54 * px + k * width * 0.45,
    y: -46 * px - k * height * 0.8,
    isFar: true,
  }))
  const boxes = [...near, ...far].map(({ x, y, isFar }) => {
    return { box: boxAt([city.x + x, city.y + y], width, height), isFar }
  })
  const found = boxes.find(({ box }) => isFree(box, taken)) ?? boxes[near.length]
  taken.push(found.box)
  return { city, ...found }
}

/**
 * Places for the cities' names. Adds their boxes, and those of the dots, to those taken. The
 * municipalities are left out where the provinces have their names.
 */
export function placeCities(withProvinces: boolean, px: number, taken: Box[]): PlacedCity[] {
  for (const city of CN_ATLAS.cities) {
    const size = (2 * cityRadius(city) + 2) * px
    taken.push(boxAt([city.x, city.y], size, size))
  }
  return CN_ATLAS.cities
    .filter((city) => !withProvinces || !isMunicipality(city))
    .map((city) => placeCity(city, px, taken))
}

interface PlacedUnit {
  text: string
  at: Point
  kind: 'p' | 'm'
  size: number
  spacing: number
  turn: number
}

/** Names of the terrain units, the large ones first. What finds no room is left out. */
export function placeUnits(px: number, taken: Box[]): PlacedUnit[] {
  const placed: PlacedUnit[] = []
  for (const kind of ['p', 'm'] as const) {
    for (const [text, lon, lat, , turn] of TERRAIN.filter((unit) => unit[3] === kind)) {
      const at = albers(lon, lat)
      const size = kind === 'p' ? 13 : 11
      const spacing = text.length >= 5 ? 2.4 : kind === 'p' ? 0.8 : 0.25
      const width = (text.length * (size + spacing) * 0.96 + 6) * px
      const height = (size * 1.4 + 4) * px
      const [cos, sin] = [Math.cos, Math.sin].map((f) => Math.abs(f((turn * Math.PI) / 180)))
      const box = boxAt(at, width * cos + height * sin, width * sin + height * cos)
      if (!isFree(box, taken)) continue
      taken.push(box)
      placed.push({ text, at, kind, size, spacing, turn })
    }
  }
  return placed
}

export const STEP_SIZE = 14

export function placeSteps(): { text: string; at: Point }[] {
  return STEP_NAMES.map(([text, lon, lat]) => ({ text, at: albers(lon, lat) }))
}
