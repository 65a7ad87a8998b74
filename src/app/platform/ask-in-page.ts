/**
 * Builds a modal dialog in a shadow root over the page and resolves one promise with the user's
 * answer. A Question goes in and a Reply comes out as plain data, because the function runs in the
 * page. Buttons, folders, the Enter key and the dialog's cancel event all lead to `end`, which
 * takes the dialog away and then answers.
 */
export interface Question {
  title: string
  message: string
  detail: string
  buttons: string[]
  defaultId: number
  cancelId: number
  /** Folders and files to choose from; a folder answers at once. */
  entries?: { name: string; isFolder: boolean }[]
  /** A name to type. */
  name?: string
}

export interface Reply {
  /**
   * Index into `buttons`, or -1 when a folder was pressed.
   */
  button: number
  /**
   * What the field held at the end, untrimmed; empty when there was no field.
   */
  name: string
  folder?: string
}

/**
 * Asks the user in a dialog over the page. Runs inside it, sent there as text, so it sees nothing of
 * this module.
 */
export function askInPage(question: Question): Promise<Reply> {
  const style = `
    dialog { width: min(520px, 90vw); padding: 0; border: 1px solid var(--line2, #ccc);
      border-radius: 10px; background: var(--panel, #fff); color: var(--txt, #222);
      font: 13px/1.6 var(--font, sans-serif); box-shadow: 0 10px 34px rgba(0, 0, 0, 0.2) }
    dialog::backdrop { background: rgba(0, 0, 0, 0.25) }
    h2 { margin: 0; padding: 10px 16px; border-bottom: 1px solid var(--line, #ddd); font-size: 13px }
    section { padding: 14px 16px }
    strong { display: block; font-size: 14px }
    p { margin: 6px 0 0; color: var(--txt2, #555); white-space: pre-wrap; overflow-wrap: anywhere }
    ul { height: 240px; margin: 10px 0 0; padding: 4px; overflow: auto; list-style: none;
      border: 1px solid var(--line, #ddd); border-radius: 6px }
    li button { width: 100%; border: 0; text-align: left }
    input { box-sizing: border-box; width: 100%; margin-top: 10px; padding: 5px 8px; font: inherit;
      border: 1px solid var(--line2, #ccc); border-radius: 6px }
    footer { display: flex; justify-content: flex-end; gap: 8px; padding: 0 16px 14px }
    button { padding: 4px 14px; border: 1px solid var(--line2, #ccc); border-radius: 6px; font: inherit;
      background: none; color: inherit; cursor: pointer }
    button:hover { background: var(--ppt-hover, #eee) }
    button.main { border-color: var(--accent, #376); background: var(--accent, #376); color: #fff }`
  // The text goes in as textContent, so a file name with angle brackets isn't read as markup.
  const add = <K extends keyof HTMLElementTagNameMap>(parent: Node, tag: K, text = '') => {
    const element = document.createElement(tag)
    element.textContent = text
    parent.appendChild(element)
    return element
  }
  // In the shadow tree the page's style rules don't match the dialog, nor these rules the page,
  // while inherited properties such as --panel still come through.
  const holder = add(document.documentElement, 'div')
  const root = holder.attachShadow({ mode: 'open' })
  add(root, 'style', style)
  const dialog = add(root, 'dialog')
  add(dialog, 'h2', question.title)
  const body = add(dialog, 'section')
  if (question.message) add(body, 'strong', question.message)
  if (question.detail) add(body, 'p', question.detail)
  const list = question.entries && add(body, 'ul')
  // An empty name still gives a field; only undefined leaves it out.
  const field = question.name === undefined ? undefined : add(body, 'input')
  if (field) {
    field.value = question.name ?? ''
    field.autofocus = true
    // What is typed takes the place of the name that is offered.
    field.onfocus = () => field.select()
  }
  const foot = add(dialog, 'footer')

  return new Promise((resolve) => {
    const end = (button: number, folder?: string) => {
      holder.remove()
      resolve({ button, name: field?.value ?? '', folder })
    }
    // Only a real press counts: scripts of the page can't answer for the user.
    const press = (button: HTMLButtonElement, act: (event: MouseEvent) => void) => {
      button.onclick = (event) => event.isTrusted && act(event)
    }
    question.buttons.forEach((label, i) => {
      const button = add(foot, 'button', label)
      press(button, () => end(i))
      button.classList.toggle('main', i === question.defaultId)
      button.autofocus = i === question.defaultId && !field
    })
    for (const { name, isFolder } of question.entries ?? []) {
      const button = add(add(list!, 'li'), 'button', isFolder ? `${name}/` : name)
      press(button, (event) => {
        // A folder `docs` answers { button: -1, folder: 'docs' }. For a file, `detail` counts the
        // clicks in a row: the first puts its name in the field, the second confirms it. A press
        // by keyboard counts 0 and only fills the field.
        if (isFolder) end(-1, name)
        else if (event.detail > 1) end(question.defaultId)
        else field!.value = name
      })
    }
    field?.addEventListener('keydown', (event) => {
      // An Enter of an input method ends a word.
      const isComposed = event.isComposing || event.keyCode === 229
      if (event.key === 'Enter' && event.isTrusted && !isComposed) end(question.defaultId)
    })
    // Escape raises this event, and so does `ask` in dialog.ts when its signal aborts. That one
    // comes from a script, so `isTrusted` isn't tested here.
    dialog.addEventListener('cancel', () => end(question.cancelId))
    for (const type of [
      'keydown',
      'keyup',
      'pointerdown',
      'click',
      'dblclick',
      'contextmenu',
      'wheel',
    ]) {
      // Buttons and field have had the event by the time it bubbles up to here; the page's own
      // bubbling listeners don't get it.
      dialog.addEventListener(type, (event) => event.stopPropagation())
    }
    dialog.showModal()
    // Whoever types another name needn't delete the proposed one.
    field?.select()
  })
}
