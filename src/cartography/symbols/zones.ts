import type { PointItem } from './item'

export const ZONES: PointItem[] = [
  {
    id: 'zone_home',
    name: '住宅',
    halo: true,
    svg: `<circle cx="12" cy="12" r="8" fill="currentColor"/>`,
  },
  {
    id: 'zone_biz',
    name: '商业',
    halo: true,
    svg: `<circle cx="12" cy="12" r="8" fill="currentColor"/>`,
  },
  {
    id: 'zone_ind',
    name: '工业',
    halo: true,
    svg: `<circle cx="12" cy="12" r="8" fill="currentColor"/>`,
  },
  {
    id: 'zone_edu',
    name: '文教',
    halo: true,
    svg: `<circle cx="12" cy="12" r="8" fill="currentColor"/>`,
  },
  {
    id: 'zone_park',
    name: '公园绿地',
    halo: true,
    svg: `<circle cx="12" cy="12" r="8" fill="currentColor"/>`,
  },
  {
    id: 'zone_gov',
    name: '行政办公',
    halo: true,
    svg: `<circle cx="12" cy="12" r="8" fill="currentColor"/>`,
  },
  {
    id: 'zone_med',
    name: '医疗卫生',
    halo: true,
    svg: `<circle cx="12" cy="12" r="8" fill="currentColor"/>`,
  },
  {
    id: 'zone_hub',
    name: '交通枢纽',
    halo: true,
    svg: `<circle cx="12" cy="12" r="8" fill="currentColor"/>`,
  },
]
