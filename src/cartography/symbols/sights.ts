import type { PointItem } from './item'

export const SIGHTS: PointItem[] = [
  {
    id: 'viewpoint',
    name: '观景台',
    halo: true,
    svg: `<circle cx="12" cy="12" r="8" fill="currentColor"/>`,
  },
  {
    id: 'pagoda',
    name: '塔',
    halo: false,
    svg: `<circle cx="12" cy="12" r="8" fill="currentColor"/>`,
  },
  {
    id: 'monument',
    name: '纪念碑',
    halo: false,
    svg: `<circle cx="12" cy="12" r="8" fill="currentColor"/>`,
  },
  {
    id: 'flag',
    name: '景点',
    halo: true,
    svg: `<circle cx="12" cy="12" r="8" fill="currentColor"/>`,
  },
  {
    id: 'castle',
    name: '古城',
    halo: false,
    svg: `<circle cx="12" cy="12" r="8" fill="currentColor"/>`,
  },
  {
    id: 'tomb',
    name: '陵园',
    halo: false,
    svg: `<circle cx="12" cy="12" r="8" fill="currentColor"/>`,
  },
  {
    id: 'ruins',
    name: '遗址',
    halo: false,
    svg: `<circle cx="12" cy="12" r="8" fill="currentColor"/>`,
  },
]
