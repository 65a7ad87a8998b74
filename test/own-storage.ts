/** What a storage does with the texts that are its properties, as in browsers. */
const storage = {
  get length() {
    return Object.keys(this).length
  },
  key(n: number) {
    return Object.keys(this)[n] ?? null
  },
  getItem(this: Record<string, string>, key: string) {
    return Object.hasOwn(this, key) ? this[key] : null
  },
  setItem(this: Record<string, string>, key: string, text: string) {
    this[key] = String(text)
  },
  removeItem(this: Record<string, string>, key: string) {
    delete this[key]
  },
  clear(this: Record<string, string>) {
    for (const key of Object.keys(this)) delete this[key]
  },
}

/** Test files share one browser: each finds the storage of a computer of its own. */
for (const name of ['localStorage', 'sessionStorage']) {
  Object.defineProperty(window, name, { configurable: true, value: Object.create(storage) })
}
