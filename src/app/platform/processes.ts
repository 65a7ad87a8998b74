import { uptime } from 'node:os'

/** What a process is known by: a restart of the computer gives its number to another one. */
export const nameOf = (pid: number) => `${pid} ${Math.floor(uptime())}`

export function isRunning(name: string): boolean {
  const [pid, since] = name.split(' ').map(Number)
  if (uptime() < since) return false
  try {
    return process.kill(pid, 0)
  } catch {
    // It has ended, or it is another user's and none of ours.
    return false
  }
}
