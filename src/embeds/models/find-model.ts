import { isAlive } from '../../core/work/files'
import { type Model, ownIdOf, webAddress } from './model'
import { readPage } from './model-file'
import { getOwnModel } from './own-models'
import { isListed } from './platform-list'

/** Why a model isn't there. */
export type Lack = 'no file' | 'no answer' | 'no page' | 'no address'

/** A model as its frame takes it: the address of a page, its text, or why there is none. */
export type Found = { address: string; isTrusted: boolean } | { html: string } | { lack: Lack }

/** So long an address may stay silent, in ms. */
const LONGEST = 8000

/**
 * Whether something answers there: otherwise the frame would show the browser's own words. Sites that
 * don't let others ask say no more than that.
 */
async function lackOf(address: string): Promise<Lack | undefined> {
  const ask = (mode: RequestMode) =>
    fetch(address, {
      ...{ method: 'HEAD', mode, credentials: 'omit', referrerPolicy: 'no-referrer' },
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
 * Whether a page may see what its website keeps on this computer. Where a website serves the program, the
 * sign-in is among that, and a lesson can bring any page: one of the same website, or one elsewhere that
 * leads there. So there only the models of the platform may.
 */
const mayBeTrusted = async (address: string) =>
  !location.protocol.startsWith('http') || isListed(address)

/** Looks for a model on the web, among the user's own, or among the files of this run. */
export async function findModel(model: Model): Promise<Found> {
  const address = webAddress(model)
  if (address) {
    const [lack, isTrusted] = await Promise.all([lackOf(address), mayBeTrusted(address)])
    return lack ? { lack } : { address, isTrusted }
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
