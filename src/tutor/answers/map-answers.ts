/*
 * Words the answers about the open map, each as a list of pieces made mostly by `point` from a
 * heading and a sentence. The functions read the grid, contours, frame and sight line from the
 * shared state S when called, and most start by checking that what they need is there. `asked`
 * settles for several of them which piece of the map a question means, and the measuring is left
 * to the region and terrain modules. Places travel as cell indexes, which `whereIs` and `partOf`
 * put into words; an index below 0 means that there is no such cell.
 */
import { fmt, inMetres, toldDifference } from '../../core/basics/numbers'
import { isInClass } from '../../core/state/mode'
import type { Box, WorkGrid } from '../../core/state/records'
import { S } from '../../core/state/state'
import { obstacleOf } from '../../mapview/analysis/sight-panel'
import { ifAssumed } from '../../terrain/grid/ground-size'
import { hasSeaFloor } from '../../terrain/ground/sea-floor'
import { showsSlopes, slopesOf } from '../../terrain/ground/slopes'
import { heightsOf, wholeGrid } from '../region/heights'
import { isTooWide, percent } from '../region/landform'
import { explained, KINDS, PARTS } from '../region/landform-words'
import { intervalText, regionText, steepText } from '../region/region-brief'
import { groundShown, regionWindow } from '../region/region-stats'
import { factLines, facts, heightRange } from './facts'
import * as figures from './map-figures'
import { extremesOf, partNamed, partOf, whereIs } from './map-places'
import { type Answer, point } from './pieces'
import { wordsIn } from './school-words'
import { uiStateText, usesUI } from './ui-state'

/** The heights of the map, in words. */
function heights(grid: WorkGrid) {
  const [low, high] = heightRange(grid)
  return { range: `${fmt(low, 0)}~${inMetres(high)}`, relief: inMetres(toldDifference(high, low)) }
}

/**
 * Put together once on loading, as it doesn't depend on the map.
 */
const READING = `${explained(PARTS)}。`

/** What the words of a question mean. */
export const meanings = (question: string): Answer =>
  wordsIn(question).flatMap(([word, meaning]) => point(word, `${meaning}。`))

/** What school books answer, with what the open map adds. */
export const lesson = (text: string, ofMap?: string): Answer => [
  ...point('结论', `${text}。`),
  ...(ofMap ? point('本图', `${ofMap}。`) : []),
]

/** What kind of land the map is as a whole. */
const itsKind = () => point('本图', `${figures.landform('') || '图幅太宽，分不出来'}。`)

/** Whether the map has land of a kind, which its signs show. */
export const hasKind = (question: string): Answer => [
  ...meanings(`${question}等高线`),
  ...itsKind(),
]

/** Where on Earth the map lies. */
export const whereabouts = (question: string): Answer =>
  lesson('图名写着画的是哪里，经纬度说明它在地球上的位置', figures.place(question))

/** What frames a piece of the map. In class its key turns the screen black. */
const framingTool = () => (isInClass() ? '「工具 → 数据 → 制图工具」里的「裁切」' : '「裁切」（B）')

export function landform(question: string): Answer {
  if (!S.work?.data) {
    return [
      '现在只有底图、没有高程数据，没法判读地形。先载入 DEM：左侧「数据源」里打开本机文件或示例地形，或用「地形」按行政区获取，等高线出来后我就能按高程和等高线告诉你这是什么地形。',
    ]
  }
  // A part of the map named in the question goes before a frame drawn by the user. Without one,
  // regionText gets undefined and picks the region by itself, as it does for `facts`.
  const part = partNamed(question, S.work)
  const brief = regionText(part && { ...part.win, sel: true })
  if (!brief) {
    return [
      `这个选区太小，统计不出可靠的高程。用${framingTool()}框`,
      { bold: '大一点' },
      '的区域，或者先取消框选看整幅图。',
    ]
  }
  const { s, k, items } = brief
  // Such a map gets its kind and its heights only. The empty question holds no word for a frame,
  // so `height` speaks of the whole map.
  if (isTooWide(s)) {
    return [...point('地形类型', `${k.kind}。${k.basis.join('，')}。`), ...height('')]
  }
  const whole: Answer = [
    { muted: '你还没框选，下面按' },
    { bold: '整幅图' },
    { muted: `统计。想判读某一块，先用${framingTool()}框出来再问。` },
    '\n\n',
  ]
  // Takes the first item of the brief as the description of the frame, so it depends on the order
  // in which regionText lists them.
  const framed: Answer = [{ bold: '就看你圈出来的这一块' }, `：${items[0][1]}。\n\n`]
  const { lowest, highest } = extremesOf(S.work, s.win)
  const reasons = k.basis.join('；')
  // The mean slope is left out where the reasons already give it, so that it isn't told twice, and
  // where the region has no slopes.
  const slope =
    reasons.includes('平均坡度') || !s.hasSlopes
      ? ''
      : `；平均坡度 ${fmt(s.meanSlope)}°，最陡 ${steepText(s.maxSlope)}${ifAssumed(S.dem)}`
  // The density of lines needs both a contour interval and slopes; lacking either, only the
  // general reading is shown.
  const lines =
    s.iv && s.hasSlopes
      ? `本区每公里约穿过 ${fmt(s.dens)} 条等高线${ifAssumed(S.dem)}（等高距 ${intervalText(s.iv)}）。`
      : ''
  // One opening at most: none for a named part, the frame if there is one, otherwise the hint that
  // the whole map was taken. The finer kind `k.sub` is also left out for a named part.
  return [
    ...(part ? [] : S.boxSel ? framed : whole),
    ...[{ bold: '结论' }, `：${part?.name ?? '这块'}是 `, { bold: k.kind }],
    ...(k.sub && !part ? ['，局部属于 ', { bold: k.sub }] : []),
    '。\n',
    ...point('依据', `${reasons}；相对高差 ${inMetres(s.relief)}${slope}。`),
    ...point(
      '地势',
      `${figures.trendOf(S.work, s.win)}；最高处在${partOf(S.work, highest)}，最低处在${partOf(S.work, lowest)}。`,
    ),
    ...point('怎么看出来', READING + lines),
    ...point('再想一想', '用「剖面」工具横着切一条线，看剖面的形状和这个结论对不对得上。'),
  ]
}

const NO_CONTOURS = '图上还没有等高线。先载入 DEM，或用「地形」按行政区获取，等高线出来后再问我。'

export function interval(): Answer {
  // The interval comes from the contours as drawn, so without them there is nothing to tell.
  if (!S.contours) return [NO_CONTOURS]
  const metres = intervalText(S.contours.interval)
  return [
    ...point('结论', `本图等高距 ${metres}。`),
    ...point('依据', `等高距是相邻两条等高线的高差：跨过一条线，就升高或降低 ${metres}。`),
    ...point('怎么读', '找两条有数字的等高线，数值之差 ÷ 它们隔的格数，就是等高距。'),
  ]
}

/** Contours show the parts of landforms: which one stands at a place, its frame tells. */
export function signs(question: string): Answer {
  // A frame marks one place, so the question which landform it is can be answered by measuring.
  if (S.boxSel) return landform(question)
  const named = Object.entries(PARTS).filter(([part]) => question.includes(part))
  const hint = { muted: `想知道图上某一处是哪一种，用${framingTool()}框出那里再问我。` }
  // A question that names no part gets all of them explained; the empty selection would leave the
  // sentence blank.
  const parts = named.length ? Object.fromEntries(named) : PARTS
  return [...point('看那里的等高线', `${explained(parts)}。`), hint]
}

/** Lines that meet at a cliff leave open how much lies above the highest of them, and below the lowest. */
export const cliff = (): Answer => [
  ...point(
    '结论',
    '数一数陡崖处有几条等高线重合，设为 n，等高距为 d：(n−1)d ≤ 相对高度 < (n+1)d。',
  ),
  ...point('举例', '等高距 100 m、3 条重合，陡崖高 200 m 到 400 m（不含 400 m）。'),
]

export function sight(): Answer {
  const { los } = S
  // Without a sight line this still says 看得见, but the next line then drops it. Keep the test on
  // `los` there.
  const verdict = los?.blocked ? `被${obstacleOf(los)}挡住，看不见` : '看得见'
  const found = los ? `刚才画的那条线：${verdict}。` : ''
  return [
    ...point('结论', `两点之间没有更高的地面挡住，就能看见。${found}`),
    ...point(
      '依据',
      '等高线高处密、低处疏是凹坡，能看见；高处疏、低处密是凸坡，会挡住。隔得很远时，地球的弯曲也会挡住视线。',
    ),
    ...point('动手', '用「通视」工具从观察点拖到目标点，看看中间有没有被挡住。'),
  ]
}

export function spacing(): Answer {
  if (!S.contours) return [NO_CONTOURS]
  // There may be no region, or one without slopes. The sentence on the mean slope is then left out
  // and the rest still holds.
  const region = regionText()?.s
  const mean = region?.hasSlopes ? `平均坡度 ${fmt(region.meanSlope)}°${ifAssumed(S.dem)}。` : ''
  const interval = intervalText(S.contours.interval)
  return [
    ...point('结论', '等高线越密，坡越陡；越疏，坡越缓。'),
    ...point(
      '依据',
      `本图等高距 ${interval}。相邻两条等高线的高差是固定的，爬同样的高度，水平距离越长，坡就越缓。${mean}`,
    ),
    ...point('再看一眼', '找出图上最密和最疏的两段，比一比相邻两条线隔多远。'),
  ]
}

/** What school books say to a question of the kind of land that the map is. */
function ofItsKind(question: string): Answer {
  // The kind of the region may carry more words after its name, hence startsWith; the first
  // fitting key of KINDS wins. Its name is put before the question so that `meanings` finds the
  // entry for that kind.
  const kind = Object.keys(KINDS).find((name) => regionText()?.k.kind.startsWith(name))
  return kind ? meanings(`${kind}${question}`) : []
}

export const goodAndBad = (question: string): Answer => [...itsKind(), ...ofItsKind(question)]

export function use(): Answer {
  const { length } = S.land.items
  const land = length
    ? `你已经圈了 ${length} 块用地，可以按颜色对照图例逐块判断。`
    : '你还没有圈用地类型，可以用「用地类型」工具把不同区域圈出来再分析。'
  // Without heights only the advice on loading a DEM and the count of parcels remain.
  if (!S.work?.data) {
    return [
      `现在只有底图、没有地形数据，判断「适合做什么」还需要高程和坡度信息。先载入 DEM 更稳妥。${land}`,
    ]
  }
  const { relief, range } = heights(S.work)
  const ground = groundShown()
  // The first share is that of ground below 5°. It is told only where the ground shown is fit for
  // slopes.
  const flat = showsSlopes(ground)
    ? `，坡度小于 5° 的地面占 ${percent(slopesOf(ground).shares[0])}${ifAssumed(S.dem)}`
    : ''
  return [
    ...point('结论', '先看坡度，再看水源和交通，最后看现在的土地利用。'),
    ...ofItsKind('适合什么'),
    ...point(
      '依据',
      `本图相对高差 ${relief}，高程 ${range}${flat}。等高线稀疏、靠近水源的缓坡适合耕作和建设；25° 以上的陡坡宜退耕还林，保持水土。`,
    ),
    land,
  ]
}

/** The piece of the map that a question is about, and its name. */
function asked(question: string, grid: WorkGrid): { win: Box; name: string; isPart?: boolean } {
  // A named part comes first, then the frame, then the whole map. The frame counts only if the
  // question refers to it: with a frame drawn, 这里最高多少 is about the frame, but 最高点在哪 is about the
  // whole map.
  const named = partNamed(question, grid)
  if (named) return { ...named, isPart: true }
  const framed = S.boxSel && /[框圈选]|这里/.test(question) && regionWindow()
  return framed
    ? { win: framed, name: '框选区域', isPart: true }
    : { win: wholeGrid(grid), name: '本图' }
}

const NO_HEIGHTS = '当前是纯底图，没有高程数据。载入 DEM 之后我可以告诉你最高点、最低点和相对高差。'

export function height(question: string): Answer {
  const { work } = S
  if (!work?.data) return [NO_HEIGHTS]
  const { win, name } = asked(question, work)
  const { lowest, highest } = extremesOf(work, win)
  // This is the index of a cell and not a height, so land below sea level passes. It is checked
  // before any figures are put into words.
  if (highest < 0) return [`${name}没有高程数据。`]
  const { mn: low, mx: high, mean } = heightsOf(work, win)
  const interval = S.contours ? intervalText(S.contours.interval) : '尚未生成'
  return [
    ...point(
      '结论',
      `${name}最高 ${inMetres(high)}，最低 ${inMetres(low)}，相对高差约 ${inMetres(toldDifference(high, low))}。`,
    ),
    ...point('位置', `最高点在${whereIs(work, highest)}；最低点在${whereIs(work, lowest)}。`),
    ...point(
      '依据',
      `这是${name}高程数据里的最高值和最低值，平均海拔 ${inMetres(mean)}。图上等高距 ${interval}。`,
    ),
    ...point('动手', '某一点的海拔用「高程查询」点出来；两点的海拔相减，就是它们的相对高度。'),
  ]
}

export function steepest(question: string): Answer {
  const { work } = S
  if (!work?.data) return [NO_HEIGHTS]
  const { win, name, isPart } = asked(question, work)
  const ground = groundShown()
  // Each check rules out one reason for having no steepest place: too wide a map, no heights, too
  // small a piece, flat ground. Their order picks the message.
  if (!showsSlopes(ground)) return ['图幅太宽，看不出坡度。换一幅范围小一些的地形再问。']
  if (extremesOf(work, win).highest < 0) return [`${name}没有高程数据。`]
  // For the whole map the window is left out, and only a part or a frame limits the search.
  const { max, mean, at } = slopesOf(ground, isPart ? win : undefined)
  // Must come before the test for flat ground, so that a piece without any slope values isn't
  // called flat.
  if (Number.isNaN(mean)) return [`${name}太小，算不出坡度。`]
  if (at < 0) return [`${name}是平的，没有哪里更陡。`]
  return [
    ...point(
      '结论',
      `${name}最陡的地方在${whereIs(work, at)}，坡度约 ${steepText(max)}${ifAssumed(S.dem)}。`,
    ),
    ...point('依据', `平均坡度 ${fmt(mean)}°${ifAssumed(S.dem)}。等高线越密，坡越陡。`),
    ...point('再看一眼', '找到那里，看看是不是图上等高线最密的地方。'),
  ]
}

export function flow(question: string): Answer {
  const { work } = S
  if (!work?.data) return [NO_HEIGHTS]
  const { win, name } = asked(question, work)
  // Only the lowest cell matters here, and a negative index again means that the piece has no
  // heights.
  const { lowest } = extremesOf(work, win)
  if (lowest < 0) return [`${name}没有高程数据。`]
  return [
    ...point(
      '结论',
      hasSeaFloor(work.dem)
        ? '河流往低处流，最后流进海里。'
        : `河流往低处流。${name}最低的地方在${whereIs(work, lowest)}。`,
    ),
    ...point('依据', '水顺着山谷流下去：等高线向高处凸出，河流就往相反的方向流。'),
    ...point('再看一眼', '从高处找一条山谷，顺着它往下，看看是不是通到那里。'),
  ]
}

export function water(): Answer {
  // The rest of this answer is general and needs no grid; only this sentence depends on one.
  const fall = S.work?.data ? `本图相对高差 ${heights(S.work).relief}，落差越大水流越急。` : ''
  return [
    ...point('结论', '河流发育在山谷里，那里的等高线向高处凸出。'),
    ...point(
      '依据',
      `等高线向高处凸是山谷，会汇水；向低处凸是山脊，是分水岭。河流穿过等高线密集的地方，水流最急。${fall}`,
    ),
    ...point('动手', '用「剖面」工具横穿一条山谷线，剖面上能看到 V 形的谷地。'),
  ]
}

export function everything(): Answer {
  // What the screen shows is added only if the user lets answers draw on it.
  const state: Answer = usesUI() ? ['\n', { bold: '界面上' }, `：${uiStateText()}`] : []
  return [
    { bold: '图上现在是这样' },
    `\n${factLines(facts()).join('\n')}`,
    ...state,
    '\n\n你可以问：等高线为什么疏密不同？这片地形适合做什么？最高点多高？',
  ]
}

export const overview = (): Answer => [
  '这套工具的主要用法：\n',
  '· 在「数据源」里载入 DEM，或在「地形」里按省、市、县获取\n',
  '· 等高距、颜色和注记在「等高线处理」里改\n',
  '· 剖面、通视、框选、路线、标注和用地都在「制图工具」里\n',
  '· 窗口底部切换二维、三维和制图，图例在画布左下角\n',
  '想让我讲哪一块？',
]
