/*
 * Draws PNG tiles of 256 pixels from the computed land. Terrain tiles store heights as colours and
 * take their pixels as WGS-84 places; map tiles convert through `toPixel` and `toLand`, because
 * their grid lies in GCJ-02. For a map tile the features around it are fetched once and handed to
 * the painters, which share one canvas context and work from the ground up, each covering what
 * came before. Places, names and heights depend on coordinates alone, so neighbouring tiles fit
 * together.
 */
import { createCanvas, type SKRSContext2D } from '@napi-rs/canvas'
import {
  gcj02ToWgs84,
  type LonLat,
  latOfPx,
  lonOfPx,
  pxOfLat,
  pxOfLon,
  wgs84ToGcj,
} from '../../src/core/basics/geodesy'
import { allAreas, outline } from './areas'
import { type Bounds, chance, type Feature, featuresIn, heightAt, nameOf } from './land'

const SIZE = 256

/** A terrain tile: elevation = R × 256 + G + B / 256 − 32768. */
export function terrainTile(z: number, x: number, y: number): Promise<Buffer> {
  const canvas = createCanvas(SIZE, SIZE)
  const context = canvas.getContext('2d')
  const image = context.createImageData(SIZE, SIZE)
  const world = SIZE * 2 ** z
  for (let j = 0, at = 0; j < SIZE; j++) {
    // Half a pixel more takes the height at the middle of the pixel, not at its corner.
    const lat = latOfPx(y * SIZE + j + 0.5, world)
    for (let i = 0; i < SIZE; i++) {
      // 100.5 m gives (100.5 + 32768) × 256 = 8414336, which splits into R 128, G 100 and B 128.
      const height = Math.round((heightAt(lonOfPx(x * SIZE + i + 0.5, world), lat) + 32768) * 256)
      image.data[at++] = height >> 16
      image.data[at++] = (height >> 8) & 255
      image.data[at++] = height & 255
      image.data[at++] = 255
    }
  }
  context.putImageData(image, 0, 0)
  return canvas.encode('png')
}

/** A map tile covers its place in GCJ-02, as the tiles of the public services do. */
interface Tile {
  z: number
  x: number
  y: number
}

/**
 * The last two get no ground, so their tiles stay transparent around the lines and letters and can
 * lie on another tile.
 */
export type MapKind = 'street' | 'street without names' | 'satellite' | 'roads' | 'names'

/**
 * Results below 0 or above 256 are normal: they belong to points outside the tile, and the canvas
 * clips them.
 */
function toPixel({ z, x, y }: Tile, [lon, lat]: LonLat): [number, number] {
  const [east, north] = wgs84ToGcj(lon, lat)
  const world = SIZE * 2 ** z
  return [pxOfLon(east, world) - x * SIZE, pxOfLat(north, world) - y * SIZE]
}

function toLand({ z, x, y }: Tile, px: number, py: number): LonLat {
  const world = SIZE * 2 ** z
  return gcj02ToWgs84(lonOfPx(x * SIZE + px, world), latOfPx(y * SIZE + py, world))
}

/**
 * The margin is in pixels. It brings in things whose middle lies outside the tile but whose stroke
 * or name reaches into it. Rows count downwards, so the upper left corner gives the north.
 */
function landAround(tile: Tile, margin: number): Bounds {
  const [west, north] = toLand(tile, -margin, -margin)
  const [east, south] = toLand(tile, SIZE + margin, SIZE + margin)
  return { west, south, east, north }
}

type Colour = [number, number, number]

/** Paints the ground from `count` × `count` samples; two more on each side hide the seams. */
function paintGround(
  context: SKRSContext2D,
  tile: Tile,
  count: number,
  colour: (height: number, slope: number) => Colour,
) {
  if (tile.z < 7) {
    context.fillStyle = `rgb(${colour(400, 0)})`
    context.fillRect(0, 0, SIZE, SIZE)
    return
  }
  // With a count of 32 a step is 8 pixels and a side 36 samples. The first sample lies at -12, the
  // middle of the square from -16 to -8 that it fills when the small picture is enlarged.
  const side = count + 4
  const step = SIZE / count
  const heights = new Float64Array(side * side)
  for (let n = 0; n < heights.length; n++) {
    const column = (n % side) - 1.5
    const row = Math.floor(n / side) - 1.5
    heights[n] = heightAt(...toLand(tile, column * step, row * step))
  }
  const small = createCanvas(side, side)
  const image = small.getContext('2d').createImageData(side, side)
  // Metres from one sample to the next at the equator; latitude is not taken into account, so
  // slopes are for shading only.
  const metres = (40075016 / SIZE / 2 ** tile.z) * step
  for (let n = 0; n < heights.length; n++) {
    // Compares with the sample one row down and one column right, so a rise towards the south-east
    // is positive. The last row has no such neighbour and counts as flat; it lies outside the
    // visible tile.
    const slope = ((heights[n + side + 1] ?? heights[n]) - heights[n]) / metres
    image.data.set([...colour(heights[n], slope), 255], n * 4)
  }
  small.getContext('2d').putImageData(image, 0, 0)
  // `putImageData` can't scale, so the samples take the way over a small canvas, whose enlargement
  // blends them.
  context.drawImage(small, -2 * step, -2 * step, side * step, side * step)
}

/**
 * The share is clamped, so heights and slopes beyond the range keep an end colour instead of
 * overshooting.
 */
const mix = (a: Colour, b: Colour, share: number): Colour => {
  const part = Math.max(0, Math.min(1, share))
  return [0, 1, 2].map((n) => a[n] + (b[n] - a[n]) * part) as Colour
}

const streetGround = (height: number): Colour =>
  mix([246, 243, 236], [221, 233, 212], (height - 250) / 500)

/**
 * Level ground is darkened by 0.2, a slope of 0.25 by 0.5, and ground that falls steeply to the
 * south-east not at all.
 */
const satelliteGround = (height: number, slope: number): Colour =>
  mix(mix([148, 154, 112], [84, 112, 72], height / 600), [24, 32, 24], 0.2 + slope * 1.2)

interface Stroke {
  colour: string
  edge?: string
  width: number
  /** Lowest zoom at which it is drawn. */
  from: number
}

/**
 * The keys are values of the `highway` tag, and their order is the order of painting: motorways
 * come last and lie on top.
 */
const ROADS: Record<string, Stroke> = {
  residential: { colour: '#ffffff', edge: '#e0dbcf', width: 3, from: 14 },
  secondary: { colour: '#ffffff', edge: '#d9d3c4', width: 4, from: 11 },
  primary: { colour: '#fdeec2', edge: '#e3cd93', width: 4.5, from: 9 },
  motorway: { colour: '#f7c98b', edge: '#dba25c', width: 5, from: 6 },
}

/**
 * Leaves the path open for the caller to stroke or fill. The first `lineTo` of an empty path only
 * sets its start.
 */
function trace(context: SKRSContext2D, tile: Tile, points: LonLat[]) {
  context.beginPath()
  for (const point of points) context.lineTo(...toPixel(tile, point))
}

function stroke(context: SKRSContext2D, colour: string, width: number) {
  context.strokeStyle = colour
  context.lineWidth = width
  context.stroke()
}

function paintWater(
  context: SKRSContext2D,
  tile: Tile,
  features: Feature[],
  colour: string,
  marsh: string,
) {
  for (const { tags, points } of features) {
    // Rivers and streams are lines here; a riverbank is an outline and is filled below, like
    // lakes.
    if (tags.waterway && tags.waterway !== 'riverbank') {
      if (tags.waterway === 'stream' && tile.z < 11) continue
      trace(context, tile, points)
      // A river is 1 pixel wide up to zoom 8, 4.84 at zoom 12, and would be 15.8 at zoom 15, where
      // the limit of 14 holds.
      const width = tags.waterway === 'river' ? 2.2 ** Math.max(0, (tile.z - 8) / 2) : 1.2
      stroke(context, colour, Math.min(width, 14))
    } else if (tags.natural || tags.waterway) {
      trace(context, tile, points)
      context.fillStyle = tags.natural === 'wetland' ? marsh : colour
      context.fill()
    }
  }
}

function paintRoads(context: SKRSContext2D, tile: Tile, features: Feature[]) {
  // Roads have 0.35 of their width up to zoom 8, 0.61 at zoom 10 and all of it from zoom 13.
  const grow = Math.min(1, 0.35 + Math.max(0, tile.z - 8) * 0.13)
  for (const [kind, { colour, edge, width, from }] of Object.entries(ROADS)) {
    if (tile.z < from) continue
    const roads = features.filter((feature) => feature.tags.highway === kind)
    // All edges of a kind are drawn before all its fills, so crossings stay open instead of being
    // cut by an edge.
    for (const [ink, extra] of [
      [edge!, 1.6],
      [colour, 0],
    ] as const) {
      for (const { points } of roads) {
        trace(context, tile, points)
        stroke(context, ink, width * grow + extra)
      }
    }
  }
  for (const { points } of features.filter((feature) => feature.tags.railway)) {
    trace(context, tile, points)
    stroke(context, '#9aa0a6', 1.4)
  }
}

/** Degrees that borders bend out of the box of their area. */
const BENDS = 0.03

function paintBorders(context: SKRSContext2D, tile: Tile) {
  const { west, south, east, north } = landAround(tile, 20)
  const level = tile.z < 7 ? 'province' : 'city'
  context.setLineDash([6, 4])
  for (const area of allAreas()) {
    // Borders bend out of their boxes, so the test is wider by that much; otherwise a bend could
    // be missing from a tile.
    const isAcross = area.west < east + BENDS && area.east > west - BENDS
    const isUpright = area.south < north + BENDS && area.north > south - BENDS
    if (area.level !== level || !isAcross || !isUpright) continue
    trace(context, tile, outline(area))
    stroke(context, '#a78fb0', 1.6)
  }
  // The dashes would otherwise carry over to the outlines of the names, drawn later in the same
  // context.
  context.setLineDash([])
}

interface Label {
  name: string
  at: LonLat
  size: number
}

const VILLAGES = 0.045

function villagesIn({ west, south, east, north }: Bounds): Label[] {
  const found: Label[] = []
  for (let i = Math.floor(west / VILLAGES); i <= Math.floor(east / VILLAGES); i++) {
    for (let j = Math.floor(south / VILLAGES); j <= Math.floor(north / VILLAGES); j++) {
      // One village per cell, at a place that depends on the cell alone, so each tile that shows
      // it agrees.
      const at: LonLat = [(i + chance(3, i, j)) * VILLAGES, (j + chance(4, i, j)) * VILLAGES]
      found.push({ name: `${nameOf(9, i, j)}村`, at, size: 11 })
    }
  }
  return found
}

function labelsOn(tile: Tile): Label[] {
  const levels = tile.z < 7 ? ['province'] : tile.z < 10 ? ['city'] : ['city', 'district']
  // Names are centred on their place, so one that belongs to the next tile can reach in; the wide
  // margin draws its part here too.
  const bounds = landAround(tile, 90)
  const { west, south, east, north } = bounds
  const labels = allAreas()
    .filter((area) => levels.includes(area.level))
    .map((area): Label => {
      const at: LonLat = [(area.west + area.east) / 2, (area.south + area.north) / 2]
      return { name: area.name, at, size: area.level === 'district' ? 12 : 14 }
    })
    .filter(({ at: [lon, lat] }) => lon > west && lon < east && lat > south && lat < north)
  return tile.z < 12 ? labels : [...labels, ...villagesIn(bounds)]
}

function paintNames(context: SKRSContext2D, tile: Tile) {
  context.textAlign = 'center'
  context.lineJoin = 'round'
  for (const { name, at, size } of labelsOn(tile)) {
    const [x, y] = toPixel(tile, at)
    context.font = `${size}px "Noto Sans CJK SC", "Microsoft YaHei", "PingFang SC", sans-serif`
    context.strokeStyle = 'rgba(255, 255, 255, 0.85)'
    context.lineWidth = 3
    // The white outline goes first, or it would cover the letters.
    context.strokeText(name, x, y)
    context.fillStyle = '#4b5350'
    context.fillText(name, x, y)
  }
}

/** Every tile says which one it is, small enough to be overlooked. */
function paintAddress(context: SKRSContext2D, { z, x, y }: Tile, colour: string) {
  context.textAlign = 'left'
  context.font = '9px sans-serif'
  context.fillStyle = colour
  context.fillText(`${z}/${x}/${y}`, 4, 11)
}

/** A map tile: calm colours, and all things where the terrain and the features have them. */
export function mapTile(kind: MapKind, tile: Tile): Promise<Buffer> {
  const canvas = createCanvas(SIZE, SIZE)
  const context = canvas.getContext('2d')
  // These limits go with `from` in `ROADS`: primary roads, 0.24 apart, pass from zoom 9, secondary
  // ones, 0.11 apart, from 11, and residential ones from 14. Lowering `from` alone would show
  // nothing new, as the features would not be fetched.
  const finest = tile.z < 9 ? 0.5 : tile.z < 11 ? 0.2 : tile.z < 14 ? 0.1 : 0
  const features = kind === 'names' || tile.z < 6 ? [] : featuresIn(landAround(tile, 20), finest)
  if (kind === 'satellite') {
    paintGround(context, tile, 128, satelliteGround)
    paintWater(context, tile, features, '#3d5a66', '#5f7d62')
  } else if (kind.startsWith('street')) {
    paintGround(context, tile, 32, streetGround)
    paintWater(context, tile, features, '#b9d6e6', '#cfe3cf')
  }
  if (kind !== 'satellite' && kind !== 'names') paintRoads(context, tile, features)
  if (kind.startsWith('street')) paintBorders(context, tile)
  if (kind === 'street' || kind === 'names') paintNames(context, tile)
  if (kind !== 'roads' && kind !== 'names') {
    paintAddress(context, tile, kind === 'satellite' ? '#ffffff60' : '#00000038')
  }
  return canvas.encode('png')
}
