const ENTITIES: Record<string, string> = { '&': '&amp;', '<': '&lt;', '>': '&gt;', '"': '&quot;' }

/** Text for a place inside markup that is written to a file. The page itself uses text nodes. */
export function esc(text: unknown): string {
  return String(text ?? '').replace(/[&<>"]/g, (sign) => ENTITIES[sign])
}
