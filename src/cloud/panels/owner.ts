import { on } from '../../core/joints/announce'
import { user } from '../../core/outside/server'

/**
 * Runs `forget` when what the program holds of a user must go: after signing out, and when somebody
 * else signs in. After a sign-in that expired, the same user finds what was typed.
 */
export function whenUserLeaves(forget: () => void) {
  let owner = user()?.id
  on('user', (why) => {
    const id = user()?.id
    const hasExpired = id === undefined && !!why
    if (hasExpired) return
    if (id === undefined || (owner !== undefined && owner !== id)) forget()
    owner = id
  })
}
