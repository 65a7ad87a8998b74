import { startFingerPulls } from '../../core/input/finger-pulls'

/**
 * Runs in a model before its own scripts. Its frame keeps nothing on this computer, and the browser
 * ends a script that tries: here it finds a storage that lasts as long as the page.
 */
function lendStorage() {
  const makeStorage = () => {
    const texts = new Map<string, string>()
    const methods = {
      getItem: (key: string) => texts.get(String(key)) ?? null,
      setItem: (key: string, text: string) => void texts.set(String(key), String(text)),
      removeItem: (key: string) => void texts.delete(String(key)),
      clear: () => texts.clear(),
      key: (n: number) => [...texts.keys()][n] ?? null,
    }
    return new Proxy(methods as Record<string, unknown>, {
      get: (_, key: string) =>
        key === 'length' ? texts.size : key in methods ? methods[key as 'key'] : texts.get(key),
      set: (_, key: string, text) => {
        texts.set(key, String(text))
        return true
      },
      deleteProperty: (_, key: string) => {
        texts.delete(key)
        return true
      },
      has: (_, key: string) => texts.has(key),
      ownKeys: () => [...texts.keys()],
      getOwnPropertyDescriptor: (_, key: string) =>
        texts.has(key)
          ? { value: texts.get(key), configurable: true, enumerable: true, writable: true }
          : undefined,
    })
  }
  for (const name of ['localStorage', 'sessionStorage']) {
    Object.defineProperty(window, name, { value: makeStorage(), configurable: true })
  }
  Object.defineProperty(document, 'cookie', { value: '', writable: true, configurable: true })
  document.currentScript?.remove()
}

/**
 * Runs there, too. Until the model is pressed, the keys turn the pages of the lesson, and again after a
 * press beside it.
 */
function waitForPress() {
  let isPressed = false
  const note = (event: Event) => {
    isPressed = event.isTrusted && event.type === 'pointerdown'
  }
  window.addEventListener('pointerdown', note, true)
  window.addEventListener('blur', note)
  for (const owner of [HTMLElement.prototype, SVGElement.prototype, window]) {
    const focus: (options?: FocusOptions) => void = owner.focus
    owner.focus = function (options?: FocusOptions) {
      if (document.hasFocus() || isPressed) focus.call(this, options)
    }
  }
}

/**
 * Runs there, too. While a model can't be seen, the browser stops its sounds and lets none go on, but it
 * doesn't hold back new ones. So each is told to go on when it begins.
 */
function beginUnheard() {
  const Native = window.AudioContext
  /** The last one that had to wait. Of beeps, the others would all sound at once when the model is back. */
  let waiting: AudioContext | undefined
  class Sounds extends Native {
    constructor(options?: AudioContextOptions) {
      super(options)
      // Before the first press nothing sounds anyway.
      if (!navigator.userActivation.hasBeenActive) return
      this.suspend().catch(() => {})
      this.resume().catch(() => {
        waiting?.close()
        waiting = this
      })
    }
    /** The model may close it as well. */
    override close() {
      return this.state === 'closed' ? Promise.resolve() : super.close()
    }
  }
  Object.assign(window, { AudioContext: Sounds, webkitAudioContext: Sounds })
}

/** The keys that presenters have. */
export const PRESENTER_KEYS = ['PageDown', 'PageUp', 'b', 'B', 'F5', 'Escape']

/** A key as a model hands it on, in a message to the page around it. */
export interface HandedOn {
  presenterKey: Pick<KeyboardEvent, 'key' | 'shiftKey' | 'repeat'>
}

/**
 * Runs in models on a page of the lesson. One that was pressed has the keys, but those of a presenter are
 * for the lesson, unless somebody types in the model, or it does something with them itself.
 */
function handKeysOn(keys: string[]) {
  const typing =
    'input:not([type=button], [type=submit], [type=checkbox], [type=radio], [type=range], [type=color]), textarea, select'
  const isTypedIn = ([target]: EventTarget[]) =>
    target instanceof HTMLElement && (target.matches(typing) || target.isContentEditable)
  const hear = (event: KeyboardEvent) => {
    const { key, shiftKey, repeat } = event
    const isOther =
      event.ctrlKey || event.metaKey || event.altKey || event.isComposing || event.keyCode === 229
    // Otherwise the whole program would be loaded anew.
    if (key === 'F5') event.preventDefault()
    if (!keys.includes(key) || isOther || isTypedIn(event.composedPath())) return
    const heard = new AbortController()
    const handOn = () => {
      if (heard.signal.aborted) return
      heard.abort()
      if (event.defaultPrevented && key !== 'F5') return
      event.preventDefault()
      parent.postMessage({ presenterKey: { key, shiftKey, repeat } }, '*')
    }
    // Added now, it comes after all listeners of the model; one of them may end the way of the key.
    window.addEventListener('keydown', handOn, { signal: heard.signal })
    setTimeout(handOn)
  }
  window.addEventListener('keydown', hear, true)
}

const BEFORE = [lendStorage, waitForPress, beginUnheard, startFingerPulls]
  .map((run) => `(${run})()`)
  .join(';')
const ON_PAGE = `;(${handKeysOn})(${JSON.stringify(PRESENTER_KEYS)})`

/** The text for the frame of an own model, in which links within the page find their places. */
export const ownPage = (html: string, isOnPage: boolean) =>
  `<base href="about:srcdoc"><script>${BEFORE}${isOnPage ? ON_PAGE : ''}</script>${html}`
