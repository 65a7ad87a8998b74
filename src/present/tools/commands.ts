/*
 * Puts wiping, pen and laser on buttons, which run the same functions as the keys C, P and L. Pen
 * and laser both ask `heldTool` whether they are on, so the two can't be on together.
 */
import laserSvg from 'lucide-static/icons/circle-dot.svg?raw'
import wipeSvg from 'lucide-static/icons/eraser.svg?raw'
import penSvg from 'lucide-static/icons/pen-line.svg?raw'
import type { Command } from '../../core/joints/commands'
import { heldTool, toggleLaser } from './held'
import { clearInk } from './keys'
import { stepPen } from './pen'

export const toolCommands: Command[] = [
  {
    act: 'teachInkClear',
    label: '清墨',
    title: '清掉本页墨迹（快捷键 C）',
    icon: wipeSvg,
    run: clearInk,
  },
  {
    act: 'teachPen',
    label: '画笔',
    title: '在页面上画标注（快捷键 P，多点几次换颜色）',
    icon: penSvg,
    run: stepPen,
    repeats: true,
    on: () => heldTool() === 'pen',
  },
  {
    act: 'teachLaser',
    label: '激光笔',
    title: '红点指示（快捷键 L）',
    icon: laserSvg,
    run: toggleLaser,
    on: () => heldTool() === 'laser',
  },
]
