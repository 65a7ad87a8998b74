/*
 * Holds the steps of the guided tour and the command that starts it. When the command runs, steps
 * that depend on an absent command are dropped, and the others go to runTour in the order of the
 * list. Each step names the element it points at by a selector, so renaming such an element in the
 * page means changing it here too.
 */
import tourSvg from 'lucide-static/icons/signpost.svg?raw'
import { type Command, findCommand } from '../core/joints/commands'
import { type GuideStep, runTour } from './guide'

interface TourStep extends GuideStep {
  /** A command without which the step has nothing to show. */
  needs?: string
}

/** The way around the workbench. A subsystem that belongs on it adds its step here. */
const TOUR: TourStep[] = [
  {
    sel: '#pptChrome',
    text: '顶部是<b>功能区</b>：点「文件 / 数据 / 视图 / 工具」，下面就换成那一类的按键。<b>双击</b>标签可以收起它，腾出地方。',
  },
  {
    sel: '#wfEntry',
    needs: 'teachStart',
    text: '功能太多看不过来？在这里选一个<b>工作流</b>（课堂讲授 / 学生探究 / 等高线判读…），界面只留这节课要用的按键；也能「新建工作流」自己勾模块，或用一句话让 AI 配一份。',
  },
  {
    sel: '#srcSec',
    text: '左侧是<b>数据</b>：把 DEM 文件拖进来，或者先点<b>山地示例地形</b>，几秒钟就有等高线。点右上角的按钮可以收起这一栏。',
  },
  {
    sel: '#cnSec',
    text: '手上没有 DEM？在<b>地形</b>里选省 → 市 → 县，在线取高程并可直接裁剪到行政边界。',
  },
  {
    sel: '#pageWrap',
    text: '中间是<b>画布</b>：滚轮缩放、按住拖动平移；点<b>右键</b>可以撤回、适应画幅、刷新显示。按 <b>F</b> 拖出剖面线，按 <b>K</b> 拖出通视线。',
  },
  {
    sel: '#lyrSec',
    text: '右侧是<b>图层</b>：每个图层装一套独立数据。点名称换到那个图层，点眼睛隐藏它，点名称左边的箭头可以调不透明度。',
  },
  {
    sel: '#viewSwitch',
    needs: 'view3d',
    text: '在这里切换<b>二维等高线</b>和<b>三维地形</b>（快捷键 1 / 2）。三维视图里可以拖拽旋转、滚轮推拉，还能把卫星影像贴到起伏的地形上。',
  },
  {
    sel: '#stGrid',
    text: '<b>制图工具</b>：单击嵌在下面，双击弹出可拖动的小窗。用完剖面 / 通视 / 裁切 / 标注后按<b>鼠标</b>切回来，就不会误触画到图上了。',
  },
  {
    sel: '#viewSwitch [data-view="map"]',
    needs: 'viewMap',
    text: '<b>制图</b>（快捷键 3）把地图排成一张成品：写<b>图名 / 署名</b>，开关指北针、比例尺、图例和图廓，从<b>符号库</b>把符号拖到图上，用<b>高度标记</b>给等高线注上高程。这些都会出现在导出的图上。',
  },
  {
    sel: '#btnExport',
    text: '满意后点<b>导出图片</b>：按 2 倍精度保存，线宽与屏幕上一致。',
  },
]

function startTour() {
  // Filtered at each start and not when the module loads, so commands that were added in between
  // count. Without a 'teachStart' command, for example, the step at #wfEntry drops out and the
  // rest close up. A step without needs stays in.
  runTour(TOUR.filter(({ needs }) => !needs || findCommand(needs)))
}

export const tourCommand: Command = {
  act: 'tour',
  label: '功能引导',
  title: '功能引导：花一分钟认识界面',
  icon: tourSvg,
  run: startTour,
}
