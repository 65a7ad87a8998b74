import { isAlive } from '../../core/work/files'
import { type Model, ownIdOf, webAddress } from './model'
import { readPage } from './model-file'
import { getOwnModel } from './own-models'
import { isGuarded, isListed } from './platform-list'

/** Why a model isn't there. */
export type Lack = 'no file' | 'no answer' | 'no page' | 'no address'

/** A model as its frame takes it: the address of a page, its text, or why there is none. */
export type Found = OnWeb | { html: string } | { lack: Lack }

interface OnWeb {
  address: string
  /** It may see what its website keeps on this computer. */
  isTrusted: boolean
  /** It is one of the platform's, and may be told who is signed in. */
  isListed: boolean
}

/** So long an address may stay silent, in ms. */
const LONGEST = 8000

/**
 * Whether something answers there: otherwise the frame would show the browser's own words. Sites that
 * don't let others ask say no more than that.
 */
async function lackOf(address: string): Promise<Lack | undefined> {
  const ask = (mode: RequestMode) =>
    fetch(address, {
      method: 'HEAD',
      mode,
      credentials: 'omit',
      referrerPolicy: 'no-referrer',
      signal: AbortSignal.timeout(LONGEST),
    })
  try {
    const { status } = await ask('cors').catch(() => ask('no-cors'))
    return status === 404 || status === 410 ? 'no page' : undefined
  } catch {
    return 'no answer'
  }
}

/**
 * What a page may learn. Users can have put it there, on the website of the server, too: only models of the
 * platform are told the sign-in. Where a website serves the program, the sign-in is also among what that
 * website keeps, and a lesson can bring any page of it, or one elsewhere that leads there.
 */
async function trustIn(address: string) {
  const isOnWebsite = location.protocol.startsWith('http')
  const isAsked = isOnWebsite || isGuarded(address)
  const isOurs = isAsked && (await isListed(address))
  return { isListed: isOurs, isTrusted: isOurs || !isOnWebsite }
}

/** Looks for a model on the web, among the user's own, or among the files of this run. */
export async function findModel(model: Model): Promise<Found> {
  const address = webAddress(model)
  if (address) {
    const [lack, trust] = await Promise.all([lackOf(address), trustIn(address)])
    return lack ? { lack } : { address, ...trust }
  }
  const id = ownIdOf(model)
  const own = id && (await getOwnModel(id))
  if (own) return own
  const { url = '' } = model
  if (isAlive(url)) {
    const file = await (await fetch(url)).arrayBuffer()
    return { html: readPage(new Uint8Array(file)) }
  }
  return { lack: id || url.startsWith('blob:') || !url ? 'no file' : 'no address' }
}
