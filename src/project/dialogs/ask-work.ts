import { h } from '../../core/markup/element'
import { openDialog } from '../../core/windows/dialogs'
import { toast } from '../../core/windows/messages'
import { projDefaultName, projFile } from '../workspace/current'

/** What is to happen to the work on the screen before something else takes its place. */
export type Answer = { mode: 'save'; name: string } | { mode: 'plain' } | null

/** What the question says: it stands before a new project and before another one that is opened. */
export interface Words {
  title: string
  lead: string
  /** What the work that isn't saved loses. */
  loss: string
  plain: string
  save: string
  /** Stands for the place of a project that has no file yet. */
  noPlace: string
}

/** Closes the question that is open, as if the user had cancelled it. */
let cancelOpen = () => {}

function makeField(id: string, label: string, value: string): [HTMLElement, HTMLInputElement] {
  const field = h('input', { id, type: 'text', maxlength: 60, spellcheck: 'false' })
  field.value = value
  return [h('label', {}, label, field), field]
}

function makeBox(words: Words, parts: HTMLElement[], answers: (() => void)[]): HTMLElement {
  const [cancel, plain, save] = answers
  const button = (id: string, label: string, look: string, onclick: () => void) =>
    h('button', { id, type: 'button', class: `btn ${look}`, onclick }, label)
  return h(
    'div',
    { class: 'dialog work-dialog', role: 'dialog', 'aria-modal': 'true' },
    h('h2', { class: 'dialog-head' }, words.title),
    h('p', { class: 'dialog-text' }, words.lead),
    ...parts,
    h('p', { class: 'work-loss' }, words.loss),
    h(
      'div',
      { class: 'dialog-foot' },
      button('pndCancel', '取消', '', cancel),
      button('pndPlain', words.plain, '', plain),
      button('pndSave', words.save, 'primary', save),
    ),
  )
}

/** Asks what is to happen to the work on the screen. `null` when nothing else may take its place. */
export function askAboutWork(words: Words): Promise<Answer> {
  cancelOpen()
  const [nameRow, name] = makeField('pndName', '项目名称', projDefaultName())
  const place = projFile?.path ?? projFile?.label ?? words.noPlace
  const [placeRow, placeField] = makeField('pndPath', '保存位置', place)
  placeField.readOnly = true
  return new Promise((resolve) => {
    const answer = (value: Answer) => {
      close()
      resolve(value)
    }
    const cancel = () => answer(null)
    const save = () => {
      const text = name.value.replace(/\s+/g, ' ').trim()
      if (text) return answer({ mode: 'save', name: text })
      toast('先给这一节课起个名字', 2200)
      name.focus()
    }
    const box = makeBox(words, [nameRow, placeRow], [cancel, () => answer({ mode: 'plain' }), save])
    const close = openDialog(box, { confirm: save, cancel, besideCancels: true }, name)
    cancelOpen = cancel
  })
}
