import type { PointItem } from './item'

export const POSTS: PointItem[] = [
  {
    id: 'meteo',
    name: '气象站',
    halo: true,
    svg: `<circle cx="12" cy="12" r="8" fill="currentColor"/>`,
  },
  {
    id: 'hydrology',
    name: '水文站',
    halo: true,
    svg: `<circle cx="12" cy="12" r="8" fill="currentColor"/>`,
  },
  {
    id: 'monitor',
    name: '监测点',
    halo: true,
    svg: `<circle cx="12" cy="12" r="8" fill="currentColor"/>`,
  },
  {
    id: 'boundary',
    name: '界桩',
    halo: true,
    svg: `<circle cx="12" cy="12" r="8" fill="currentColor"/>`,
  },
  {
    id: 'checkpoint',
    name: '检查站',
    halo: true,
    svg: `<circle cx="12" cy="12" r="8" fill="currentColor"/>`,
  },
  {
    id: 'camping',
    name: '营地',
    halo: false,
    svg: `<circle cx="12" cy="12" r="8" fill="currentColor"/>`,
  },
  {
    id: 'parking2',
    name: '服务区',
    halo: true,
    svg: `<circle cx="12" cy="12" r="8" fill="currentColor"/>`,
  },
  {
    id: 'emergency',
    name: '应急避难场所',
    halo: true,
    svg: `<circle cx="12" cy="12" r="8" fill="currentColor"/>`,
  },
]
