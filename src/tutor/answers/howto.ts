/*
 * Answers questions about how to operate the workbench, and leaves all others alone by returning
 * null, upon which the caller tries its next source. `howtoAnswer` first narrows the list to what
 * commands and controls allow at the moment, then looks for a topic that the question names
 * outright, and only then for one whose words fit a question that asks the way. `describe` turns
 * the entry found into text for the present mode, with a button that starts a walk or points at
 * the control. Nothing is cached, so the same question can get another answer in class.
 */
import { findCommand } from '../../core/joints/commands'
import { isInEdition } from '../../core/outside/edition'
import { isInClass } from '../../core/state/mode'
import { terrainWords } from '../../terrain/read/terrain-formats'
import { aiGuideRun, aiGuideTo } from '../../workbench/guide'
import { HOWTO_STEPS } from './guides'
import type { Answer } from './pieces'

/** Something that can be done with the workbench, and how. */
interface HowTo {
  /**
   * Serves three ends: it is matched against questions, shown in the heading of the answer, and
   * used as the key into HOWTO_STEPS. Renaming it here alone loses the walk.
   */
  topic: string
  /**
   * In class a sentence may be put in front of it, so it has to read well as a second sentence.
   */
  text: string
  /** The control that it is about, as a style sheet names it. */
  sel?: string
  /** A command without which it can't be done. */
  needs?: string
  /** What questions call it, besides its topic. */
  words?: RegExp
  /** It is done in the same way while teaching, or once "工具" has brought the panels back. */
  inClass?: 'as ever' | 'by tools'
  /** The command by which the menu in class has it. */
  aid?: string
}

/** Where several fit a question, the first is meant. */
const HOWTO: HowTo[] = [
  {
    topic: '载入示例地形',
    sel: '[data-preset="mountain"]',
    words: /示例|样例/,
    text: '在左侧「数据」栏的「数据源」里点「山地示例地形」；功能区「文件」页的「示例地形」也一样。',
  },
  {
    topic: '导入本地 DEM',
    inClass: 'by tools',
    sel: '#dropzone',
    words: /(导入|上传|自己|本地|本机).*(地形|高程|数据|dem|DEM)/,
    text: `在「数据源」里点虚线框选择文件，或者把文件直接拖到画布上。能读 ${terrainWords}。`,
  },
  {
    topic: '中国 DEM',
    sel: '#cnProv',
    words:
      /(中国|行政区|[省市县]).*(dem|DEM|下载|高程数据)|(下载|载入|加载|获取).*([省市县]|行政区).*地形/,
    text: '点功能区「数据」页的「地形」，依次选省份、城市、区县，再点「获取并载入 DEM」。高程会自动下载，并按行政边界裁剪。',
  },
  {
    topic: '等高距',
    inClass: 'by tools',
    sel: '#ctInterval',
    words: /等高线.*距(?!离)|(改|调).*等高线.*间隔|等高线.*(调|改|变).*[疏密稀]/,
    text: '在「等高线处理」里改「等高距」，按回车或点「确定」后生效。',
  },
  {
    topic: '计曲线',
    inClass: 'by tools',
    sel: '#ctIndex',
    words: /加粗/,
    text: '在「等高线处理」的「计曲线」里填 5 就是每 5 条加粗一条，填 0 不加粗。线宽在「颜色、线宽」里改，计曲线是它的 2.1 倍。',
  },
  {
    topic: '剖面图',
    inClass: 'by tools',
    sel: '#stGrid [data-tool="pf"]',
    words: /剖面|切开|侧面/,
    text: '按 F 键，或在「制图工具」里点「剖面」，然后在图上按住拖出一条线，松手就弹出剖面图。',
  },
  {
    topic: '通视',
    inClass: 'by tools',
    sel: '#stGrid [data-tool="los"]',
    words: /看得见|遮挡|挡住/,
    text: '按 K 键，或在「制图工具」里点「通视」，然后从观察点拖到目标点，就知道中间有没有被山挡住。',
  },
  {
    topic: '查询高程',
    inClass: 'by tools',
    sel: '#pptRibbon [data-act="tQuery"]',
    words: /[查测量].*(高程|海拔|高度)|(高程|海拔|高度).*[查测量]/,
    text: '按 Q 键，再在图上点一下，底部就显示那里的高程和经纬度。',
  },
  {
    topic: '三维',
    sel: '#viewSwitch [data-view="3d"]',
    needs: 'view3d',
    words: /立体(?!.*平面)|旋转.*(地形|地图|模型|视角)|转山/,
    text: '点窗口底部的「三维地形」，或按 2 键。按住左键拖动是旋转，右键或 Shift+左键是平移，滚轮缩放；垂直夸张在「三维设置」里调。剖面、通视、框选、高程查询和观察点在三维里也能用。',
  },
  {
    topic: '回到二维',
    sel: '#viewSwitch [data-view="2d"]',
    words: /二维(?!码)/,
    text: '点窗口底部的「二维等高线」，或按 1 键。',
  },
  {
    topic: '卫星底图',
    sel: '#d3Sat',
    needs: 'view3d',
    words: /卫星|影像底图|贴图|影像贴/,
    text: '在三维视图里打开「三维设置」，勾选「卫星底图」。地形要有经纬度才贴得上；第一次要联网下载。',
  },
  {
    topic: '用地类型',
    inClass: 'by tools',
    sel: '#btnLand',
    needs: 'tLand',
    words: /用地(?!形|势|图)|地块|土地利用|圈.*地/,
    text: '在「制图工具」里点「用地类型」，选一个类型，在图上依次点击围出地块，双击闭合。双击地块可以命名，没有名称的只显示颜色。',
  },
  {
    topic: '框选区域',
    inClass: 'by tools',
    sel: '#stGrid [data-tool="box"]',
    words: /框选|裁切|拖一?个框|选一块|这块地方/,
    text: '在「制图工具」里点「裁切」，在图上拖出一个框，然后问我「我框选的这块是什么地形？」。',
  },
  {
    topic: '导出图片',
    sel: '#btnExport',
    words: /导出.*图|导出$|出图|存.*图|图.*(存|导出)|png|PNG|截图/,
    text: '点右上角的「导出图片」，或按 Ctrl+E，按屏幕的 2 倍精度存成 PNG。开着的底图也在图上。',
  },
  {
    topic: '导出课件',
    sel: '#pptRibbon [data-act="deckSave"]',
    needs: 'deckSave',
    words: /课件.*(导出|存|发给|带走)|(存|做)成课件/,
    text: '点功能区「文件」页的「另存为 HTML 课件」。存下的文件双击就能打开，地图还能拖动缩放。',
  },
  {
    topic: '导出 PDF',
    sel: '#pptRibbon [data-act="exportPdf"]',
    needs: 'exportPdf',
    words: /pdf|PDF/,
    text: '点功能区「工具」页的「导出 PDF」，在打印窗口里选「另存为 PDF」和横向。',
  },
  {
    topic: '保存项目',
    sel: '#pptRibbon [data-act="projSave"]',
    words: /保存|存盘|存下来/,
    text: '按 Ctrl+S，或点功能区「文件」页的「保存项目」，存进项目库。',
  },
  {
    topic: '制图模式',
    sel: '#viewSwitch [data-view="map"]',
    needs: 'viewMap',
    words: /制图视图|(?<!用)指北针(?!.*用)|(?<!看.*|平面图.*)比例尺(?!.*用)|图廓/,
    text: '点窗口底部的「制图」，或按 3 键。地图会配上图名、指北针、比例尺、图例和图廓；符号从「制图」窗口的符号库拖到图上。',
  },
  {
    topic: '撤销与恢复',
    inClass: 'as ever',
    words: /撤[销回]|重做|恢复|后悔|回退|上一步|误删|找回/,
    text: 'Ctrl+Z 撤销，Ctrl+Y 或 Ctrl+Shift+Z 恢复。',
  },
  {
    topic: '适应窗口',
    text: '点画布右下角的「适应窗口」，或在图上点右键，选「适应画幅」。',
  },
  {
    topic: '学生加入班级',
    sel: '#pptRibbon [data-act="clsManage"]',
    needs: 'clsCreate',
    words: /班级|[进入]班|学生.*(登录|扫码|加入|进.*课堂)/,
    text: '点功能区「授课」页的「管理班级」，建好班级后会得到班级号和 PIN 码。学生不用扫码：在登录页选「我是学生」，填班级号、PIN 码和自己的姓名就进来了。',
  },
  {
    topic: '授课时翻页',
    needs: 'teachStart',
    inClass: 'as ever',
    words: /翻.*页/,
    text: '授课时按 → 到下一页，按 ← 回到上一页。',
  },
  {
    topic: '退出授课',
    needs: 'teachExit',
    inClass: 'as ever',
    words: /(退出|结束|停止|离开).*(授课|上课|放映|课堂)|下课/,
    text: '按 Esc 键，或在页面上点右键（触摸屏上长按），选「退出授课」。',
  },
  {
    topic: '开始授课',
    sel: '#pptRibbon [data-act="teachStart"]',
    needs: 'teachStart',
    words: /授课|上课|放映|讲课/,
    text: '点功能区「授课」页的「开始授课」，或按 F5 从第一页讲起，按 Shift+F5 从当前页讲起。按 → 和 ← 翻页。',
  },
  {
    topic: '课堂计时',
    sel: '#pptRibbon [data-act="tTimer"]',
    aid: 'tTimer',
    words: /计时|秒表/,
    text: '点功能区「工具」页的「课堂计时」，可以倒计时，也能当秒表用。',
  },
  {
    topic: '随机点名',
    sel: '#pptRibbon [data-act="tPicker"]',
    aid: 'tPicker',
    words: /点名|[抽叫].*(学生|同学|人)/,
    text: '点功能区「工具」页的「随机点名」，从班级名单里抽一名学生。',
  },
  {
    topic: '地形小测验',
    sel: '#pptRibbon [data-act="tQuiz"]',
    aid: 'tQuiz',
    words: /测验|出.*题|做题/,
    text: '先载入地形，再点功能区「工具」页的「地形小测验」，就着这张图出几道选择题。',
  },
  {
    topic: '坡度着色',
    sel: '#pptRibbon [data-act="tSlope"]',
    aid: 'tSlope',
    words: /坡.*(颜色|着色|上色)|(着色|上色).*坡/,
    text: '点功能区「工具」页的「坡度着色」，平缓的地面是绿色，越陡越红；再点一次关闭。',
  },
  {
    topic: '插入文字',
    sel: '#pptRibbon [data-act="prepAddText"]',
    needs: 'prepAddText',
    words: /文本框|文字|[写打]字/,
    text: '点功能区「插入」页的「文字」，画面中间就出现一个文字框，双击它输入内容，可以拖动和缩放。',
  },
  {
    topic: '手机遥控',
    sel: '#aiRemoteBtn',
    inClass: 'as ever',
    needs: 'remote',
    words: /手机|遥控|扫码|(?<!插入.*)二维码/,
    text: '点 AI 助教窗口底部的「手机遥控」，用手机扫码。手机要和电脑连着同一个 Wi-Fi。',
  },
  {
    topic: 'AI 调教',
    sel: '#btnPrep',
    needs: 'prepWindow',
    words: /调教|要求.*AI|AI.*要求|调试/,
    text: '回到主页，点「AI助教」，在「AI 调教」里写下你的要求并保存，以后每次回答都会照着做。',
  },
  {
    topic: '新手教程',
    sel: '#btnPrep',
    needs: 'prepWindow',
    words: /教程|新手|小白|入门|说明书/,
    text: '回到主页，点「AI助教」，翻开「新手教程书」：界面、地形、等高线、三维、用地、出图、AI 和快捷键，一共八章。',
  },
  {
    topic: '图例',
    text: '图例浮在画布左下角，点「收起」可以折起来；在制图视图里它画在图上。点图例里的一行，就隐藏或显示对应的内容，可以撤销。',
  },
  {
    topic: '底图',
    sel: '#bmStyle',
    text: '在「底图选项」里选路网、影像或不叠加。选影像时，还可以叠加道路和地名。',
  },
  {
    topic: '拉取要素',
    sel: '#btnOlFetch',
    needs: 'openOnline',
    text: '在「在线地理数据」里勾选要素种类，点「拉取并新建图层」。范围大时会分块下载并显示进度，可以随时取消。',
  },
  {
    topic: '工作流',
    sel: '#wfEntry',
    text: '点窗口底部的工作流名称，选一种课型，界面就只留下用得着的功能；也可以自己勾选，或者让 AI 出方案。',
  },
  {
    topic: '嵌入右侧',
    sel: '#aiWin .window-dock',
    needs: 'tAi',
    words: /嵌入|自由.*窗|浮动.*窗|侧栏.*AI|AI.*侧栏/,
    text: '点 AI 助教窗口标题栏上的嵌入按钮，窗口就停在右侧栏最上方；再点一次回到浮动。',
  },
  {
    topic: '放大缩小',
    inClass: 'as ever',
    sel: '#aiWin .window-grip',
    needs: 'tAi',
    words: /(?=.*(对话|AI|助教|窗))(放大|缩小|调.*大小|窗口.*大|拉大|拉小)/,
    text: '拖动 AI 助教窗口的右下角，可以改变它的大小。',
  },
  {
    topic: '结合界面',
    inClass: 'as ever',
    sel: '#aiUseUI',
    needs: 'tAi',
    words: /结合.*界面|界面内容|当前界面|带上界面/,
    text: '勾选 AI 助教窗口里的「结合界面内容」，回答就会考虑你正在看的视图、图层和工具。',
  },
]

/**
 * One match within the edition is enough, so all matches are tried and not just the first in the
 * document.
 */
const isThere = (selector: string) => [...document.querySelectorAll(selector)].some(isInEdition)

/** How it is done now: in class most of the screen is away. */
export function wayOf({ text, inClass, aid }: HowTo): string {
  // From here on the cases are for teaching only. What is done 'as ever' needs no detour.
  if (!isInClass() || inClass === 'as ever') return text
  // Only 'by tools' is left at this point: the panels have to be brought back before the usual
  // text holds.
  if (inClass) return `先点「工具」，打开左侧的「数据」。${text}`
  // The menu entry replaces the usual text entirely, as for 课堂计时 with its aid tTimer. An entry
  // without an aid, such as 三维, finds no command here, and is told to leave the class first.
  const inMenu = findCommand(aid)
  return inMenu
    ? `在页面上点右键（触摸屏上长按），选「${inMenu.label}」。`
    : `先退出授课（按 Esc 键）。${text}`
}

/** What the program can do as it is now. */
export const knownHowTos = (): HowTo[] =>
  HOWTO.filter(({ needs, sel }) => (!needs || findCommand(needs)) && (!sel || isThere(sel)))

/**
 * Source text for the patterns below, which put it in brackets to keep its alternatives together.
 * The lookaheads keep out words of geography that begin with the same letter: 用 counts, but not in
 * 用地, 用水 or 用途, and 调 counts, but not in 调查. Letters added here widen three of the patterns at
 * once, so check each against questions about the ground.
 */
const ACTS =
  '绘制|开始[授上]课|授课|上课|讲课|下课|退出|结束|计时|点名|抽|叫(?!做)|出题|插入|写字|打字|上色|着色|让学生|加入|进班|进.*课堂|画|做|弄|打开|开启|开(?![发始垦])|关(?![系于])|调(?!查)|改|设置|切|换|导|载入|加载|下载|获取|拉取|保存|存成|查|测|量|撤|恢复|重做|找回|翻|变成(立体|三维)|存下来|删|清|放大|缩小|拖|框|圈|选|标|连|扫|嵌|加|显示|隐藏|截|贴|转|回到|进入|操作|使用|用(?![地水途])'

/**
 * Things on the screen whose place may be asked for, as in 图例在哪. Without such a word in front,
 * 最高点在哪 is left to the answers about the map.
 */
const PARTS =
  '计时|点名|测验|文本框|文字框|按钮|功能|工具|开关|面板|菜单|选项|设置|教程|图例|底图|工作流|遥控|快捷键'

/** How people ask to be shown the way. */
const ASKS_THE_WAY = [
  new RegExp(`(怎么|怎样|如何|咋|能不能|可不可以|帮我|教我|带我|我想|我要).*(${ACTS})`),
  /^(能|可以)放.*吗$/,
  /(怎么|怎样|如何|咋)看(?!出|待)/,
  new RegExp(`(在哪|哪里|哪儿)里?(可以|能)?(${ACTS}|找)`),
  new RegExp(`(${PARTS}).*(在哪|哪里|哪儿)`),
  new RegExp(`^请?(${ACTS})(?!.*([在是]哪|最|多少|什么))`),
]

/** These are about the ground, whatever tool they name. */
const ASKS_WHY =
  /设色.*图例|画出来的|为什么|为何|原因|影响|形成|判断|判读|说明(?!书)|意味|区别|关系|特点|(?<!土地)利用|发展|适合|选择|确定|换算|[图针尺线距例](怎么|怎样|如何|咋)看/

/**
 * Longer forms are taken whole, so 怎么用 leaves no 用 behind. The g flag is needed to remove every
 * such word; `replace` starts from the beginning each time, so sharing the pattern is harmless.
 */
const ASKING =
  /请问|怎么(用|弄|使用|操作)?|如何(使用|操作)?|怎样(使用|操作)?|(在|从)?哪[里儿]?|呢|啊|吗|，/g

/** Whether a question is the name of a topic, and besides only words that ask. */
function isNamed(topic: string, question: string): boolean {
  // Blanks and case don't count: "中国dem" names the topic "中国 DEM".
  const [name, text] = [topic, question].map((words) => words.replace(/\s/g, '').toLowerCase())
  // For 中国DEM在哪里, taking out the name leaves 在哪里, and taking out the asking words leaves nothing,
  // so it is named. 剖面图的特点 leaves 的特点 and is not.
  return text.includes(name) && !text.replace(name, '').replace(ASKING, '')
}

/**
 * The way to do something, when the question asks for that and nothing else: questions about geography
 * name the same things.
 */
export function howtoAnswer(question: string): Answer | null {
  // Closing marks go first, because some patterns are tied to the end of the text, such as the one
  // that wants 吗 there.
  const text = question.trim().replace(/[？?。！!]+$/, '')
  // A word that asks for reasons overrules any wording that asks the way: 怎样判断坡度 holds 判断 and is
  // no how-to question.
  const asksTheWay = !ASKS_WHY.test(text) && ASKS_THE_WAY.some((way) => way.test(text))
  const known = knownHowTos()
  // The whole list is searched for a named topic before any looser match counts, and a bare 三维 is
  // enough for that. In the second search the order of HOWTO decides: 怎么结束授课 fits both 退出授课 and
  // 开始授课, and gets the former because it stands first, provided that its command exists.
  const found =
    known.find(({ topic }) => isNamed(topic, text)) ??
    known.find(({ topic, words }) => asksTheWay && (text.includes(topic) || words?.test(text)))
  return found ? describe(found) : null
}

/** Leads there, unless the class hides the way. */
function guideTo({ topic, sel, inClass }: HowTo) {
  // Walks and pointers lead over the normal screen, so in class only what is done 'as ever' keeps
  // its button.
  if (isInClass() && inClass !== 'as ever') return undefined
  // Steps whose control isn't there are dropped before they are counted, so the number on the
  // button is that of the steps really shown.
  const steps = (HOWTO_STEPS[topic] ?? []).filter((step) => isThere(step.sel))
  // 课堂计时 has no walk but a control, so its button points there. 适应窗口 has neither; the result is
  // then undefined and the answer has no button.
  return steps.length
    ? { button: `带我走一遍（${steps.length} 步）`, run: () => aiGuideRun(steps, topic) }
    : sel && { button: '在界面上指出来', run: () => aiGuideTo(sel) }
}

function describe(howTo: HowTo): Answer {
  const button = guideTo(howTo)
  // The book is mentioned only where the command for its window exists.
  const book = findCommand('prepWindow') ? '，或看主页「AI助教」里的新手教程书' : ''
  return [
    { bold: `怎么操作「${howTo.topic}」` },
    `\n${wayOf(howTo)}`,
    ...(button ? ['\n', button] : []),
    '\n\n',
    { muted: `还有不清楚的，可以再问${book}。` },
  ]
}
