import type { Command } from '../core/commands'
import { accountCommand, startAccount } from './account'
import { startCovers } from './covers'
import { startGate } from './gate'
import { mailboxCommand, startMailbox } from './mailbox'
import { platformCommands, startPlatform } from './platform'
import { startSignIn } from './sign-in'
import { startWechat, wechatCommands } from './wechat'

/** Accounts, classes and shared lessons. */
export const cloudModules: Record<string, () => void> = {
  covers: startCovers,
  'sign-in form': startSignIn,
  account: startAccount,
  mailbox: startMailbox,
  wechat: startWechat,
  'shared lessons': startPlatform,
  'sign-in gate': startGate,
}

export const cloudCommands: Command[] = [
  accountCommand,
  mailboxCommand,
  ...wechatCommands,
  ...platformCommands,
]
