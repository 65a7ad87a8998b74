import type { PointItem } from './item'

export const WATER_POWER: PointItem[] = [
  {
    id: 'dam',
    name: '水坝',
    halo: true,
    svg: `<circle cx="12" cy="12" r="8" fill="currentColor"/>`,
  },
  {
    id: 'powerplant',
    name: '电厂',
    halo: true,
    svg: `<circle cx="12" cy="12" r="8" fill="currentColor"/>`,
  },
  {
    id: 'substation',
    name: '变电站',
    halo: true,
    svg: `<circle cx="12" cy="12" r="8" fill="currentColor"/>`,
  },
  {
    id: 'tower',
    name: '输电塔',
    halo: false,
    svg: `<circle cx="12" cy="12" r="8" fill="currentColor"/>`,
  },
  {
    id: 'well',
    name: '水井',
    halo: true,
    svg: `<circle cx="12" cy="12" r="8" fill="currentColor"/>`,
  },
  {
    id: 'canal',
    name: '渠道',
    halo: false,
    svg: `<circle cx="12" cy="12" r="8" fill="currentColor"/>`,
  },
  {
    id: 'pump',
    name: '泵站',
    halo: true,
    svg: `<circle cx="12" cy="12" r="8" fill="currentColor"/>`,
  },
]
