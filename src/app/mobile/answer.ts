/**
 * Builds page nodes from a marked-up string without handing it to the browser's HTML parser. Tags
 * that match here and pass the attribute check become new elements that keep nothing but their
 * class. The stack of open nodes begins with the fragment, and its last entry takes the next
 * piece.
 */
const ALLOWED = /<(\/?)(b|br|i|strong|em|span)(\s[^<>&]*?)?\s*\/?>/g

/** Event attributes and inline styles make a tag plain text. */
const REFUSED = /on\w|style\s*=/i

function make(name: string, attributes: string): HTMLElement {
  const element = document.createElement(name)
  const classes = /\sclass\s*=\s*(?:"([^"]*)"|'([^']*)'|(\S+))/.exec(attributes)
  if (classes) element.className = classes[1] ?? classes[2] ?? classes[3]
  return element
}

/** The tutor's answer as elements: emphasis, line breaks and spans; everything else shows as text. */
export function answerNodes(markup: unknown): DocumentFragment {
  const text = String(markup ?? '')
  const fragment = document.createDocumentFragment()
  const open: Node[] = [fragment]
  const add = (piece: string) => piece && open[open.length - 1].appendChild(new Text(piece))
  let done = 0
  for (const tag of text.matchAll(ALLOWED)) {
    const [whole, slash, name, attributes = ''] = tag
    // The end of the copied text stays put, so the refused tag comes out as characters with the
    // next piece.
    if (REFUSED.test(attributes)) continue
    add(text.slice(done, tag.index))
    done = tag.index + whole.length
    if (!slash) {
      const element = make(name, attributes)
      open[open.length - 1].appendChild(element)
      if (name !== 'br') open.push(element)
      continue
    }
    // With fragment, b and em open, a closing b gives level 1, which drops em too. Level 0 is the
    // fragment, which must stay.
    const level = open.findLastIndex((node) => node.nodeName.toLowerCase() === name)
    if (level > 0) open.length = level
  }
  add(text.slice(done))
  return fragment
}
