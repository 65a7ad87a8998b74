/** So many digits, or upper-case letters and digits. */
export function randomCode(length: number, letters = '0123456789') {
  return Array.from({ length }, () => letters[Math.floor(Math.random() * letters.length)]).join('')
}

/** Local time with its offset, as the server writes it. */
export function timeOf(ms = Date.now()): string {
  return new Date(ms + 8 * 3_600_000).toISOString().replace(/\..*/, '+08:00')
}
