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

const BEFORE = `(${lendStorage})();(${waitForPress})()`

/** The text for the frame of an own model, in which links within the page find their places. */
export const ownPage = (html: string) =>
  `<base href="about:srcdoc"><script>${BEFORE}</script>${html}`
