const CLEAR = 256
const END = 257
const CODES = 4096

/**
 * What a code stands for is always in the output already: the string before, and the first byte
 * after it. So an entry is a place in the output and a length.
 */
const places = new Int32Array(CODES)
const lengths = new Int32Array(CODES)

/** Unpacks LZW, as TIFF writes it, into `out`. Answers how many bytes came. */
export function lzwDecode(packed: Uint8Array, out: Uint8Array): number {
  const end = out.length
  let written = 0
  let next = END + 1
  let width = 9
  let held = 0
  let bits = 0
  let place = -1
  let length = 0
  for (let at = 0; written < end; ) {
    if (bits < width) {
      if (bits + 8 * (packed.length - at) < width) return written
      held = (held << 16) | (packed[at] << 8) | (at + 1 < packed.length ? packed[at + 1] : 0)
      at += 2
      bits += 16
    }
    bits -= width
    const code = (held >> bits) & ((1 << width) - 1)
    if (code === END) return written
    if (code === CLEAR) {
      next = END + 1
      width = 9
      place = -1
      continue
    }
    const isNew = place >= 0 && next < CODES
    if (isNew) {
      places[next] = place
      lengths[next] = length + 1
    }
    place = written
    if (code < CLEAR) {
      length = 1
      out[written++] = code
    } else {
      const entry = Math.min(code, next)
      if (entry === next && !isNew) return written
      let from = places[entry]
      length = lengths[entry]
      for (const to = Math.min(end, written + length); written < to; ) out[written++] = out[from++]
    }
    // The code after which the width grows comes one early.
    if (isNew && ++next === (1 << width) - 1 && width < 12) width++
  }
  return written
}
