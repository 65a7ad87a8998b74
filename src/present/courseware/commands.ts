/*
 * Makes saving the lesson as HTML courseware a command; `exportDeck` itself ignores a run while
 * another goes on.
 */
import coursewareSvg from 'lucide-static/icons/file-play.svg?raw'
import type { Command } from '../../core/joints/commands'
import { exportDeck } from './export'

export const coursewareCommands: Command[] = [
  {
    act: 'deckSave',
    label: '另存为 HTML 课件',
    title: '导出一个能直接双击打开、地图还能拖动缩放的 HTML 课件',
    icon: coursewareSvg,
    run: exportDeck,
  },
]
