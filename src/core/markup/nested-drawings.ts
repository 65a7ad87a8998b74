import { parseInert } from './markup'

/**
 * How many drawings the references in a vector picture may make of those that it holds. More take the browser
 * seconds: 2 KB can stand for billions, and the window would never answer again.
 */
const MOST = 100_000

/** A drawing that is used again costs more than one that simply stands there. */
const USED_AGAIN = 2

/** They colour what there is and repeat nothing. */
const PAINTS = /^(linearGradient|radialGradient|filter)$/

const IS_VECTOR = /^data:image\/svg/i

/** The text behind the address of a vector picture, in the encoding that it names. */
function textOf(address: string): string {
  const comma = address.indexOf(',')
  const isBase64 = /;\s*base64\s*$/i.test(address.slice(0, comma))
  const content = address
    .slice(comma + 1)
    .replace(/%([\da-f]{2})/gi, (_, code) => String.fromCharCode(Number.parseInt(code, 16)))
  const plain = isBase64 ? atob(content.replace(/\s/g, '')) : content
  // What wasn't escaped can be any letter.
  if (/[^\0-\xff]/.test(plain)) return plain
  const bytes = Uint8Array.from(plain, (letter) => letter.charCodeAt(0))
  const wide = {
    '\xff\xfe': 'utf-16le',
    '<\0': 'utf-16le',
    '\xfe\xff': 'utf-16be',
    '\0<': 'utf-16be',
  }
  const named = /^<\?xml[^>]+encoding\s*=\s*["']([\w-]+)/.exec(plain)?.[1]
  const encoding = wide[plain.slice(0, 2) as keyof typeof wide] ?? named ?? 'utf-8'
  return new TextDecoder(encoding).decode(bytes)
}

/** A text as style sheets read it: any letter can be written by its number. */
const unescaped = (text: string) =>
  text.replace(/\\(?:([\da-f]{1,6})\s?|(.))/gi, (_, code, letter) =>
    code ? String.fromCodePoint(Number.parseInt(code, 16)) : letter,
  )

const has =
  (...patterns: RegExp[]) =>
  (part: string) =>
    patterns.every((one) => one.test(part))

/**
 * Whether a picture refers to drawings in a way that nobody needs and that can't be followed here: by variables,
 * rules within rules, other style sheets, references that change, or pictures in styles. Long texts take no longer
 * than they have to: each part is looked at once.
 */
const hidesDrawings = (text: string) =>
  /attributeName\s*=\s*["']([\w-]+:)?(href|class|style)|url\([\s"']*data:image\/svg/i.test(text) ||
  /\{[^{}&]*&[^{}]*\{/.test(text) ||
  text.split(/[;{}]/).some(has(/(^|["'\s])--[\w-]+\s*:/, /url\(/i)) ||
  text.split(/[;>]/).some(has(/@import|<\?xml-stylesheet/i, /data:/i))

/** Writes what the style sheets of the picture say onto its elements. */
function applySheets(picture: Document, rules: Iterable<CSSRule>) {
  for (const rule of rules) {
    if (rule instanceof CSSGroupingRule) applySheets(picture, rule.cssRules)
    if (!(rule instanceof CSSStyleRule && /url\(/.test(rule.cssText))) continue
    for (const element of picture.querySelectorAll(rule.selectorText)) {
      element.setAttribute('style', `${element.getAttribute('style') ?? ''};${rule.style.cssText}`)
    }
  }
}

/** The ids that an element refers to, each as often as its drawing is repeated there. */
function* referencesOf(element: Element): Generator<[id: string, times: number]> {
  const isUse = /^(use|pattern)$/.test(element.localName)
  for (const { localName, value } of element.attributes) {
    if (isUse && localName === 'href') yield [value.trim().slice(1), USED_AGAIN]
    for (const [, id] of unescaped(value).matchAll(/url\(\s*["']?#([^"')]+)/g)) {
      // A marker stands at each corner of a line.
      const corners = element.getAttribute('points') ?? element.getAttribute('d') ?? ''
      const isMarked = localName.startsWith('marker') || /marker/.test(value)
      yield [id, isMarked ? (corners.match(/[\d.]+/g)?.length ?? 1) : 1]
    }
  }
}

/** How many drawings the browser makes of a picture, beyond those that stand in it. */
function madeBy(address: string): number {
  const picture = parseInert(textOf(address))
  const written = new XMLSerializer().serializeToString(picture)
  const plain = unescaped(written.replaceAll('&quot;', '"').replaceAll('&amp;', '&'))
  if (hidesDrawings(plain)) return Number.POSITIVE_INFINITY
  for (const { textContent } of picture.getElementsByTagName('style')) {
    const sheet = new CSSStyleSheet()
    sheet.replaceSync(textContent ?? '')
    applySheets(picture, sheet.cssRules)
  }
  const counts = new Map<Element, number>()
  const countOf = (element: Element): number => {
    const known = counts.get(element)
    if (known !== undefined) return known
    // What leads back to itself would have no end.
    counts.set(element, Number.POSITIVE_INFINITY)
    let count = 1
    for (const child of element.children) count += countOf(child)
    for (const [id, times] of referencesOf(element)) {
      const target = picture.getElementById(id)
      if (target && !PAINTS.test(target.localName)) count += times * countOf(target)
    }
    for (const { value } of element.attributes) if (IS_VECTOR.test(value)) count += madeBy(value)
    counts.set(element, count)
    return count
  }
  return countOf(picture.documentElement) - picture.getElementsByTagName('*').length
}

export const NESTED = '图片里的图形层层嵌套，显示它会让窗口停住'

/** Whether the drawings of a picture are nested so deeply that showing it would hold up the window. */
export function isNested(address: string): boolean {
  if (!IS_VECTOR.test(address)) return false
  try {
    return madeBy(address) > MOST
  } catch {
    // No browser reads it either.
    return true
  }
}
