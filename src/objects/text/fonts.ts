/** The fonts that texts can name, with the families that stand for each on Windows, macOS and Linux. */
const FAMILIES: Record<string, string> = {
  微软雅黑: '"Microsoft YaHei", "PingFang SC", "Noto Sans CJK SC", sans-serif',
  宋体: 'SimSun, "Songti SC", "Noto Serif CJK SC", serif',
  黑体: 'SimHei, "Heiti SC", "Noto Sans CJK SC", sans-serif',
  楷体: 'KaiTi, "Kaiti SC", STKaiti, "AR PL UKai CN", serif',
  仿宋: 'FangSong, STFangsong, "AR PL UMing CN", serif',
  Arial: 'Arial, "Liberation Sans", "Microsoft YaHei", "PingFang SC", sans-serif',
  'Times New Roman': '"Times New Roman", "Liberation Serif", SimSun, "Songti SC", serif',
}

export const FONTS = Object.keys(FAMILIES)

/** What a text's font means to the browser. */
export const familiesOf = (font: string) => (Object.hasOwn(FAMILIES, font) ? FAMILIES[font] : font)
