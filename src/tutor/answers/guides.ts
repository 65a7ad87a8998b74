/*
 * Holds the walks through the screen, each a list of steps with a selector and the text to show
 * there. howto.ts looks a walk up by its topic, so a key here must equal a topic there letter for
 * letter; without a match the answer can only point at a single control. The steps are filtered by
 * selector while the answer is being built, before any `pre` of theirs can open a window. A step's
 * control must therefore be in the document even while its window is closed, or the step drops
 * out.
 */
import { findCommand, runCommand } from '../../core/joints/commands'
import type { GuideStep } from '../../workbench/guide'
import { showHome } from '../../workbench/home'

/** Opens the window of a command that also closes it. */
const opened = (act: string) => () => {
  // Running the command while its window is open would close it, so it runs only if `on` doesn't
  // report true. A command without `on` counts as closed and is run.
  if (!findCommand(act)?.on?.()) runCommand(act)
}
/**
 * `opened` only returns a function here. The command is looked up when the step runs, so it may be
 * registered after this module has loaded.
 */
const openTutor = opened('tAi')
const openLandUse = opened('tLand')
const openHome = () => showHome(true)

/** Ways through the screen that lead to a result, by the topics of the how-to list. */
export const HOWTO_STEPS: Record<string, GuideStep[]> = {
  载入示例地形: [
    { sel: '#srcSec', text: '这里是<b>数据源</b>：本机的高程文件和示例地形都从这里载入。' },
    {
      sel: '.preset[data-preset="mountain"]',
      text: '点<b>山地示例地形</b>，几秒钟后等高线就出来了。',
    },
  ],
  '导入本地 DEM': [
    { sel: '#dropzone', text: '把高程文件<b>拖进这个虚线框</b>，或者点它选择文件。' },
    { sel: '#lyrSec', text: '导入后多出一个<b>图层</b>，点它的名称就换到那个图层。' },
  ],
  '中国 DEM': [
    { sel: '#cnProv', text: '先选<b>省份</b>，城市和区县会跟着列出来。' },
    { sel: '#btnCnLoad', text: '点<b>获取并载入 DEM</b>，下载后自动按行政边界裁剪。' },
  ],
  等高距: [
    {
      sel: '#ctInterval',
      text: '在这里改<b>等高距</b>，比如把 50 改成 100，按<b>回车</b>重新计算。',
    },
    { sel: '#ctIndex', text: '这里定<b>计曲线</b>：每几条加粗一条，一般是 5。' },
  ],
  计曲线: [{ sel: '#ctIndex', text: '填 5 就是<b>每 5 条</b>加粗一条，方便数高差；填 0 不加粗。' }],
  剖面图: [
    { sel: '#stGrid [data-tool="pf"]', text: '点<b>剖面</b>（快捷键 F）。' },
    { sel: '#stage', text: '在图上<b>按住拖出一条线</b>，松手就弹出剖面图。' },
  ],
  通视: [
    { sel: '#stGrid [data-tool="los"]', text: '点<b>通视</b>（快捷键 K）。' },
    { sel: '#stage', text: '从观察点<b>拖到目标点</b>，被山挡住时会标出挡在哪里。' },
  ],
  查询高程: [
    { sel: '#pptRibbon [data-act="tQuery"]', text: '点<b>高程查询</b>（快捷键 Q）。' },
    { sel: '#stage', text: '在图上<b>点一下</b>，底部显示那里的高程和经纬度。' },
  ],
  三维: [
    { sel: '#viewSwitch [data-view="3d"]', text: '点<b>三维地形</b>（快捷键 2）。' },
    { sel: '#sec3d', text: '<b>三维设置</b>在这里：垂直夸张、等高线条数、模型配色。' },
    { sel: '#d3Exag', text: '上课时<b>垂直夸张</b>用 3 到 5 倍，起伏看得更清楚。' },
  ],
  回到二维: [{ sel: '#viewSwitch [data-view="2d"]', text: '点<b>二维等高线</b>（快捷键 1）。' }],
  卫星底图: [
    { sel: '#sec3d', text: '在三维视图里找到<b>三维设置</b>。' },
    { sel: '#d3Sat', text: '勾选<b>卫星底图</b>，第一次要联网下载几秒钟。' },
  ],
  用地类型: [
    { sel: '#btnLand', text: '点<b>用地类型</b>打开它的窗口。' },
    {
      sel: '#landList',
      pre: openLandUse,
      text: '先选一个<b>类型</b>：农业用地、居住用地、生态用地……',
    },
    { sel: '#stage', text: '在图上<b>依次点击</b>围出地块，<b>双击</b>闭合；再双击地块可以命名。' },
  ],
  框选区域: [
    { sel: '#stGrid [data-tool="box"]', text: '点<b>裁切</b>（快捷键 B），它先让你框一块区域。' },
    { sel: '#stage', text: '在图上<b>按住拖出一个框</b>。只想判读的话，框好就行，不用裁切。' },
    { sel: '#aiInput', pre: openTutor, text: '在这里问：<b>我框选的这块是什么地形？</b>' },
  ],
  导出图片: [
    { sel: '#btnExport', text: '点<b>导出图片</b>（Ctrl+E），按屏幕的 2 倍精度保存。' },
    { sel: '#mapSec', text: '想带图名、指北针和图例，先切到<b>制图</b>，在这里设置。' },
  ],
  制图模式: [
    { sel: '#viewSwitch [data-view="map"]', text: '点<b>制图</b>（快捷键 3）。' },
    { sel: '#mapSec', text: '<b>图名</b>和各种图面要素的开关都在这里。' },
    { sel: '#symLib [data-sym]', text: '从<b>符号库</b>把符号拖到图上。' },
  ],
  手机遥控: [
    {
      sel: '#aiRemoteBtn',
      pre: openTutor,
      text: '点<b>手机遥控</b>，用连着同一个 Wi-Fi 的手机扫码。',
    },
  ],
  'AI 调教': [
    { sel: '#btnPrep', pre: openHome, text: '点 <b>AI助教</b>，里面有一页是「AI 调教」。' },
  ],
  新手教程: [{ sel: '#btnPrep', pre: openHome, text: '点 <b>AI助教</b>，翻开「新手教程书」。' }],
}
