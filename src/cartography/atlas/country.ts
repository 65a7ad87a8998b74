import { inRing } from '../../core/basics/corners'
import { type AtlasProvince, CN_ATLAS } from './base-data'
import { albers } from './projection'
import type { Point } from './rings'

/** x, y, width and height in kilometres. */
export type Box4 = [x: number, y: number, width: number, height: number]

const PART_WORDS: Record<string, string> = {
  北京市: '区',
  上海市: '区',
  天津市: '区',
  重庆市: '区',
  海南省: '市县',
  台湾省: '县市',
  香港特别行政区: '区',
  澳门特别行政区: '堂区',
}

/** What the parts of a province are called. */
export const partWord = (province: string) => PART_WORDS[province] ?? '地级市'

export const provinceOf = (name: string) => CN_ATLAS.provinces.find(({ n }) => n === name)

/** "北京市" is "北京", "新疆维吾尔自治区" is "新疆". */
export const shortName = (name: string) =>
  name.replace(/维吾尔自治区|壮族自治区|回族自治区|自治区|特别行政区|省|市/, '')

const read = new Map<string, Point[][]>()

/** The rings of an area's path data, which is read once. */
export function ringsOf(path: string): Point[][] {
  const known = read.get(path)
  if (known) return known
  const rings = path.split('M').slice(1)
  const points = rings.map((ring) =>
    ring
      .replace('Z', '')
      .split('L')
      .map((point) => point.split(',').map(Number) as Point),
  )
  read.set(path, points)
  return points
}

const hasPlace = ({ d }: AtlasProvince, [x, y]: Point) =>
  ringsOf(d).some((ring) => inRing(x, y, ring))

/** The province that a longitude and latitude lie in. */
export function provinceAt(lon: number, lat: number): AtlasProvince | undefined {
  const place = albers(lon, lat)
  return CN_ATLAS.provinces.find((province) => hasPlace(province, place))
}

/** Whether a place lies in the country. */
const cnInside = (place: Point) => CN_ATLAS.provinces.some((province) => hasPlace(province, place))

/** The box around a province, with a margin. */
export function provBox(province: AtlasProvince): Box4 {
  const points = ringsOf(province.d).flat()
  const xs = points.map(([x]) => x)
  const ys = points.map(([, y]) => y)
  const [x, y] = [Math.min(...xs), Math.min(...ys)]
  const [width, height] = [Math.max(...xs) - x, Math.max(...ys) - y]
  const margin = 0.14 * Math.max(width, height)
  return [x - margin, y - margin, width + 2 * margin, height + 2 * margin]
}

/** A point of the smooth curve through b and c, between its neighbours a and d. */
function onCurve([a, b, c, d]: number[], t: number): number {
  const steps = [2 * b, c - a, 2 * a - 5 * b + 4 * c - d, 3 * b - a - 3 * c + d]
  return 0.5 * (steps[0] + steps[1] * t + steps[2] * t ** 2 + steps[3] * t ** 3)
}

/**
 * Draws a smooth line through places in degrees, with so many points from each to the next, and cuts
 * it at the border. Answers the pieces inside.
 */
export function cnSmoothClip(places: Point[], step: number): Point[][] {
  const points = places.map(([lon, lat]) => albers(lon, lat))
  const last = points.length - 1
  const smooth = points.slice(0, last).flatMap((_, at) => {
    const four = [at - 1, at, at + 1, at + 2].map((n) => points[Math.max(0, Math.min(last, n))])
    return Array.from({ length: step }, (_, k): Point => {
      const [x, y] = [0, 1].map((axis) =>
        onCurve(
          four.map((point) => point[axis]),
          k / step,
        ),
      )
      return [x, y]
    })
  })
  const runs: Point[][] = [[]]
  for (const point of [...smooth, points[last]]) {
    if (cnInside(point)) runs[runs.length - 1].push(point)
    else runs.push([])
  }
  return runs.filter((run) => run.length > 1)
}
