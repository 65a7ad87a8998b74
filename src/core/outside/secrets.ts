import { keep, kept } from '../basics/keep'

/** A secret by its name; empty when there is none. */
export async function readSecret(name: string): Promise<string> {
  return kept(name, true) ?? (await window.Tolvane?.readSecret?.(name).catch(() => '')) ?? ''
}

/**
 * Keeps a secret, encrypted by the host for this user; an empty text removes it. False when it is
 * gone at the next start, as in a browser, where only the window's session has it.
 */
export async function writeSecret(name: string, secret: string): Promise<boolean> {
  const answer = await window.Tolvane?.writeSecret?.(name, secret).catch(() => undefined)
  keep(name, answer?.ok ? null : secret, true)
  return answer?.ok === true && answer.lasting
}
