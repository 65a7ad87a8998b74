/** Young browsers turn bytes into text by themselves, several times as fast. */
interface Base64 {
  toBase64?(): string
}
interface FromBase64 {
  setFromBase64?(text: string): { written: number }
}

/** A multiple of three bytes, so that the texts of the parts join. */
const PART = 8190

function bytesToText(bytes: Uint8Array): string {
  const parts: string[] = []
  for (let at = 0; at < bytes.length; at += PART) {
    parts.push(btoa(String.fromCharCode(...bytes.subarray(at, at + PART))))
  }
  return parts.join('')
}

/** Puts the bytes of a text where there is room for them. Answers their number. */
function putBytes(text: string, room: Uint8Array): number {
  const { setFromBase64 } = room as FromBase64
  if (setFromBase64) return setFromBase64.call(room, text).written
  const letters = atob(text)
  for (let n = 0; n < letters.length; n++) room[n] = letters.charCodeAt(n)
  return letters.length
}

const textOf = (bytes: Uint8Array) => (bytes as Base64).toBase64?.() ?? bytesToText(bytes)

/**
 * Bytes that become text at a time: a multiple of three. Short texts are made in the same memory again
 * and again, which is many times as fast as in new one.
 */
const STEP = 48_000

/** Base64 text of the floats, lowest byte first, in pieces. */
export function* samplesText(values: Float32Array): Generator<string> {
  for (let at = 0; at < values.byteLength; at += STEP) {
    const length = Math.min(STEP, values.byteLength - at)
    yield textOf(new Uint8Array(values.buffer, values.byteOffset + at, length))
  }
}

/** The same as one text. */
export const f32B64 = ({ buffer, byteOffset, byteLength }: Float32Array): string =>
  textOf(new Uint8Array(buffer, byteOffset, byteLength))

/**
 * The floats of a text that may come in pieces, which need not be joined. Fails for one that is not
 * base64 or ends within a number.
 */
export function b64F32(...pieces: string[]): Float32Array<ArrayBuffer> {
  const letters = pieces.reduce((sum, { length }) => sum + length, 0)
  const padding = pieces.at(-1)?.slice(-2).replace(/[^=]/g, '').length ?? 0
  const bytes = new Uint8Array((letters / 4) * 3 - padding)
  let at = 0
  /** Four letters are three bytes; these wait for the others of their group. */
  let rest = ''
  for (const piece of pieces) {
    const start = (4 - rest.length) % 4
    rest += piece.slice(0, start)
    if (rest.length % 4) continue
    at += putBytes(rest, bytes.subarray(at))
    const end = piece.length - ((piece.length - start) % 4)
    at += putBytes(piece.slice(start, end), bytes.subarray(at))
    rest = piece.slice(end)
  }
  if (rest || at !== bytes.length) throw new Error('No whole base64 text')
  return new Float32Array(bytes.buffer)
}
