import { bytesOf, fileOf } from '../../app/bridge-types'
import { pause } from '../../core/basics/timing'

/** How long a file waits for room that the browser needs for something else. In ms. */
const PATIENCE = 20_000
const TRY_AGAIN = 250

/**
 * A browser without room for a file makes one all the same, which nobody can read: its download would be
 * nothing.
 */
const isWhole = (file: Blob) =>
  file
    .slice(0, 1)
    .arrayBuffer()
    .then(
      () => true,
      () => false,
    )

async function fileWithRoom(bytes: Uint8Array<ArrayBuffer>, end: number): Promise<Blob> {
  for (;;) {
    const file = fileOf(bytes)
    if (await isWhole(file)) return file
    if (performance.now() > end) throw new Error('浏览器没有地方放这么大的文件，磁盘可能满了')
    await pause(TRY_AGAIN)
  }
}

/** A text as a file of the browser. Fails when that has no room for it. */
export async function blobOf(pieces: Iterable<string>, type?: string): Promise<Blob> {
  const end = performance.now() + PATIENCE
  const files: Blob[] = []
  for await (const bytes of bytesOf(pieces)) files.push(await fileWithRoom(bytes, end))
  return new Blob(files, { type })
}
