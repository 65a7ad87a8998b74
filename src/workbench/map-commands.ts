import shadeSvg from 'lucide-static/icons/box.svg?raw'
import contoursSvg from 'lucide-static/icons/map.svg?raw'
import fullScreenSvg from 'lucide-static/icons/maximize.svg?raw'
import foldLeftSvg from 'lucide-static/icons/panel-left.svg?raw'
import foldRightSvg from 'lucide-static/icons/panel-right.svg?raw'
import fitSvg from 'lucide-static/icons/scan.svg?raw'
import { isFullScreen, toggleFullScreen } from '../core/full-screen'
import { toast } from '../core/messages'
import { isFolded, toggleSide } from '../core/sides'
import { S } from '../core/state'
import { fitView } from '../mapview/fits'
import { setView } from '../mapview/tools'
import type { Command } from './commands'

const hasTerrain = () => !!S.work

function fitCurrent() {
  fitView()
  toast('已适应当前页面画幅', 1500)
}

/** What the map, its terrain and the window offer. */
export const mapCommands: Command[] = [
  {
    act: 'view2d',
    label: '二维等高线',
    icon: contoursSvg,
    hint: '1',
    run: () => setView('2d'),
    on: () => !S.view3d && !S.mapMode,
  },
  {
    act: 'view3d',
    label: '三维地形',
    icon: shadeSvg,
    hint: '2',
    run: () => setView('3d'),
    on: () => S.view3d,
  },
  {
    act: 'fitCur',
    label: '适应画幅',
    icon: fitSvg,
    hint: '当前幕布',
    run: fitCurrent,
    enabled: hasTerrain,
  },
  {
    act: 'fullScreen',
    label: '全屏',
    title: '全屏显示（F11）',
    icon: fullScreenSvg,
    hint: 'F11',
    run: toggleFullScreen,
    on: isFullScreen,
  },
  {
    act: 'foldLeft',
    label: '左面板',
    title: '收起 / 展开左侧面板',
    icon: foldLeftSvg,
    run: () => toggleSide('left'),
    on: () => !isFolded('left'),
  },
  {
    act: 'foldRight',
    label: '右面板',
    title: '收起 / 展开右侧面板',
    icon: foldRightSvg,
    run: () => toggleSide('right'),
    on: () => !isFolded('right'),
  },
]
