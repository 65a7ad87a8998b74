import { isNested, NESTED } from '../../core/markup/nested-drawings'
import { readDataUrl } from '../../core/markup/pictures'
import { askServerFile } from '../../core/outside/server'
import { serverAddress } from '../../core/outside/server-address'
import { whenUserLeaves } from './owner'

/** Pictures that are fetched at a time. */
const AT_ONCE = 6
/** So many pixels before a picture comes into sight it is fetched. */
const AHEAD = '240px'

/** Addresses of the pictures that were fetched, by those on the server. */
const fetched = new Map<string, string>()
/** Pictures in sight that wait for their turn. */
let waiting: HTMLImageElement[] = []
let wanted = new WeakMap<HTMLImageElement, string>()
let running = 0
/** Grows when pictures may have changed: what was asked before is old. */
let changes = 0

/** The path on the product's server; nothing for a picture that lies elsewhere. */
function pathOf(address: string): string | undefined {
  if (!/^(https?|data|blob):/i.test(address)) return address
  return address.startsWith(`${serverAddress()}/`)
    ? address.slice(serverAddress().length)
    : undefined
}

async function fetchNext(): Promise<void> {
  const picture = waiting.pop()
  if (!picture) return
  const path = wanted.get(picture)
  if (!path) return fetchNext()
  running++
  const asking = changes
  try {
    const file = fetched.has(path) ? undefined : await askServerFile(path)
    // Pupils hand in works with covers of their own.
    if (file?.type.startsWith('image/svg') && isNested(await readDataUrl(file)))
      throw new Error(NESTED)
    if (asking !== changes) waiting.push(picture)
    else if (file) fetched.set(path, URL.createObjectURL(file))
    const known = fetched.get(path)
    if (known && wanted.get(picture) === path) picture.src = known
  } catch (error) {
    // The place of the picture says what it would show.
    if (wanted.get(picture) === path) picture.dispatchEvent(new ErrorEvent('error', { error }))
  }
  running--
  fetchNext()
}

let sight: IntersectionObserver | undefined

function hearSight(entries: IntersectionObserverEntry[]) {
  for (const { target, isIntersecting } of entries) {
    const picture = target as HTMLImageElement
    waiting = waiting.filter((other) => other !== picture)
    if (picture.src) sight!.unobserve(picture)
    else if (isIntersecting) waiting.unshift(picture)
  }
  while (running < AT_ONCE && waiting.length) fetchNext()
}

/**
 * Shows a cover of the server in a picture once that is in sight. Covers of works and drafts need the
 * user's token, which only the client has.
 */
export function showCover(picture: HTMLImageElement, address: string) {
  const path = pathOf(address)
  const known = path === undefined ? address : fetched.get(path)
  picture.removeAttribute('src')
  // The page scrolls on while it is read.
  picture.decoding = 'async'
  wanted.set(picture, path ?? '')
  if (known) {
    if (!isNested(known)) picture.src = known
    return
  }
  sight ??= new IntersectionObserver(hearSight, { rootMargin: AHEAD })
  sight.unobserve(picture)
  sight.observe(picture)
}

/** Pictures are fetched anew the next time they are shown, and those on their way once more. */
export function forgetCovers() {
  for (const address of fetched.values()) URL.revokeObjectURL(address)
  fetched.clear()
  changes++
}

export const startCovers = () =>
  whenUserLeaves(() => {
    forgetCovers()
    waiting = []
    wanted = new WeakMap()
  })
