import { readSecret, writeSecret } from '../../core/outside/secrets'

const NAME = 'tolvane.rem.v1'

interface Remembered {
  email: string
  pwd: string
}

/** Browsers offer to keep passwords themselves. */
export const canRemember = () => !!window.Tolvane?.writeSecret

/** The sign-in that the user had this computer remember. */
export async function readRemembered(): Promise<Remembered | undefined> {
  try {
    const { email, pwd } = JSON.parse(await readSecret(NAME))
    return typeof email === 'string' && typeof pwd === 'string' ? { email, pwd } : undefined
  } catch {
    return undefined
  }
}

/** Puts a new password in the place of an old one that this computer remembers. */
export async function renewRemembered(signIn: Remembered) {
  const before = await readRemembered()
  if (before?.email.toLowerCase() === signIn.email.toLowerCase()) await remember(signIn)
}

/** Keeps a sign-in; without one, what was kept goes. */
export async function remember(signIn?: Remembered) {
  if (canRemember()) await writeSecret(NAME, signIn ? JSON.stringify(signIn) : '')
}
