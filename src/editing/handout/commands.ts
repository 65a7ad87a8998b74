/*
 * Joins the two printing functions of the handout to labelled commands, for the whole lesson and
 * for the current page.
 */
import handoutSvg from 'lucide-static/icons/book-open-text.svg?raw'
import printSvg from 'lucide-static/icons/printer.svg?raw'
import type { Command } from '../../core/joints/commands'
import { LESSON } from '../../lesson/records/state'
import { exportPDF, printActivePage } from './handout'

export const handoutCommands: Command[] = [
  {
    act: 'exportPdf',
    label: '导出 PDF',
    title: '把每一页按 16:9 横版排好，用打印面板存成 PDF（选横向）',
    icon: handoutSvg,
    run: exportPDF,
  },
  {
    act: 'printPage',
    label: '打印这一页',
    icon: printSvg,
    run: printActivePage,
    // Without a page `printActivePage` returns silently, whereas `exportPDF` tells the user.
    enabled: () => LESSON.slides.length > 0,
  },
]
