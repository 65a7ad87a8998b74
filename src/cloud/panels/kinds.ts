/** What a shared lesson or a pupil's work can be. */
export const KINDS = [
  '等高线地形图',
  '三维地形',
  '剖面与通视',
  '土地利用',
  '地图制图',
  '课程包',
] as const

/** Whom a lesson is for. */
export const STAGES = ['初中', '高中', '大学', '教师培训'] as const
