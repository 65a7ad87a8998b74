/*
 * Gathers functions of the cloud modules into named groups that a caller can use without a press
 * on the page. Entries that open something go through `runCommand`; the others hand over the
 * module's own function or a thin wrapper around it.
 */
import { runCommand } from '../core/joints/commands'
import {
  askServer,
  changeServer,
  refreshUser,
  type ServerOptions,
  signIn,
  user,
} from '../core/outside/server'
import { serverAddress } from '../core/outside/server-address'
import { openAccount } from './account/account'
import { openGate } from './account/gate'
import { refreshDot } from './account/mailbox'
import { submitWork } from './classes/hand-in'
import { loadWork } from './platform/class-work'

/**
 * Returns a function, so the command runs when the probe is called and not while the table is
 * built.
 */
const opens = (act: string) => () => runCommand(act)

/**
 * Accounts and shared lessons for whoever drives the program from outside; the program itself
 * imports. Nobody gets the token.
 */
export const cloudProbes = {
  tolCloud: {
    // Asks for the address on each call, so the answer isn't fixed at load time.
    available: () => !!serverAddress(),
    openAccount,
    openPlatform: ({ mine }: { mine?: boolean } = {}) =>
      runCommand(mine ? 'myContents' : 'platform'),
    submitWork,
    _loadWork: (id: number) => loadWork(id, ''),
    _api: (path: string, options?: ServerOptions) => askServer(path, options),
    _apiBase: serverAddress,
    _setApiBase: changeServer,
    _me: user,
    // Tells only whether somebody is signed in; `_me` gives the user.
    _signed: () => !!user(),
    _refreshSession: refreshUser,
    _setSession: signIn,
  },
  tolMail: { open: opens('mailbox'), refreshDot },
  tolFeedback: { open: opens('feedback') },
  tolTier: { openGate },
  tolWx: { openLogin: opens('wechatLogin'), openBind: opens('wechat') },
}
