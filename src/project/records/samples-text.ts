import { bytesIn } from '../../core/basics/base64'

/** Young browsers turn bytes into text by themselves, several times as fast. */
interface Base64 {
  toBase64?(): string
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
 * The floats of a text that may come in pieces. Fails for one that is not base64 or ends within a number.
 */
export const b64F32 = (...pieces: string[]) => new Float32Array(bytesIn(...pieces).buffer)
