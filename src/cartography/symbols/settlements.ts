/*
 * Draws places from capital to village as markup centred near 12, 12, with reds and ink that
 * recolouring replaces.
 */
import type { PointItem } from './item'
import { disc, INK, line, ring, solid, WHITE } from './pen'

const PLACE_RED = '#d92b2b'
const STAR = 'M12 2.2l3 6.5 7.1.8-5.3 4.8 1.5 7L12 17.8l-6.3 3.5 1.5-7-5.3-4.8 7.1-.8z'

/**
 * The province mark depends on its order: red to 5.6, white to 3.9, then red to 2.5, which leaves
 * a white band 1.4 wide.
 */
export const SETTLEMENTS: PointItem[] = [
  {
    id: 'capital',
    name: '首都',
    halo: true,
    svg: solid(STAR, PLACE_RED) + line(STAR, '#8e1f1f', 1.2),
  },
  {
    id: 'province',
    name: '省会',
    halo: true,
    svg:
      disc(12, 12, 5.6, PLACE_RED) + ring(12, 12, 3.2, WHITE, 1.4) + disc(12, 12, 2.5, PLACE_RED),
  },
  { id: 'pref', name: '地级市', halo: true, svg: ring(12, 12, 5.4, PLACE_RED, 2.2) },
  { id: 'county', name: '县级市', halo: true, svg: ring(12, 12, 4, PLACE_RED, 1.8) },
  { id: 'town', name: '乡镇', halo: true, svg: disc(12, 12, 3.1, INK) },
  {
    id: 'village',
    name: '村庄',
    halo: true,
    svg: solid('M9.4 9.4h5.2v5.2H9.4z', WHITE, 0) + line('M9.4 9.4h5.2v5.2H9.4z', INK, 1.5),
  },
]
