import type { Command } from '../core/commands'
import { accountCommand, startAccount } from './account'
import { startClassCache } from './classes/cache'
import { classCommands, startClasses } from './classes/class-panel'
import { startCovers } from './covers'
import { feedbackCommand, startFeedback } from './feedback'
import { startGate } from './gate'
import { mailboxCommand, startMailbox } from './mailbox'
import { platformCommands, startPlatform } from './platform'
import { startSignIn } from './sign-in'
import { startStudentEdition } from './student-edition'
import { startWechat, wechatCommands } from './wechat'

/** Accounts, classes and shared lessons. */
export const cloudModules: Record<string, () => void> = {
  'edition for pupils': startStudentEdition,
  covers: startCovers,
  'sign-in form': startSignIn,
  account: startAccount,
  mailbox: startMailbox,
  wechat: startWechat,
  'shared lessons': startPlatform,
  'class cache': startClassCache,
  classes: startClasses,
  feedback: startFeedback,
  'sign-in gate': startGate,
}

export const cloudCommands: Command[] = [
  accountCommand,
  mailboxCommand,
  ...wechatCommands,
  ...platformCommands,
  ...classCommands,
  feedbackCommand,
]
