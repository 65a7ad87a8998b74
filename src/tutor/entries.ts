import pickerSvg from 'lucide-static/icons/dices.svg?raw'
import phoneSvg from 'lucide-static/icons/smartphone.svg?raw'
import tutorSvg from 'lucide-static/icons/sparkles.svg?raw'
import timerSvg from 'lucide-static/icons/timer.svg?raw'
import type { Command } from '../core/commands'
import { closeChat, isChatOpen, openChat, startChat } from './chat/chat-window'
import { hasPhoneServer, isPhoneServerOn, startPhone, togglePhone } from './chat/phone'
import { isPickerOpen, startPicker, tolPickerShow } from './classroom/picker'
import { isTimerOpen, startTimer, tolTimerShow } from './classroom/timer'
import { openPrep, startPrepareWindow } from './prepare/prepare'
import { startSettingsForm } from './prepare/settings-form'
import { startTuning } from './prepare/tuning'
import { startWorkflowEditor } from './workflow/editor'

/** The tutor, lesson workflows and classroom aids. */
export const tutorModules: Record<string, () => void> = {
  'classroom timer': startTimer,
  'random picker': startPicker,
  'workflow editor': startWorkflowEditor,
  'tutor window': startChat,
  'questions from phones': startPhone,
  'preparation window': startPrepareWindow,
  'tutor settings': startSettingsForm,
  'tutor tuning': startTuning,
}

export const tutorCommands: Command[] = [
  {
    act: 'tAi',
    label: 'AI助教',
    title: 'AI 助教：就着当前这张图回答学生的提问（可拖动，可手机遥控）',
    icon: tutorSvg,
    run: () => (isChatOpen() ? closeChat() : openChat()),
    on: isChatOpen,
  },
  {
    act: 'remote',
    label: '手机提问',
    title: '用手机向 AI 助教提问，回答显示在大屏幕上',
    icon: phoneSvg,
    run: togglePhone,
    enabled: hasPhoneServer,
    whyNot: '手机提问仅在桌面版可用',
    on: isPhoneServerOn,
  },
  {
    act: 'prepWindow',
    label: '教师备课',
    title: 'AI助教：配置 AI 接口与语气，顺带课前检查、新手教程',
    icon: tutorSvg,
    run: () => openPrep(true),
  },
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
