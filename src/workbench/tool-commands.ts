/*
 * Lists the commands for the tool windows: profile, line of sight, crop and annotation. Each entry
 * passes through one helper that adds the same way to run and to be lit, so an entry states only
 * its tool and what the user reads.
 */
import profileSvg from 'lucide-static/icons/chart-area.svg?raw'
import cropSvg from 'lucide-static/icons/crop.svg?raw'
import sightSvg from 'lucide-static/icons/eye.svg?raw'
import annotateSvg from 'lucide-static/icons/pen-line.svg?raw'
import type { Command } from '../core/joints/commands'
import { isToolOpen, type ToolWindow, toggleTool } from '../mapview/tool-windows'

/** A command that opens the window of a tool over the stage, and closes it again. */
function floats(tool: ToolWindow, command: Omit<Command, 'run' | 'on'>): Command {
  // The parameter type leaves out run and on, so an entry cannot bring its own and have it
  // silently replaced here.
  return {
    ...command,
    run: () => toggleTool(tool, true),
    // Asks with the same second argument that run passes, so the button reflects the kind of
    // window it toggles.
    on: () => isToolOpen(tool, true),
  }
}

export const toolCommands: Command[] = [
  floats('pf', {
    act: 'tPf',
    label: '地形剖面',
    title: '地形剖面：画一条线，看沿线的高低起伏（F）',
    icon: profileSvg,
    hint: 'F',
    needs: 'terrain',
  }),
  floats('los', {
    act: 'tLos',
    label: '通视分析',
    title: '通视分析：两点之间能不能互相看见（K / O）',
    icon: sightSvg,
    hint: 'K / O',
    needs: 'terrain',
  }),
  floats('box', {
    act: 'tBox',
    label: '裁切',
    title: '裁切：框出一块区域，只留下那里的地形（B）',
    icon: cropSvg,
    hint: 'B',
    needs: 'terrain',
  }),
  floats('anno', {
    act: 'tAnno',
    label: '标注绘制',
    title: '标注绘制：画笔、直线、箭头、文字（P / A / T）',
    icon: annotateSvg,
    hint: 'P / A / T',
    needs: 'map',
  }),
]
