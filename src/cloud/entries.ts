/*
 * Collects the start functions and the commands of the account, class, lesson and feedback parts,
 * so that a caller needs just two exports. Nothing runs on behalf of this table: `cloudModules`
 * maps a readable name to a function that is still to be called. Its keys keep the order in which
 * they are written.
 */
import type { Command } from '../core/joints/commands'
import { accountCommand, startAccount } from './account/account'
import { startGate } from './account/gate'
import { mailboxCommand, startMailbox } from './account/mailbox'
import { startSignIn } from './account/sign-in'
import { startStudentEdition } from './account/student-edition'
import { startWechat, wechatCommands } from './account/wechat'
import { startClassCache } from './classes/cache'
import { classCommands, startClasses } from './classes/class-panel'
import { feedbackCommand, startFeedback } from './feedback/feedback'
import { startCovers } from './panels/covers'
import { startMakingOnce } from './panels/make-once'
import { platformCommands, startPlatform } from './platform/platform'

/** Accounts, classes and shared lessons. */
export const cloudModules: Record<string, () => void> = {
  'edition for pupils': startStudentEdition,
  covers: startCovers,
  'what is made once': startMakingOnce,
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

/**
 * Grouped commands are spread, so the result is one flat list.
 */
export const cloudCommands: Command[] = [
  accountCommand,
  mailboxCommand,
  ...wechatCommands,
  ...platformCommands,
  ...classCommands,
  feedbackCommand,
]
