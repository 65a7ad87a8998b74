import { on } from '../../core/joints/announce'
import { copyOf } from '../../lesson/records/copies'
import type { PageRecord, Snapshot } from '../records/records'
import { editCount, isAtHome, noteReturn } from './copies'
import { takeWorkspace } from './snapshot'

/*
 * Who takes back all that was edited since the last save has nothing to save. Undo steps can't tell that, for
 * terrain comes without one: so what the project has does.
 */

/** The project as it was last opened or saved, and how many edits it had. */
let saved: { edits: number; content: object } | undefined

function contentOfPage(page: PageRecord) {
  const { thumb, thumbV, __thumbAt, view, cam3d, env, decoEnv = [], ...edited } = page
  return { ...edited, maps: [env, ...decoEnv.map((inner) => inner.env)] }
}

/** What is edited of a project. How it is looked at isn't. */
function contentOf(snapshot: Snapshot): object {
  const { name, id, ts, madeFrom, thumb, cur, curPage, views, cam3d, ...edited } = snapshot
  const { layers, lesson, ...rest } = edited
  if (!lesson) return { ...rest, layers }
  const { slides, cur: shown, ...deck } = lesson
  return { ...rest, ...deck, pages: slides.map(contentOfPage) }
}

/** The project was saved as it was taken with so many edits. */
export function noteSaved(snapshot: Snapshot, edits: number) {
  saved = { edits, content: contentOf(snapshot) }
}

/** Looks whether the project is again as it was saved. It was just taken, with all edits. */
export function lookForReturn(snapshot: Snapshot) {
  if (isAtHome()) return noteSaved(snapshot, editCount())
  if (!saved || copyOf(contentOf(snapshot), saved.content) !== saved.content) return
  noteReturn(saved.edits)
  saved.edits = editCount()
}

/** The same before somebody is asked about the work. */
export function settleReturn() {
  if (!isAtHome()) lookForReturn(takeWorkspace().snapshot)
}

/** Learns how a project is that was opened, before anybody edits it. */
export function learnOpened() {
  if (!saved && isAtHome()) noteSaved(takeWorkspace().snapshot, editCount())
}

export function startAsSaved() {
  on('opened', () => {
    saved = undefined
  })
}
