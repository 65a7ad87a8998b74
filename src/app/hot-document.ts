import { createHash } from 'node:crypto'

type Version = [major: number, minor: number, patch: number]

/** What a document is known by: the start of its digest, as the server announces it. */
export function revOf(bytes: Buffer): string {
  return createHash('sha1').update(bytes).digest('hex').slice(0, 16)
}

/** The version in the document's footer; its text mentions many others. */
export function pageVer(text: string): Version | undefined {
  const found =
    /id="homeVer"[^>]*>\s*v(\d+)\.(\d+)\.(\d+)/.exec(text) ??
    /v(\d+)\.(\d+)\.(\d+)\s*·\s*专注/.exec(text)
  return found ? [Number(found[1]), Number(found[2]), Number(found[3])] : undefined
}

/** False when either is unknown. */
export function verLess(a: Version | undefined, b: Version | undefined): boolean {
  if (!a || !b) return false
  const differs = a.findIndex((part, i) => part !== b[i])
  return differs >= 0 && a[differs] < b[differs]
}

export function isStudentEdition(text: string): boolean {
  return /\bTOLVANE_ROLE_STUDENT\s*=\s*true\b/.test(text)
}

/** Whether an answer can be the document, and not a web page of some network in between. */
export function isDocument(text: string): boolean {
  return text.length >= 50000 && /<html[\s>]/i.test(text)
}
