import { on } from '../../core/joints/announce'
import { $ } from '../../core/markup/element'
import { notDone } from '../../core/outside/server-answers'
import { afterClass } from '../../core/state/audience'
import { reason, toast } from '../../core/windows/messages'
import { whenSilent } from '../panels/forms'
import { whenUserLeaves } from '../panels/owner'
import { changed, known } from './known'
import type { Work } from './records'
import { stage } from './stage'
import { hasMark, type Mark, placeOf, saveMark, type WorkPlace, wall } from './works'

/*
 * Whoever leaves the form of a work, to whatever else, has what was typed there saved. Until the server has
 * it, it waits here, and the work says so.
 */

const FIELDS = { score: 'clsGScore', comment: 'clsGCom' }
type Name = keyof typeof FIELDS
const NAMES = Object.keys(FIELDS) as Name[]

/** What was typed for a work. It is replaced whole: so a save knows whether more came since. */
interface Draft {
  place: WorkPlace
  /** Who handed it in. */
  pupil: string
  typed: Partial<Record<Name, string>>
}

const drafts = new Map<number, Draft>()
/** Numbers of the works whose drafts are on their way. */
const sending = new Set<number>()

/** Number of the work that is being graded. */
let graded: number | undefined

/** It goes from card to card, and with them off the page. */
let form: HTMLFormElement

const field = (name: Name) => form.querySelector<HTMLInputElement>(`#${FIELDS[name]}`)!

/** A score from 0 to 100 as it was typed, also in full width; `null` for none. Fails with words. */
export function readScore(typed: string): number | null {
  const text = typed.normalize('NFKC').trim()
  if (!text) return null
  const numbers = text.match(/\d+/g) ?? []
  if (numbers.length !== 1 || /[+−\p{Pd}]/u.test(text)) throw new Error('分数要填整数，例如 95')
  const score = Number(numbers[0])
  if (score > 100) throw new Error('分数要在 0 到 100 之间')
  return score
}

function readDraft({ typed: { score, comment } }: Draft): Mark {
  return {
    ...(score !== undefined && { score: readScore(score) }),
    ...(comment !== undefined && { comment }),
  }
}

function isReadable(draft: Draft): boolean {
  try {
    return !!readDraft(draft)
  } catch {
    return false
  }
}

/** The server can be reached again: what didn't get there goes now. */
function saveWaiting() {
  for (const [id, draft] of drafts) if (isReadable(draft)) save(id)
}

/** Saves what was typed for a work, until there is no more of it. */
async function save(id: number) {
  if (sending.has(id)) return
  sending.add(id)
  const end = whenSilent((words) => stage.at < 0 && toast(words, 4000, true))
  try {
    for (let draft = drafts.get(id); draft && graded !== id; draft = drafts.get(id)) {
      const { score } = await saveMark(draft.place, readDraft(draft))
      if (drafts.get(id) === draft) drafts.delete(id)
      saveWaiting()
      // A class that looks at the work mustn't read it.
      if (stage.at < 0) toast(score === null ? '已保存评语' : `已保存（${score} 分）`, 2600)
    }
  } catch (error) {
    const what = `${drafts.get(id)?.pupil ?? ''}的分数和评语`
    const words = notDone(what, '没有保存', reason(error))
    afterClass(() => toast(words, 5000, true))
  }
  end()
  sending.delete(id)
  changed()
}

/** Whether somebody is at its form: the work stays on the page then, whatever becomes of it elsewhere. */
export const isGraded = ({ id }: Work) => id === graded

/** Closes the form. */
export function leaveGrade() {
  if (graded === undefined) return
  const left = graded
  graded = undefined
  save(left)
  changed()
}

/** Opens the form for this work, or closes it. */
export function toggleGrade({ id }: Work) {
  const isOpen = graded === id
  leaveGrade()
  if (isOpen) return
  graded = id
  changed()
  field('score').focus()
}

/** Shows the form at its work; where nothing was typed, with what the server has. */
function placeForm() {
  const card = $('clsWorks').querySelector(`[data-work="${graded}"]`)
  const work = wall.works?.find(({ id }) => id === graded)
  if (!card || !work) {
    form.remove()
    return leaveGrade()
  }
  if (form.parentElement !== card) card.append(form)
  const { typed } = drafts.get(work.id) ?? {}
  for (const name of NAMES) {
    const value = typed?.[name] ?? String(work[name] ?? '')
    if (field(name).value !== value) field(name).value = value
  }
}

/** Draws the cards anew around the form: typing goes on where it was. */
export function aroundGrade(renderCards: () => void) {
  const focused = document.activeElement
  const isTyping = form.contains(focused)
  renderCards()
  placeForm()
  if (isTyping && form.isConnected) (focused as HTMLElement).focus()
}

/** A work as its teacher wants it. */
export interface MarkedWork extends Work {
  /** The server doesn't have it so. */
  isUnsaved?: boolean
}

/** The work with what was typed for it, so that nothing moves when the server has it. */
export function withDraft(work: Work): MarkedWork {
  const draft = drafts.get(work.id)
  if (!draft || work.id === graded) return work
  const isUnsaved = !sending.has(work.id) || undefined
  return { ...work, ...(isReadable(draft) && readDraft(draft)), isUnsaved }
}

function noteTyped(name: Name) {
  const work = wall.works?.find(({ id }) => id === graded)
  if (!work) return
  const { value } = field(name)
  const typed = { ...drafts.get(work.id)?.typed, [name]: value }
  // What another computer writes there counts again. One that is on its way may change it yet.
  if (value === String(work[name] ?? '') && !sending.has(work.id)) delete typed[name]
  const draft = { place: placeOf(work), pupil: work.owner_name ?? '', typed }
  if (Object.keys(typed).length) drafts.set(work.id, draft)
  else drafts.delete(work.id)
}

/** Forgets what the server has after all, though its answer was lost. */
function dropSaved() {
  for (const work of wall.works ?? []) {
    const draft = drafts.get(work.id)
    if (!draft || work.id === graded || sending.has(work.id)) continue
    // What can't be read waits for its teacher.
    if (isReadable(draft) && hasMark(work, readDraft(draft))) drafts.delete(work.id)
  }
}

/** Closes the form, unless something in it can't be saved. */
function send() {
  const draft = drafts.get(graded!)
  try {
    if (draft) readDraft(draft)
    leaveGrade()
  } catch (error) {
    toast(reason(error), 3000, true)
  }
}

export function startGrade() {
  form = $('clsGradeForm')
  form.remove()
  for (const name of NAMES) field(name).addEventListener('input', () => noteTyped(name))
  form.addEventListener('submit', (event) => {
    event.preventDefault()
    send()
  })
  on('classes', () => {
    dropSaved()
    if (known.view !== 'wall') leaveGrade()
  })
  whenUserLeaves(() => {
    graded = undefined
    drafts.clear()
    form.reset()
  })
}
