/*
 * Makes a command of each entry in the table of effects, and puts those for no effect, the pane,
 * the preview and clearing around them; the work itself is done elsewhere.
 */
import noneSvg from 'lucide-static/icons/circle-slash.svg?raw'
import clearSvg from 'lucide-static/icons/eraser.svg?raw'
import paneSvg from 'lucide-static/icons/list-video.svg?raw'
import previewSvg from 'lucide-static/icons/play.svg?raw'
import type { Command } from '../../core/joints/commands'
import { chooseEffect, clearPage, previewPage, selectedAnimated } from './edit'
import { EFFECTS } from './effects'
import { isPaneOpen, togglePane } from './pane'

const effectCommands = Object.entries(EFFECTS).map(([fx, { label, icon }]) => ({
  act: `anim-${fx}`,
  label,
  title: `让选中的对象在授课时${label}`,
  icon,
  run: () => chooseEffect(fx),
  // The first animated object in page order decides: when one that fades comes before one that
  // flies, only the fading button is on.
  on: () => selectedAnimated()[0]?.anim?.fx === fx,
}))

export const animationCommands: Command[] = [
  {
    act: 'anim-none',
    label: '无',
    title: '去掉选中对象的动画',
    icon: noneSvg,
    // No key of `EFFECTS`: `chooseEffect` handles it before it looks an effect up.
    run: () => chooseEffect('none'),
  },
  ...effectCommands,
  {
    act: 'animPane',
    label: '动画窗格',
    title: '列出这一页所有动画，可预览 / 删除',
    icon: paneSvg,
    run: togglePane,
    on: isPaneOpen,
  },
  {
    act: 'animPreview',
    label: '预览',
    title: '预览这一页的动画',
    icon: previewSvg,
    run: previewPage,
  },
  {
    act: 'animClear',
    label: '清除本页',
    title: '把这一页的动画全部去掉',
    icon: clearSvg,
    run: clearPage,
  },
]
