/*
 * Draws the point symbols of natural features and lists them for the library. Most are a filled
 * body with white details painted over it, while the river and the dune are strokes alone. As
 * white is spared when a symbol is recoloured, snow, waves and openings stay visible in any
 * colour.
 */
import type { PointItem } from './item'
import { BROWN, GREEN, line, RED, SAND, STONE, solid, WATER, WHITE } from './pen'

/**
 * The snow stays inside the mountain: at y = 11.6 it reaches 3.6 to each side and the slope about
 * 4.7, which leaves a brown rim.
 */
const PEAK =
  solid('M12 3.6L21.8 20.4H2.2z', BROWN, 1.4) +
  solid('M12 5.4l3.6 6.2-1.9-.6L12 13.2l-1.7-2.2-1.9.6z', WHITE, 0.4)

const VOLCANO =
  line('M12 7.4V2.2M8.4 6.6L6.6 3.2M15.6 6.6l1.8-3.4', RED, 2) +
  solid('M8.4 10.4h7.2L21.6 20.8H2.4z', BROWN, 1.2) +
  line('M10.2 10.8l-.6 4.2M13.6 10.8l.6 5.6', WHITE, 1.5)

const LAKE =
  solid(
    'M2.6 11.6c.2-3.6 4-4 6.4-5.2 3-1.6 5.2-1.8 7 .2 1.4 1.5 4.2 1.4 5.2 4 1.2 3.4-1.8 4.8-3.6 6.6-2.2 2.2-4.8 1-7.4 1.6C6.4 19.8 2.4 16.4 2.6 11.6z',
    WATER,
  ) +
  line(
    'M6.4 11.2c1.2-1 2.4-1 3.6 0s2.4 1 3.6 0 2.4-1 3.6 0M6.4 15c1.2-1 2.4-1 3.6 0s2.4 1 3.6 0 2.4-1 3.6 0',
    WHITE,
    1.4,
  )

/**
 * The side stream ends at (16.2, 9.4), one unit above a point of the main river. That is within
 * half of the main stroke of 3, so the two join without a gap.
 */
const RIVER =
  line('M6.4 2.6c5.6 2 11 4.2 9.8 7.8-1.1 3.2-9.6 3-9.4 6.6.2 3 5 4 9.8 4.4', WATER, 3) +
  line('M20.8 4.4c-1 2.2-2.4 3.8-4.6 5', WATER, 1.8)

const SPRING =
  solid('M12 2.6c2.6 3.6 4 5.4 4 7.4a4 4 0 0 1-8 0c0-2 1.4-3.8 4-7.4z', WATER) +
  line(
    'M6.4 15.4c1.2 1.6 3.2 2.4 5.6 2.4s4.4-.8 5.6-2.4M3 17.4c1.8 2.6 5 4 9 4s7.2-1.4 9-4',
    WATER,
    1.8,
  )

/**
 * The opening runs to 21.8, below the foot of the rock at 20.8, so it is open at the bottom. Its
 * two dips to about y = 16.6 leave points of rock hanging down.
 */
const CAVE =
  solid(
    'M1.8 20.8c1-5.8 3.2-8 4.6-11.4C7.6 6.2 9.4 3.6 12.4 3.6c3.4 0 4.6 3 6 6.2 1.2 2.8 3 5.4 3.8 11z',
    STONE,
  ) +
  solid('M6.8 21.8c0-4 .6-7.2 2-8.8l1.2 3.8 1.4-5h1l1.4 4.6 1.4-3.6c1.4 1.6 2 4.8 2 9z', WHITE, 0.4)

/** A conifer of three steps whose top stands at (x, y). */
function conifer(x: number, y: number): string {
  // Relative steps that widen downwards to 6 on each side, 14 below the top. With its trunk a tree
  // is 17.6 high, so the one at (16.4, 4) ends at 21.6 and reaches x = 22.4, still inside the box.
  const crown = 'l3.8 5h-1.8l3 4.4h-2l3 4.6h-12l3-4.6h-2l3-4.4h-1.8z'
  return solid(`M${x} ${y}${crown}`, GREEN, 0.8) + line(`M${x} ${y + 14}v3.6`, BROWN, 1.8)
}

/** A dune over the dots that mark sand on maps. */
const SAND_DUNE =
  line('M2.2 16.8C7 16 7.6 6.8 12.4 6.8c4.4 0 4.6 8 9.4 10', SAND, 2.2) +
  line(
    'M12.4 12h.01M9.4 16h.01M14.8 16h.01M5.4 20.4h.01M10 20.4h.01M14.6 20.4h.01M19.2 20.4h.01',
    SAND,
    2.4,
  )

/**
 * The three white strokes share the middle (11.6, 15) and form a star of six arms.
 */
const GLACIER =
  solid('M2 20.6L9.6 4l3.6 5.2 2-2.2L22 20.6z', WATER, 1.2) +
  line('M11.6 11v8M8.1 13l7 4M15.1 13l-7 4', WHITE, 1.5)

export const LANDFORMS: PointItem[] = [
  { id: 'peak', name: '山峰', halo: false, svg: PEAK },
  { id: 'volcano', name: '火山', halo: false, svg: VOLCANO },
  { id: 'lake', name: '湖泊/水库', halo: false, svg: LAKE },
  { id: 'river', name: '河流', halo: false, svg: RIVER },
  { id: 'spring', name: '泉', halo: false, svg: SPRING },
  { id: 'cave', name: '溶洞', halo: false, svg: CAVE },
  { id: 'forest', name: '林地', halo: false, svg: conifer(8, 2.6) + conifer(16.4, 4) },
  { id: 'sand', name: '沙地', halo: false, svg: SAND_DUNE },
  { id: 'glacier', name: '冰川', halo: false, svg: GLACIER },
]
