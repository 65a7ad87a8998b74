import { setText } from '../../core/markup/element'
import { AskError } from '../../core/outside/net'
import { notDone } from '../../core/outside/server-answers'
import { afterClass } from '../../core/state/audience'
import { topLayer } from '../../core/windows/dialogs'
import { reason, toast } from '../../core/windows/messages'

/*
 * A form of the cloud's panels has a line `form-error` and a submit button, which tells what it does
 * in a span, and in `data-busy` what it says meanwhile.
 */

/** Nobody waits longer without a word, in ms. An answer that still comes counts. */
const PATIENCE = 10_000
const SILENT = '服务器还没有回应，请检查网络'

/** Has it said when the server is silent. Call the answer when it isn't any more. */
export function whenSilent(say: (words: string) => void): () => void {
  const clock = setTimeout(() => say(SILENT), PATIENCE)
  return () => clearTimeout(clock)
}

/**
 * Has the server do something that no form and no panel waits for: messages tell that it is silent, and why
 * nothing came of it.
 */
export async function askAside(act: () => Promise<unknown>) {
  const end = whenSilent((words) => toast(words, 4000, true))
  await act().catch((error) => toast(reason(error), 3600, true))
  end()
}

/** Shows a problem in the form's error line; an empty text removes it. */
export function tellProblem(form: HTMLElement, text: string) {
  const line = form.querySelector<HTMLElement>('.form-error')!
  setText(line, text)
  line.hidden = !text
}

/** Offers another server address while the server can't be reached. Answers whether the form can do that. */
function offerAddress(form: HTMLElement, isOffered: boolean): boolean {
  const button = form.querySelector<HTMLElement>('.form-address')
  if (button) button.hidden = !isOffered
  return !!button
}

/** Tells why a request of the form failed. */
export function tellFailure(form: HTMLElement, error: unknown) {
  tellProblem(form, reason(error))
  const { cause = error } = error as Error
  offerAddress(form, cause instanceof AskError && !cause.status)
}

export function tellNothing(form: HTMLElement) {
  tellProblem(form, '')
  offerAddress(form, false)
}

/** A button that works can't be pressed and says what it does. */
export function setWorking(button: HTMLButtonElement, isWorking: boolean) {
  button.disabled = isWorking
  button.classList.toggle('working', isWorking)
}

const senders = (form: HTMLElement) => [
  ...form.querySelectorAll<HTMLButtonElement>('button[type=submit]'),
]

function setBusy(form: HTMLFormElement, pressed?: HTMLButtonElement) {
  form.classList.toggle('busy', !!pressed)
  for (const button of senders(form)) {
    setWorking(button, button === pressed)
    button.disabled = !!pressed
  }
}

type Send = (pressed: HTMLButtonElement) => Promise<unknown>

interface Run {
  /** Its form was left: it tells its failure elsewhere. */
  isLeft?: boolean
}

/** What runs now; a later one takes its say. */
const runs = new WeakMap<HTMLFormElement, Run>()

const wordsOf = (button: HTMLElement) =>
  button.querySelector('span')!.textContent.replace(/\s/g, '')

async function run(form: HTMLFormElement, pressed: HTMLButtonElement, send: Send) {
  tellNothing(form)
  const own: Run = {}
  runs.set(form, own)
  const isCurrent = () => runs.get(form) === own
  const what = `「${wordsOf(pressed)}」`
  setBusy(form, pressed)
  const end = whenSilent((words) => {
    // An answer that asks the user something has come.
    if (!isCurrent() || !topLayer().contains(form)) return
    setBusy(form)
    tellProblem(form, offerAddress(form, true) ? `${words}，或在下面重新填服务器地址` : words)
  })
  try {
    await send(pressed)
    if (isCurrent()) tellNothing(form)
  } catch (error) {
    if (isCurrent()) tellFailure(form, error)
    else if (own.isLeft) {
      const words = notDone(what, '没有做成', reason(error))
      afterClass(() => toast(words, 5000, true))
    }
  }
  end()
  if (isCurrent()) setBusy(form)
}

/** Runs `send` when the form is sent, one at a time. What it throws stands in the error line. */
export function onSend(form: HTMLFormElement, send: Send) {
  form.addEventListener('submit', (event) => {
    event.preventDefault()
    const pressed = (event.submitter as HTMLButtonElement | null) ?? senders(form)[0]
    if (!form.matches('.busy')) run(form, pressed, send)
  })
}

/** Empties a form's passwords, codes and PINs, which bear `data-secret`, and what it said. */
export function leaveForm(form: HTMLFormElement) {
  const left = runs.get(form)
  if (left) left.isLeft = true
  runs.delete(form)
  setBusy(form)
  tellNothing(form)
  for (const field of form.querySelectorAll<HTMLInputElement>('[data-secret]')) field.value = ''
}
