/*
 * Carries a lesson of ten pages from the bench page into the program at `/app.html` and measures
 * two things there. The snapshot is taken here and restored in the frame, whose own function then
 * puts the courseware together as HTML text. That text becomes a blob file, which is opened in a
 * fresh frame until its body has the class `teach-mode`. The restore has to come before the text
 * is made, and the text before the program's frame is replaced.
 */
import { h } from '../src/core/markup/element'
import { lessonEnterPrep } from '../src/lesson/deck/modes'
import { addSlide } from '../src/lesson/deck/pages'
import { LESSON } from '../src/lesson/records/state'
import { projSnapshot } from '../src/project/workspace/snapshot'
import { time } from '../tools/bench-page'
import { hills, openWith } from './support/workbench'

const SIDE = 2048
const PAGES = 10

/** Opens a document as somebody does who gets it. Answers when it has come so far. */
async function open(address: string, isReady: (page: Window) => boolean): Promise<Window> {
  // One frame at a time: opening the file ends the program's page, so everything needed from it
  // must be fetched before.
  document.querySelector('iframe')?.remove()
  const style = 'position:fixed;inset:0;z-index:9999;width:100%;height:100%;border:0'
  const frame = h('iframe', { style, src: address })
  document.body.append(frame)
  const page = frame.contentWindow!
  // A new frame starts with an empty document, so a body alone proves nothing and `isReady`
  // decides. The check runs about every 5 ms and has no time limit: a page that never becomes
  // ready keeps the bench waiting.
  while (!page.document.body || !isReady(page)) await new Promise((next) => setTimeout(next, 5))
  return page
}

await openWith(hills(SIDE), { ctInterval: 50 })
lessonEnterPrep()
while (LESSON.slides.length < PAGES) addSlide()
const snapshot = await projSnapshot()

const program = await open('/app.html', (page) => 'projRestore' in page)
const { projRestore, __deckHTMLPreview: putTogether } = program as typeof program & {
  projRestore: (record: object, silent: boolean) => Promise<boolean>
  __deckHTMLPreview: () => string
}
await projRestore(snapshot, true)
await time(`a courseware of ${PAGES} pages on ${SIDE}² is put together`, putTogether, 300)

const file = URL.createObjectURL(new Blob([putTogether()], { type: 'text/html' }))
const isInClass = ({ document }: Window) => document.body.classList.contains('teach-mode')
await time('it is in class after it is opened', () => open(file, isInClass), 1500, 5)
