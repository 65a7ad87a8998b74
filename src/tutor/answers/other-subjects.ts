import common from './common-letters.txt?raw'
import plain from './plain-letters.txt?raw'
import { BOOK } from './school-words'
import { TAUGHT, TOPICS } from './topics'

const SUBJECTS = `
气候 气温 温度 天气 降水 降雨 下雨(?![后天时]) 季风 人口 历史 (?<!发展)经济 植被 土壤 地震 矿 工业 宗教 民族 文化
(?<!(地形|地貌|部位).*)名[字称] 这.*叫什么 哪个?[省市县国] 谁(?!能|来|知) 什么时候 几点 导[出入] 插入
太阳 月亮 月球 行星 恒星 宇宙 自转 公转 时区 时差 洋流 潮汐 海水 台风 寒潮 厄尔尼诺 大气 气旋 锋面
电[流压阻路磁荷] 磁[场力极] [浮重摩]力 加速度 牛顿 密度 惯性 杠杆 光的 折射 声音 物体 小球 滑块 斜面
函数 方程 几何 三角形(的|面积|周长) 平行线 数轴 直线和圆 等压线 心电图 法院 抛物线 圆的(面积|周长|半径) 圆周 [正余]弦 坐标系 概率 数列 向量 周长
光合 细胞 基因 遗传 元素 分子 原子 化学 氧化 酸碱 血[压糖管] 心[脏理] 身高 体重 [楼塔树]有?多高 高楼 汽车 楼梯 滑梯 屋顶 人流 坐标轴 斜率
英语 语文 数学 物理 单词 语法 课文 作文 作者 诗 成语 朝代 皇帝 战争 革命 宪法 法律 政治
股票 价格 房价 工资 分数 最[高低]分 成绩 明星 电影 游戏 足球 篮球 全班 生日 心情 笑话
`

/** What names another subject than those of terrain, contours and rivers, as patterns. */
export const OTHER_SUBJECTS = new RegExp(SUBJECTS.trim().split(/\s+/).join('|'), 'g')

const KNOWN = new Set(JSON.stringify([TOPICS, TAUGHT, BOOK]) + common + plain)

/** Letters that neither the tables nor everyday words have: who needs them asks of something else. */
export const strangeLetters = (text: string) =>
  (text.match(/\p{Script=Han}/gu) ?? []).filter((letter) => !KNOWN.has(letter))
