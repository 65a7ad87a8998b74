import type { LandClass } from '../../core/state/records'

const PRESETS = [
  ['reside', '居住用地', '#F0B93B', '村庄、居民点、住宅'],
  ['industry', '工业用地', '#9B7FBF', '厂房、工业园区'],
  ['commerce', '商业用地', '#E8624A', '商店、集市、旅游服务'],
  ['culture', '文化教育用地', '#E06FA8', '学校、文化设施'],
  ['farm', '农业用地', '#C6D95F', '耕地、农田、菜地'],
  ['eco', '生态用地', '#3E9B57', '林地、绿地、生态廊道'],
  ['water', '水域', '#4E9FD1', '河流、湖泊、池塘'],
  ['roaduse', '道路交通用地', '#8A8F98', '公路、村道、桥梁'],
]

/** The classes that everybody begins with. Older records name them by their place here. */
export const presetClasses = (): LandClass[] =>
  PRESETS.map(([id, name, color, desc]) => ({ id, name, color, desc, on: true }))
