import type { PointItem } from './item'

export const LANDFORMS: PointItem[] = [
  {
    id: 'peak',
    name: '山峰',
    halo: false,
    svg: `<circle cx="12" cy="12" r="8" fill="currentColor"/>`,
  },
  {
    id: 'volcano',
    name: '火山',
    halo: false,
    svg: `<circle cx="12" cy="12" r="8" fill="currentColor"/>`,
  },
  {
    id: 'lake',
    name: '湖泊/水库',
    halo: false,
    svg: `<circle cx="12" cy="12" r="8" fill="currentColor"/>`,
  },
  {
    id: 'river',
    name: '河流',
    halo: false,
    svg: `<circle cx="12" cy="12" r="8" fill="currentColor"/>`,
  },
  {
    id: 'spring',
    name: '泉',
    halo: false,
    svg: `<circle cx="12" cy="12" r="8" fill="currentColor"/>`,
  },
  {
    id: 'cave',
    name: '溶洞',
    halo: false,
    svg: `<circle cx="12" cy="12" r="8" fill="currentColor"/>`,
  },
  {
    id: 'forest',
    name: '林地',
    halo: false,
    svg: `<circle cx="12" cy="12" r="8" fill="currentColor"/>`,
  },
  {
    id: 'sand',
    name: '沙地',
    halo: false,
    svg: `<circle cx="12" cy="12" r="8" fill="currentColor"/>`,
  },
  {
    id: 'glacier',
    name: '冰川',
    halo: false,
    svg: `<circle cx="12" cy="12" r="8" fill="currentColor"/>`,
  },
]
