import { clamp } from '../../../core/basics/numbers'
import { Crew } from '../../../core/work/crew'
import type { Reading } from '../read-progress'
import { type Part, type PartSamples, readPart } from './part'
import PartWorker from './part-worker?worker&inline'
import { SampleRoom } from './samples'
import { STORED } from './unpack'

/** The page takes as long for their heights as two need to unpack them; more only take memory. */
const MOST_WORKERS = 2

/**
 * Gives the samples of parts, in their order. Packed ones are unpacked on several cores at once, a few parts
 * ahead. Samples are valid until the next ones are asked for.
 */
export async function* unpackParts(
  parts: AsyncIterable<Part>,
  { compression, form }: Pick<Part, 'compression' | 'form'>,
  reading: Reading,
): AsyncGenerator<{ part: Part; read: PartSamples }> {
  const cores = navigator.hardwareConcurrency - 1
  const workers = compression === STORED ? 0 : clamp(cores, 1, MOST_WORKERS)
  const crew = new Crew<Part, PartSamples>(() => new PartWorker(), workers)
  const room = new SampleRoom(form)
  const coming: { part: Part; answer?: Promise<PartSamples | undefined> }[] = []
  const next = async () => {
    const { part, answer } = coming.shift()!
    // What a worker can't do is done here, or fails with words for the user.
    return { part, read: (await answer) ?? (await readPart(part, room, reading)) }
  }
  try {
    for await (const part of parts) {
      if (workers) {
        const kept = { ...part, bytes: part.bytes.slice() }
        coming.push({ part: kept, answer: crew.ask(kept).catch(() => undefined) })
      } else coming.push({ part })
      if (coming.length > workers) yield await next()
    }
    while (coming.length) yield await next()
  } finally {
    crew.dismiss()
  }
}
