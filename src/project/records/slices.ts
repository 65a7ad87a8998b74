import { type Heavy, Json } from './parts'

/*
 * The browser puts any value of more than 64 KB into a file, which it fetches from the page later on:
 * at the end of the document too late. Slices below that go with the record that names them.
 */

/** Letters of a slice, which may take two bytes each. */
const LETTERS = 30_000
/** Samples of a slice. */
const SAMPLES = 15_000

/** Stands where a part was expected that lies in slices. A `file` has a media type. */
export interface Sliced {
  sliced: 'text' | 'json' | 'samples' | 'file'
  type?: string
}

export type Slice = string | Float32Array | Blob

export const isSliced = (value: unknown): value is Sliced =>
  typeof value === 'object' && !!value && 'sliced' in value

/** The part as what stands for it and its slices. */
export function slice(part: Heavy): [Sliced, Slice[]] {
  const isSamples = part instanceof Float32Array
  const whole = part instanceof Json ? part.text : part
  const step = isSamples ? SAMPLES : LETTERS
  const slices: Slice[] = []
  for (let at = 0; at < whole.length; at += step) slices.push(whole.slice(at, at + step))
  if (isSamples) return [{ sliced: 'samples' }, slices]
  return [{ sliced: part instanceof Json ? 'json' : 'text' }, slices]
}

function joinSamples(slices: Float32Array[]): Float32Array {
  const samples = new Float32Array(slices.reduce((sum, { length }) => sum + length, 0))
  for (const [n, some] of slices.entries()) samples.set(some, n * SAMPLES)
  return samples
}

export function join({ sliced, type }: Sliced, slices: Slice[]): Heavy | Blob {
  if (sliced === 'file') return new Blob(slices as Blob[], { type })
  if (sliced === 'samples') return joinSamples(slices as Float32Array[])
  const text = slices.join('')
  return sliced === 'json' ? new Json(text) : text
}
