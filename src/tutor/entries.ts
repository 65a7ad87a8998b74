/*
 * Gathers the tutor's features into two tables: functions that set each one up, by name, and
 * commands that describe its button and what a press does. The set-up has to run before a command
 * is used. The quiz, for one, works with a dialog that exists only once its start function has
 * run, and the statistics and the timer would open no window without theirs.
 */
import statsSvg from 'lucide-static/icons/chart-column.svg?raw'
import profileSvg from 'lucide-static/icons/chart-no-axes-combined.svg?raw'
import pickerSvg from 'lucide-static/icons/dices.svg?raw'
import quizSvg from 'lucide-static/icons/list-checks.svg?raw'
import phoneSvg from 'lucide-static/icons/smartphone.svg?raw'
import tutorSvg from 'lucide-static/icons/sparkles.svg?raw'
import timerSvg from 'lucide-static/icons/timer.svg?raw'
import slopeSvg from 'lucide-static/icons/triangle-right.svg?raw'
import type { Command } from '../core/joints/commands'
import { closeChat, isChatOpen, openChat, startChat } from './chat/chat-window'
import { hasPhoneServer, isPhoneServerOn, startPhone, togglePhone } from './chat/phone'
import { isPickerOpen, startPicker, tolPickerShow } from './classroom/picker'
import { startClassProfile, tolProfileStart } from './classroom/profile'
import { startQuiz, tolQuizStart } from './classroom/quiz'
import { hasSlopeColours, startSlopeColours, tolSlopeToggle } from './classroom/slope-colours'
import { startStats, tolStatsShow } from './classroom/stats'
import { isTimerOpen, startTimer, tolTimerShow } from './classroom/timer'
import { openPrep, startPrepareWindow } from './prepare/prepare'
import { startSettingsForm } from './prepare/settings-form'
import { startTuning } from './prepare/tuning'
import { startWorkflowEditor } from './workflow/editor'

/** The tutor, lesson workflows and classroom aids. */
export const tutorModules: Record<string, () => void> = {
  'terrain statistics': startStats,
  'classroom profile': startClassProfile,
  'terrain quiz': startQuiz,
  'slope colours': startSlopeColours,
  'classroom timer': startTimer,
  'random picker': startPicker,
  'workflow editor': startWorkflowEditor,
  'tutor window': startChat,
  'questions from phones': startPhone,
  'preparation window': startPrepareWindow,
  'tutor settings': startSettingsForm,
  'tutor tuning': startTuning,
}

/**
 * State is handed over as functions, such as hasSlopeColours and isTimerOpen, so that it can be
 * asked anew whenever it matters. Those of slopes, statistics and quiz also check for terrain data
 * themselves and answer with a message, so calling them without any does no harm. The statistics
 * have no state here because their command only opens or refreshes the window, while that of the
 * timer closes it again when it is open.
 */
export const tutorCommands: Command[] = [
  {
    act: 'tSlope',
    label: '坡度着色',
    title: '坡度着色：按陡缓给地面上色，绿缓红陡，对照等高线的疏密',
    icon: slopeSvg,
    run: tolSlopeToggle,
    on: hasSlopeColours,
    needs: 'terrain',
  },
  {
    act: 'tStats',
    label: '地形统计',
    title: '地形统计：最高、最低、坡度和地貌类型，放大给全班看',
    icon: statsSvg,
    run: tolStatsShow,
    needs: 'terrain',
  },
  {
    act: 'tProfile',
    label: '两点剖面',
    title: '两点剖面：在地图上点两下，马上看到两点之间的起伏',
    icon: profileSvg,
    run: tolProfileStart,
    needs: 'terrain',
  },
  {
    act: 'tQuiz',
    label: '地形小测验',
    title: '地形小测验：就着屏幕上这张图出几道选择题',
    icon: quizSvg,
    run: tolQuizStart,
    needs: 'terrain',
  },
  {
    act: 'tAi',
    label: 'AI助教',
    title: 'AI 助教：就着当前这张图回答学生的提问（可拖动，可手机遥控）',
    icon: tutorSvg,
    // Whether the chat is open is asked at the press, so closing it in some other way doesn't
    // upset the next one.
    run: () => (isChatOpen() ? closeChat() : openChat()),
    on: isChatOpen,
    keepsAtlas: true,
  },
  {
    act: 'remote',
    label: '手机遥控',
    title: '用手机向 AI 助教提问，回答显示在大屏幕上',
    icon: phoneSvg,
    run: togglePhone,
    enabled: hasPhoneServer,
    whyNot: '手机遥控仅在桌面版可用',
    on: isPhoneServerOn,
    keepsAtlas: true,
  },
  {
    act: 'prepWindow',
    label: '教师备课',
    title: 'AI助教：配置 AI 接口与语气，顺带课前检查、新手教程',
    icon: tutorSvg,
    // The wrapper makes sure that openPrep gets true, whatever run itself is called with.
    run: () => openPrep(true),
  },
  {
    act: 'tTimer',
    label: '课堂计时',
    title: '课堂活动倒计时，也能当秒表用',
    icon: timerSvg,
    run: tolTimerShow,
    on: isTimerOpen,
    keepsAtlas: true,
  },
  {
    act: 'tPicker',
    label: '随机点名',
    title: '从班级名单里随机抽一名学生',
    icon: pickerSvg,
    run: tolPickerShow,
    on: isPickerOpen,
    keepsAtlas: true,
  },
]
