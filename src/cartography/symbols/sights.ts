/*
 * Draws the symbols of sights as SVG markup in a 24 × 24 box. Most constants hold finished markup,
 * while the binoculars and the standing stones are bare path data that the list passes through
 * `solid`. A recoloured symbol has one colour besides white, so its parts are told apart by gaps
 * and by white drawn on top.
 */
import type { PointItem } from './item'
import { BROWN, GREY, line, RED, STONE, solid, WHITE } from './pen'

const BINOCULARS =
  'M17.25 4.5c1.5 2.250 1.5 2.250 2.250 4.260.75 1.740.75 7.740.75 7.740 0 .75-6 .75-6 0V15s0-.75-.75-1.5v-1.5h-3v.75c0 .75-.75 1.5-.75 2.250v1.5c0 .75-6 .75-6 0 0 0 0-6 .75-7.740.75-2.010.75-2.010 2.250-4.260 0-.75 3-.75 3 0V6h4.5V4.5c0-.75 3-.75 3 0z' +
  'M4.5 18c-2.250 0-2.250 3.750 0 3.750H9c2.250 0 2.250-3.750 0-3.750zM15 18c-2.250 0-2.250 3.750 0 3.750h4.5c2.250 0 2.250-3.750 0-3.750z'

/**
 * The roofs stay separate through narrow gaps: the top one ends at 7.6 + 0.45 = 8.05 and the next
 * begins at 8.8 - 0.45 = 8.35. The white door comes last and runs past the base to cut it open.
 */
const PAGODA =
  line('M12 1.6v3', BROWN, 1.6) +
  solid('M12 4l4.6 3.6H7.4zM9.4 8.8h5.2l3.4 3H6zM8.6 13h6.8l4 3.2H4.6z', BROWN, 0.9) +
  solid('M7.4 17.6h9.2v3.8H7.4z', BROWN, 0.9) +
  solid('M11 22v-2.6h2V22z', WHITE, 0.4)

const OBELISK =
  solid('M12 2l2.2 3 .8 9.8H9L9.8 5z', STONE) + solid('M7 16.8h10v1H7zM4 19.8h16v1.4H4z', STONE)

/**
 * The pole's right edge is at 6.8 and the cloth's stroke begins at 7.3, so they remain apart in
 * one colour.
 */
const FLAG =
  line('M5.8 2.8v18.6', GREY, 2) +
  solid('M7.8 4c4-1.8 6.6 1.8 12.4 0v8.8c-5.8 1.8-8.4-1.8-12.4 0z', RED)

const CITY_GATE =
  solid('M12 2.4c-1.4 1.6-4 2.6-7.2 2.8l1.4 2h11.6l1.4-2C16 5 13.4 4 12 2.4z', BROWN, 0.8) +
  solid('M7.4 8.4h9.2v1.4H7.4z', BROWN, 0.6) +
  solid('M2.4 21.2v-9.6h2.8v1.8h2.6v-1.8h2.8v1.8h2.8v-1.8h2.8v1.8h2.6v-1.8h2.8v9.6z', STONE, 0.8) +
  solid('M9.8 22v-2.6c0-2.8 4.4-2.8 4.4 0V22z', WHITE, 0.4)

const TOMBSTONE =
  solid('M6.8 18V8.4c0-7 10.4-7 10.4 0V18z', STONE) +
  solid('M4 20.2h16v1.4H4z', STONE) +
  line('M12 7v7.6M9.2 9.4v4M14.8 9.4v4', WHITE, 1.4)

/**
 * The strings join into a single path, so one fill and one stroke serve the whole drawing.
 */
const STANDING_STONES =
  'M2.250 9c0-.75 4.5-.75 4.5 0v11.250c0 .75-4.5.75-4.5 0zM9.750 9c0-.75 4.5-.75 4.5 0v11.250c0 .75-4.5.75-4.5 0z' +
  'M18 10.5c-.75-.75-3.750 2.250-3 3l5.250 6.750c.75.75 2.250.75 3 0-1.5-1.5-1.5-3.750-.75-4.5z' +
  'M9.750 3h-7.5c-.75 0-.75 4.5 0 4.5h12c.75 0 .75-3 0-3-2.250 0-4.5-.75-4.5-1.5z'

export const SIGHTS: PointItem[] = [
  { id: 'viewpoint', name: '观景台', halo: true, svg: solid(BINOCULARS, GREY, 0.4) },
  { id: 'pagoda', name: '塔', halo: false, svg: PAGODA },
  { id: 'monument', name: '纪念碑', halo: false, svg: OBELISK },
  { id: 'flag', name: '景点', halo: true, svg: FLAG },
  { id: 'castle', name: '古城', halo: false, svg: CITY_GATE },
  { id: 'tomb', name: '陵园', halo: false, svg: TOMBSTONE },
  { id: 'ruins', name: '遗址', halo: false, svg: solid(STANDING_STONES, STONE, 0.4) },
]
