/** Young browsers do it by themselves, several times as fast. */
interface FromBase64 {
  fromBase64?(text: string): Uint8Array<ArrayBuffer>
}

function textToBytes(text: string): Uint8Array<ArrayBuffer> {
  const letters = atob(text)
  const bytes = new Uint8Array(letters.length)
  for (let n = 0; n < bytes.length; n++) bytes[n] = letters.charCodeAt(n)
  return bytes
}

/** The bytes in a Base64 text. Fails for another text. */
export const bytesIn = (text: string) =>
  (Uint8Array as FromBase64).fromBase64?.(text) ?? textToBytes(text)

/** The file in a data address, as `readDataUrl` makes it. Asking the browser for it takes far longer. */
export function fileIn(address: string): Blob {
  const comma = address.indexOf(',')
  const [type] = address.slice('data:'.length, comma).split(';')
  return new Blob([bytesIn(address.slice(comma + 1))], { type })
}
