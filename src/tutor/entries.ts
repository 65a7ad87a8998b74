import pickerSvg from 'lucide-static/icons/dices.svg?raw'
import timerSvg from 'lucide-static/icons/timer.svg?raw'
import type { Command } from '../core/commands'
import { isPickerOpen, startPicker, tolPickerShow } from './classroom/picker'
import { isTimerOpen, startTimer, tolTimerShow } from './classroom/timer'
import { startWorkflowEditor } from './workflow/editor'

/** The tutor, lesson workflows and classroom aids. */
export const tutorModules: Record<string, () => void> = {
  'classroom timer': startTimer,
  'random picker': startPicker,
  'workflow editor': startWorkflowEditor,
}

export const tutorCommands: Command[] = [
  {
    act: 'tTimer',
    label: '课堂计时',
    title: '课堂活动倒计时，也能当秒表用',
    icon: timerSvg,
    run: tolTimerShow,
    on: isTimerOpen,
  },
  {
    act: 'tPicker',
    label: '随机点名',
    title: '从班级名单里随机抽一名学生',
    icon: pickerSvg,
    run: tolPickerShow,
    on: isPickerOpen,
  },
]
