import { h } from '../../core/markup/element'

/**
 * A piece of an answer. Strings are text, whatever they hold, and `\n` begins a new line. Buttons
 * lead through the program: only the tutor's own how-to answers have them.
 */
type Piece = string | { bold: string } | { muted: string } | { button: string; run(): void }

export type Answer = Piece[]

/** A paragraph after its name. */
export const point = (name: string, text: string): Answer => [{ bold: name }, `：${text}\n`]

/** The pieces as elements, for a box with `white-space: pre-line`. */
export function drawAnswer(answer: Answer): Node[] {
  return answer.map((piece) => {
    if (typeof piece === 'string') return new Text(piece)
    if ('bold' in piece) return h('b', {}, piece.bold)
    if ('muted' in piece) return h('small', {}, piece.muted)
    return h('button', { type: 'button', class: 'btn', onclick: piece.run }, piece.button)
  })
}

/** The answer without its looks, as the conversation remembers it. */
export function plainAnswer(answer: Answer): string {
  const words = answer.map((piece) => {
    if (typeof piece === 'string') return piece
    if ('bold' in piece) return piece.bold
    return 'muted' in piece ? piece.muted : ''
  })
  return words.join('').trim()
}

/** What an online AI says: text, with stretches between double asterisks in bold. */
export function readAnswer(text: string): Answer {
  const parts = text.split(/\*\*(.+?)\*\*/)
  return parts.map((part, at) => (at % 2 ? { bold: part } : part)).filter((part) => part !== '')
}

/** Phones know a few tags and show all else as it is written. A text must not pass for one of them. */
const asText = (text: string) =>
  text.replace(/<(?=\/?(?:b|br|i|strong|em|span)\b)/g, '<\u200b').replaceAll('\n', '<br/>')

/** The answer for a phone, which has no buttons to lead through the program. */
export function phoneAnswer(answer: Answer): string {
  const parts = answer.map((piece) => {
    if (typeof piece === 'string') return asText(piece)
    if ('bold' in piece) return `<b>${asText(piece.bold)}</b>`
    return 'muted' in piece ? `<span class="tip">${asText(piece.muted)}</span>` : ''
  })
  return parts.join('')
}
