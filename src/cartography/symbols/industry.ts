import type { PointItem } from './item'

export const INDUSTRY: PointItem[] = [
  {
    id: 'mine',
    name: '矿山',
    halo: true,
    svg: `<circle cx="12" cy="12" r="8" fill="currentColor"/>`,
  },
  {
    id: 'factory',
    name: '工厂',
    halo: true,
    svg: `<circle cx="12" cy="12" r="8" fill="currentColor"/>`,
  },
  {
    id: 'oilfield',
    name: '油井',
    halo: false,
    svg: `<circle cx="12" cy="12" r="8" fill="currentColor"/>`,
  },
  {
    id: 'quarry',
    name: '采石场',
    halo: false,
    svg: `<circle cx="12" cy="12" r="8" fill="currentColor"/>`,
  },
  {
    id: 'orchard',
    name: '果园',
    halo: false,
    svg: `<circle cx="12" cy="12" r="8" fill="currentColor"/>`,
  },
  {
    id: 'rice',
    name: '稻田',
    halo: false,
    svg: `<circle cx="12" cy="12" r="8" fill="currentColor"/>`,
  },
  {
    id: 'grassland',
    name: '牧草地',
    halo: false,
    svg: `<circle cx="12" cy="12" r="8" fill="currentColor"/>`,
  },
  {
    id: 'windmill',
    name: '风车',
    halo: false,
    svg: `<circle cx="12" cy="12" r="8" fill="currentColor"/>`,
  },
]
