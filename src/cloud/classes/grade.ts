import { $ } from '../../core/markup/element'
import { reason, toast } from '../../core/windows/messages'
import type { Work } from './records'
import { stage } from './stage'
import { saveScore, wall } from './works'

/** Number of the work that is being graded. */
let graded: number | undefined

/** It goes from card to card, and with them off the page. */
let form: HTMLFormElement

const field = (id: string) => form.querySelector<HTMLInputElement>(`#${id}`)!

/** Score and comment as they stand in the form. */
const typed = () => ['clsGScore', 'clsGCom'].map((id) => field(id).value)

const saveButton = () => form.querySelector('button')!
const isSaving = () => saveButton().matches('.working')
const showSaving = (isOn: boolean) => saveButton().classList.toggle('working', isOn)

/** A score from 0 to 100 as it was typed, also in full width; `null` for none. Fails with words. */
export function readScore(typed: string): number | null {
  const text = typed.normalize('NFKC').trim()
  const numbers = text.match(/\d+/g) ?? []
  if (numbers.length > 1 || /[+−\p{Pd}]/u.test(text)) throw new Error('分数要填整数，例如 95')
  if (!numbers.length) return null
  const score = Number(numbers[0])
  if (score > 100) throw new Error('分数要在 0 到 100 之间')
  return score
}

/** Opens the form for this work, or closes it. */
export function toggleGrade({ id, score, comment = '' }: Work) {
  graded = graded === id ? undefined : id
  field('clsGScore').value = String(score ?? '')
  field('clsGCom').value = comment
  showSaving(false)
  placeForm()
  if (graded) field('clsGScore').focus()
}

function placeForm() {
  const card = $('clsWorks').querySelector(`[data-work="${graded}"]`)
  if (!card) form.remove()
  else if (form.parentElement !== card) card.append(form)
}

/** Draws the cards anew around the form: typing goes on where it was. */
export function aroundGrade(renderCards: () => void) {
  const focused = document.activeElement
  const isTyping = form.contains(focused)
  renderCards()
  placeForm()
  if (isTyping && form.isConnected) (focused as HTMLElement).focus()
}

export function leaveGrade() {
  graded = undefined
}

async function save() {
  const work = wall.works?.find(({ id }) => id === graded)
  if (!work || isSaving()) return
  const sent = typed()
  try {
    const score = readScore(sent[0])
    showSaving(true)
    const isSaved = await saveScore(work, score, sent[1])
    // Meanwhile the form may have gone to another work.
    const isHere = graded === work.id
    if (isHere) showSaving(false)
    if (!isSaved) return
    // A class that looks at the work mustn't read it.
    const words = score === null ? '已保存评语' : `已保存（${score} 分）`
    if (stage.at < 0) toast(words, 2600)
    // What was typed since then waits for the next press.
    if (isHere && typed().join('\n') === sent.join('\n')) toggleGrade(work)
  } catch (error) {
    toast(reason(error), 3000, true)
  }
}

export function startGrade() {
  form = $('clsGradeForm')
  form.remove()
  form.addEventListener('submit', (event) => {
    event.preventDefault()
    save()
  })
}
