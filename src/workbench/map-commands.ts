/*
 * Defines the commands for the map and the window, from switching views and fitting the picture to
 * undo, full screen and the home page. Each entry pairs an action with its label and icon; some
 * add functions that tell whether the button is lit or may be used. Those functions read the
 * shared state S or ask another module at the moment they are called, so the list keeps no state
 * of its own. The helpers above the list serve entries that need a check, a message or several
 * steps around the action.
 */
import cubeSvg from 'lucide-static/icons/box.svg?raw'
import querySvg from 'lucide-static/icons/crosshair.svg?raw'
import fitSvg from 'lucide-static/icons/fullscreen.svg?raw'
import homeSvg from 'lucide-static/icons/house.svg?raw'
import exportSvg from 'lucide-static/icons/image-down.svg?raw'
import fitAllSvg from 'lucide-static/icons/layers.svg?raw'
import contoursSvg from 'lucide-static/icons/map.svg?raw'
import fullScreenSvg from 'lucide-static/icons/maximize.svg?raw'
import foldLeftSvg from 'lucide-static/icons/panel-left.svg?raw'
import foldRightSvg from 'lucide-static/icons/panel-right.svg?raw'
import redoSvg from 'lucide-static/icons/redo-2.svg?raw'
import refreshSvg from 'lucide-static/icons/refresh-cw.svg?raw'
import undoSvg from 'lucide-static/icons/undo-2.svg?raw'
import type { Command } from '../core/joints/commands'
import { redraw } from '../core/joints/redraw'
import { isFullScreen, toggleFullScreen } from '../core/markup/full-screen'
import { curLayer } from '../core/state/layers'
import { S, type ViewName } from '../core/state/state'
import { tip, toast } from '../core/windows/messages'
import { isFolded, toggleSide } from '../core/windows/sides'
import { dropBasemap } from '../mapview/basemap/basemap'
import { buildVectorContours } from '../mapview/contours/contour-lines'
import { lacksHeights } from '../mapview/hand/pointer'
import { setTool, setView } from '../mapview/hand/tools'
import { buildVectorAnno } from '../mapview/marks/annotations'
import { exportPNG } from '../mapview/pictures/export-png'
import { canStepBack, canStepForward } from '../mapview/undo/corners'
import { redoStep, undoStep } from '../mapview/undo/history'
import { gestureClear } from '../mapview/view/gesture'
import { fitCurrentLayer, fitLayers } from './fit'
import { showHome } from './home'

/**
 * A function rather than a value, because S.work changes while the list is built only once.
 */
const hasTerrain = () => !!S.work

/** A blank page shows none. */
const isSeenIn = (...views: ViewName[]) => !S.mapHidden && views.includes(S.shown)

/**
 * The message follows the fitting at once and does not depend on a result from it.
 */
function fitCurrent() {
  fitCurrentLayer()
  toast('已适应当前页面画幅', 1500)
}

function queryPoints() {
  // Leaves before the tool changes, so without heights the tool in hand stays and the tip below
  // does not appear.
  if (lacksHeights()) return
  setTool('query')
  tip('高程查询：在图上点击任意点，底部显示高程与经纬度', 2200)
}

/** Draws everything anew, for a display that has got stuck. Restarts and changes nothing. */
function refreshDisplay() {
  // The gesture and the basemap are cleared before anything is rebuilt, so the redraw at the end
  // starts without them.
  gestureClear()
  dropBasemap()
  // There may be no current layer. Then the contours and annotations are skipped, but the redraw
  // and the message still come.
  const layer = curLayer()
  if (layer) {
    layer._labSig = ''
    buildVectorContours(layer)
    buildVectorAnno(layer)
  }
  redraw()
  toast('已刷新显示', 1500)
}

/** What the map and the window offer. */
export const mapCommands: Command[] = [
  {
    act: 'view2d',
    label: '二维等高线',
    icon: contoursSvg,
    hint: '1',
    run: () => setView('2d'),
    // Lit for two shown views, though running the command always asks for '2d'. While the map is
    // hidden it is dark for both.
    on: () => isSeenIn('2d', 'flat'),
    needs: 'map',
  },
  {
    act: 'view3d',
    label: '三维地形',
    icon: cubeSvg,
    hint: '2',
    run: () => setView('3d'),
    on: () => isSeenIn('3d'),
    needs: 'map',
  },
  {
    act: 'fitCur',
    label: '适应画幅',
    title: '把当前图层的地形完整放进画幅',
    icon: fitSvg,
    run: fitCurrent,
    needs: 'terrain',
    enabled: hasTerrain,
    whyNot: '当前图层没有地形',
  },
  {
    act: 'fitAll',
    label: '适应全部图层',
    title: '缩放到全部图层',
    icon: fitAllSvg,
    run: fitLayers,
    needs: 'terrain',
    // Looks at every layer, unlike the command above, which asks only for S.work. With an empty
    // current layer and terrain in another, this one can still be used.
    enabled: () => S.layers.some((layer) => layer.work),
    whyNot: '还没有载入地形',
  },
  {
    act: 'exportPNG',
    label: '导出图片',
    title: '把地图导出成图片（Ctrl+E）',
    icon: exportSvg,
    hint: 'Ctrl+E',
    run: exportPNG,
    // Read from what is shown now, so the command becomes usable again as soon as the atlas is
    // left.
    enabled: () => S.shown !== 'atlas',
    whyNot: '专题地图不能导出图片：请先回到二维或三维',
    keepsAtlas: true,
  },
  {
    act: 'tQuery',
    label: '高程查询',
    title: '高程查询：点一下地图，看那里的高程与经纬度（Q）',
    icon: querySvg,
    hint: 'Q',
    run: queryPoints,
    needs: 'terrain',
    // Follows the tool itself, so the button goes dark when another tool is taken up by whatever
    // way.
    on: () => S.tool === 'query',
  },
  {
    act: 'refresh',
    label: '刷新显示',
    title: '刷新显示（卡顿时用）',
    icon: refreshSvg,
    run: refreshDisplay,
  },
  {
    act: 'tUndoAll',
    label: '撤销',
    title: '撤销（Ctrl+Z）',
    icon: undoSvg,
    hint: 'Ctrl+Z',
    // The wrapper calls undoStep without arguments, whatever run itself is given.
    run: () => undoStep(),
    repeats: true,
    writesOn: true,
    enabled: canStepBack,
    whyNot: '没有可撤销的操作',
  },
  {
    act: 'tRedoAll',
    label: '恢复',
    title: '恢复（Ctrl+Y）',
    icon: redoSvg,
    hint: 'Ctrl+Y',
    run: () => redoStep(),
    repeats: true,
    writesOn: true,
    enabled: canStepForward,
    whyNot: '没有可恢复的操作',
  },
  {
    act: 'fullScreen',
    label: '全屏',
    title: '全屏显示（F11）',
    icon: fullScreenSvg,
    hint: 'F11',
    run: toggleFullScreen,
    on: isFullScreen,
    keepsAtlas: true,
  },
  {
    act: 'foldLeft',
    label: '左面板',
    title: '收起 / 展开左侧面板',
    icon: foldLeftSvg,
    hint: '[',
    run: () => toggleSide('left'),
    // Lit means the panel is open, hence the negation.
    on: () => !isFolded('left'),
  },
  {
    act: 'foldRight',
    label: '右面板',
    title: '收起 / 展开右侧面板',
    icon: foldRightSvg,
    hint: ']',
    run: () => toggleSide('right'),
    on: () => !isFolded('right'),
  },
  {
    act: 'home',
    label: '主页',
    title: '返回主页',
    icon: homeSvg,
    run: () => showHome(true),
    keepsAtlas: true,
  },
]
