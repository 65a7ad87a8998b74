/** Young browsers do it by themselves, several times as fast. */
interface FromBase64 {
  setFromBase64?(text: string): { written: number }
}

/** Puts the bytes of a text where there is room for them. Answers their number. */
function putBytes(text: string, room: Uint8Array): number {
  const { setFromBase64 } = room as FromBase64
  if (setFromBase64) return setFromBase64.call(room, text).written
  const letters = atob(text)
  for (let n = 0; n < letters.length; n++) room[n] = letters.charCodeAt(n)
  return letters.length
}

/** The bytes in a Base64 text, whose pieces need not be joined. Fails for another text. */
export function bytesIn(...pieces: string[]): Uint8Array<ArrayBuffer> {
  const letters = pieces.reduce((sum, { length }) => sum + length, 0)
  const end = pieces.reduce((last, piece) => (last + piece.slice(-2)).slice(-2), '')
  const padding = end.replace(/[^=]/g, '').length
  const bytes = new Uint8Array((letters / 4) * 3 - padding)
  let at = 0
  /** Four letters are three bytes; these wait for the others of their group. */
  let rest = ''
  for (const piece of pieces) {
    const start = (4 - rest.length) % 4
    rest += piece.slice(0, start)
    if (rest.length % 4) continue
    at += putBytes(rest, bytes.subarray(at))
    const whole = piece.length - ((piece.length - start) % 4)
    at += putBytes(piece.slice(start, whole), bytes.subarray(at))
    rest = piece.slice(whole)
  }
  if (rest || at !== bytes.length) throw new Error('No whole base64 text')
  return bytes
}

/** The file in a data address, as `readDataUrl` makes it. Asking the browser for it takes far longer. */
export function fileIn(address: string): Blob {
  const comma = address.indexOf(',')
  const [type] = address.slice('data:'.length, comma).split(';')
  return new Blob([bytesIn(address.slice(comma + 1))], { type })
}
