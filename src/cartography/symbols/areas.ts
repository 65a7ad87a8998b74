/*
 * Lists the ground covers, each as a translucent fill, an outline colour and a motif that repeats
 * over the region. Motifs are strings of markup joined in painting order, so later pieces lie over
 * earlier ones. A smaller `gap` packs the motif more densely: grass at 5 stands closer than
 * orchards at 8.
 */
import type { AreaItem } from './item'
import { disc, line, solid } from './pen'

const DARK_GREEN = '#2f5f33'

/** A small tree of two stacked triangles. */
function conifer(x: number, y: number): string {
  // All steps are relative to the top, so the tree moves as a whole. The crown ends 3.6 below it
  // and the trunk 4.6 below, so the tree at (7.2, 2.8) reaches 7.4, inside its tile.
  const crown = `M${x} ${y}l1.3 1.9h-.7l1.1 1.7h-3.4l1.1-1.7h-.7z`
  return solid(crown, DARK_GREEN, 0.3) + line(`M${x} ${y + 3.7}v.9`, '#6b4a2a', 0.6)
}

/**
 * The prefix in the ids keeps these apart from point symbols of the same name, such as `rice` and
 * `orchard`.
 */
export const AREAS: AreaItem[] = [
  {
    id: 'area_forest',
    name: '森林',
    area: true,
    fill: 'rgba(74,138,74,.3)',
    stroke: '#3a6a3a',
    gap: 7,
    mark: conifer(2.8, 0.8) + conifer(7.2, 2.8),
  },
  {
    id: 'area_rice',
    name: '稻田',
    area: true,
    fill: 'rgba(152,192,92,.34)',
    stroke: '#5a8a3a',
    gap: 6,
    mark: line(
      'M5 7.4V1M5 6L3 4.6M5 6l2-1.4M5 4.2L3.2 2.9M5 4.2l1.8-1.3M5 2.4L3.6 1.3M5 2.4l1.4-1.1',
      '#4f7d32',
      0.7,
    ),
  },
  {
    id: 'area_grass',
    name: '草地',
    area: true,
    fill: 'rgba(126,176,96,.28)',
    stroke: '#5c8440',
    gap: 5,
    mark: line(
      'M5 7.4C5 5.6 4.9 4 4.7 2.8M4.4 7.4C4.2 5.8 3.4 4.6 2.3 4M5.6 7.4c.2-1.6 1-2.8 2.1-3.4',
      '#4c7434',
      0.8,
    ),
  },
  {
    id: 'area_orchard',
    name: '果园',
    area: true,
    fill: 'rgba(96,160,96,.26)',
    stroke: '#3a6a3a',
    gap: 8,
    mark:
      line('M5 5v2.4', '#6b4a2a', 0.9) +
      disc(5, 3.3, 2.5, '#3f7d45') +
      disc(4.1, 2.9, 0.6, '#c0392b') +
      disc(5.9, 3.8, 0.6, '#c0392b'),
  },
  {
    id: 'area_sand',
    name: '沙地',
    area: true,
    fill: 'rgba(214,178,106,.3)',
    stroke: '#a9823f',
    gap: 5,
    mark:
      disc(2.2, 2.4, 0.6, '#a9823f') +
      disc(6.6, 3, 0.6, '#a9823f') +
      disc(3.8, 5.6, 0.6, '#a9823f') +
      disc(8.2, 7, 0.6, '#a9823f'),
  },
  {
    id: 'area_swamp',
    name: '沼泽湿地',
    area: true,
    fill: 'rgba(110,170,180,.3)',
    stroke: '#3f7f8a',
    gap: 7,
    mark:
      line('M1.8 1.8c.8-.7 1.6-.7 2.4 0s1.6.7 2.4 0 1-.7 1.6-.2', '#2f7f9a', 0.7) +
      line('M5 7.4V3.6M4.4 7.4L3 4.6M5.6 7.4L7 4.6M2.6 7.4h4.8', '#3f7f5a', 0.7),
  },
]
