/** Seconds until a tile that failed is asked for again: a server that is down gets time. */
const PAUSES = [2, 8, 32, 128]

/** Tiles that failed, each by what asks for it anew. */
const missing = new Set<() => void>()

/**
 * Loads the picture of a tile and tells whether it came. One that failed is asked for a few times
 * more while it lies on a map, and `settle` hears how each of them ended.
 */
export function loadTile(
  image: HTMLImageElement,
  address: string,
  settle: (isThere: boolean) => void,
  tries = 0,
) {
  let timer: ReturnType<typeof setTimeout> | undefined
  const again = (nextTries: number) => {
    clearTimeout(timer)
    missing.delete(anew)
    if (image.isConnected) loadTile(image, address, settle, nextTries)
  }
  const anew = () => again(0)
  const fail = () => {
    settle(false)
    missing.add(anew)
    if (tries < PAUSES.length) timer = setTimeout(again, PAUSES[tries] * 1000, tries + 1)
  }
  // A browser loads a picture again when it is given the same address.
  image.src = address
  image.decode().then(() => settle(true), fail)
}

/** Asks for all tiles that failed, as when the network is back. */
export function loadMissingTiles() {
  for (const anew of [...missing]) anew()
}
