import type { Command } from '../core/commands'
import { accountCommand, startAccount } from './account'
import { startCovers } from './covers'
import { startGate } from './gate'
import { startSignIn } from './sign-in'

/** Accounts, classes and shared lessons. */
export const cloudModules: Record<string, () => void> = {
  covers: startCovers,
  'sign-in form': startSignIn,
  account: startAccount,
  'sign-in gate': startGate,
}

export const cloudCommands: Command[] = [accountCommand]
