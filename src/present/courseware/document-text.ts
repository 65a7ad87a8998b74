import { COURSEWARE_START } from '../../core/outside/courseware'
import { fileText } from '../../project/files/file-text'
import { newIssue } from '../../project/records/lineage'
import type { Taken } from '../../project/workspace/snapshot'

declare global {
  interface Window {
    /** The body as it was loaded, up to the program's script. */
    __TOLVANE_SHELL?: string
  }
}

const quoted = (value: string) => value.replaceAll('&', '&amp;').replaceAll('"', '&quot;')

/** The start of the document. What classes say of this window stays behind. */
function startTag({ attributes }: Element): string {
  const kept = [...attributes].filter(({ name }) => name !== 'class')
  return `${COURSEWARE_START}${kept.map(({ name, value }) => ` ${name}="${quoted(value)}"`).join('')}>`
}

function headMarkup(title: string): string {
  const head = document.head.cloneNode(true) as HTMLHeadElement
  head.querySelector('title')!.textContent = title
  return head.outerHTML
}

/** Letters in a part of the lesson. Browsers need twice as long for one text of many megabytes. */
const PART = 2 ** 16

/** A text in parts, each in an element that is never run or shown. */
function* inParts(text: string) {
  for (let from = 0, end = 0; from < text.length; from = end) {
    end = from + PART
    // A sign that takes two letters stays whole.
    if (/[\uD800-\uDBFF]/.test(text.charAt(end - 1))) end++
    yield `<script type="application/json">${text.slice(from, end)}</script>`
  }
}

/** The lesson with a mark of its own: what is made from this courseware is told from the lesson itself by it. */
const handedOut = ({ snapshot, parts }: Taken): Taken => ({
  snapshot: { ...snapshot, madeFrom: { ...snapshot.madeFrom, [newIssue()]: 1 } },
  parts,
})

/**
 * The text of a courseware: this whole program with a lesson in it, which stands before the program's
 * script. The body is taken as it was loaded, so nothing that the screen shows of people goes along.
 */
export function* coursewareText(lesson: Taken): Generator<string> {
  const program = document.getElementById('tolvaneProgram')
  if (!program || !window.__TOLVANE_SHELL) throw new Error('这个窗口里没有完整的程序')
  yield `${startTag(document.documentElement)}\n`
  yield `${headMarkup(`${lesson.snapshot.name} · Tolvane`)}\n<body>${window.__TOLVANE_SHELL}\n`
  yield '<div id="tolvaneDeck" hidden>'
  // Texts of the lesson must neither end a script nor begin a comment in it.
  for (const piece of fileText(handedOut(lesson))) yield* inParts(piece.replaceAll('<', '\\u003c'))
  yield `</div>\n${program.outerHTML}\n</body>\n</html>\n`
}
