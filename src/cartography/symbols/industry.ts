/*
 * Draws the point symbols of mining, industry and farming and lists them for the library. Thin
 * things are strokes and bodies are filled outlines, joined in painting order. Fruits and grains
 * are repeated from small tables of places, so one more takes only another row.
 */
import type { PointItem } from './item'
import { BROWN, disc, GREEN, GREY, INK, line, RED, ring, SAND, STONE, solid, WHITE } from './pen'

/**
 * Both hammers mirror each other about x = 12, so the x values of matching points add up to 24, as
 * 4.4 and 19.6 do. Move them in pairs.
 */
const CROSSED_HAMMERS =
  line('M4.4 20.8L16.8 6.4M19.6 20.8L7.2 6.4', INK, 2.2) +
  line('M15.2 3.8l4.8 4.2M8.8 3.8L4 8', INK, 3.6)

const FACTORY =
  solid('M2.8 20.8v-9.4l5 3v-3l5 3V3.6h3.4l.6 7.8h4.4v9.4z', GREY) +
  solid('M5.6 17h2v1.8h-2zM10.2 17h2v1.8h-2zM14.8 17h2v1.8h-2z', WHITE, 0.4)

/**
 * The legs meet at (12.4, 7.6), where the middle of the beam is at about 7.1. Its stroke of 2.4
 * covers the difference, so beam and legs must move together.
 */
const PUMPJACK =
  line('M5.2 8.8l15.2-3.6', INK, 2.4) +
  solid('M3 6.4c2.2 1.6 3 4 2.4 7-2-.8-3.4-3.6-2.4-7z', INK, 1.2) +
  line('M12.4 7.6L8.8 20.4M12.4 7.6L16 20.4M10.2 15.6h4.4', INK, 1.8) +
  line('M4.6 13v7.4M3 21h18', INK, 1.8) +
  ring(19.2, 15, 2, INK, 1.8)

const PICK_AND_ROCKS =
  line('M6.8 14.4L15.6 5.6', STONE, 2.2) +
  solid('M10 2.8c5.6-.4 9.2 3.4 9.2 9-1.4-3.8-5.2-7.6-9.2-9z', STONE, 1.6) +
  solid('M2.6 21.2l.6-3.2 3.4-1.4 3.2 1.4.8 3.2zM13 21.2l.8-4.4 3.6-1.6 3.4 2 .6 4z', STONE)

/**
 * Each fruit has a white ring beneath its disc. In a single colour, this ring is all that sets it
 * off from the crown.
 */
const FRUIT_TREE =
  line('M12 14v7.2M8.6 21.4h6.8', BROWN, 2.2) +
  disc(12, 9.4, 7.4, GREEN) +
  [
    [9, 7.4],
    [14.6, 6.6],
    [12, 11.6],
  ]
    .map(([x, y]) => ring(x, y, 1.5, WHITE, 1) + disc(x, y, 1.3, RED))
    .join('')

/** Two rows of grains along a bending ear. */
const RICE_EAR =
  line('M6.4 21.6C7 15.6 9 10.6 14.4 6.4', SAND, 1.7) +
  [
    [16.8, 4.2, 45],
    [12.8, 4.8, 15],
    [17.4, 8.2, 75],
    [9.8, 8.4, 5],
    [14.8, 11.6, 70],
    [7.4, 12.4, -5],
    [12.4, 15.2, 62],
  ]
    .map(
      ([x, y, turn]) =>
        `<g transform="translate(${x} ${y}) rotate(${turn})">${solid('M0-2.6c1.5 1.6 1.5 3.6 0 5.2-1.5-1.6-1.5-3.6 0-5.2z', SAND, 0.6)}</g>`,
    )
    .join('')

const GRASS =
  solid('M10.4 20.4C9.8 13 7 8.6 2.6 7.8c1.6 2.6 2.8 7 3.4 12.6z', GREEN, 0.8) +
  solid('M11.8 20.4c-.2-7 1-13 4.6-16.8-5.6 1.4-7.4 5-7.2 8.4 1 2 1.8 5 2.6 8.4z', GREEN, 0.8) +
  solid('M13.6 20.4c.4-5.4 3-10 8-11.2-2.2 2.8-3.2 6.8-3.6 11.2z', GREEN, 0.8)

/**
 * One closed outline for all four sails, which returns to the hub near (12, 9.7) between one sail
 * and the next.
 */
const SAILS = 'M12 9.4L16.8 2l3 3-7.2 4.6 7.2 4.6-3 3L12 10l-4.8 7.2-3-3 7.2-4.6L4.2 5l3-3z'

/**
 * The tower's top at y = 11 lies just below the hub, and the sails are painted over it.
 */
const WINDMILL = solid('M12 11l3.4 10.2H8.6z', BROWN) + solid(SAILS, BROWN, 0.6)

export const INDUSTRY: PointItem[] = [
  { id: 'mine', name: '矿山', halo: true, svg: CROSSED_HAMMERS },
  { id: 'factory', name: '工厂', halo: true, svg: FACTORY },
  { id: 'oilfield', name: '油井', halo: false, svg: PUMPJACK },
  { id: 'quarry', name: '采石场', halo: false, svg: PICK_AND_ROCKS },
  { id: 'orchard', name: '果园', halo: false, svg: FRUIT_TREE },
  { id: 'rice', name: '稻田', halo: false, svg: RICE_EAR },
  { id: 'grassland', name: '牧草地', halo: false, svg: GRASS },
  { id: 'windmill', name: '风车', halo: false, svg: WINDMILL },
]
