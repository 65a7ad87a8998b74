import { toast } from '../../core/windows/messages'
import { editedObjects } from '../../lesson/page/selection'
import type { PageObject, TextObject } from '../../lesson/records/objects'
import { shownText } from '../../objects/text/text-lines'
import { changeSelected, setField } from '../fields/fields'

const isText = (object: PageObject): object is TextObject => object.type === 'text'

const selectedTexts = () => editedObjects().filter(isText)

const changeTexts = (change: (text: TextObject) => void) =>
  changeSelected(() => selectedTexts().forEach(change))

/** Looks that go with the format; font, alignment and highlight stay. */
const CLEARED = [
  ...(['bold', 'italic', 'underline', 'strike', 'baseline', 'textCase', 'list'] as const),
  ...(['textShadow', 'letterSpacing', 'indent'] as const),
]

const PLAIN: Partial<TextObject> = {
  color: '#1a2432',
  size: 28,
  lineHeight: 1.35,
  bg: 'none',
  bgAlpha: 0,
  borderWidth: 0,
  outline: false,
}

/** Gives texts the look of plain ones. */
export function clearLook() {
  changeTexts((text) => {
    for (const name of CLEARED) delete text[name]
    Object.assign(text, PLAIN)
  })
}

const CASES = ['', 'upper', 'lower'] as const

/** Writes texts in the next case that makes a difference. */
export function nextCase() {
  const texts = selectedTexts()
  const at = CASES.indexOf(texts.at(-1)?.textCase ?? '')
  const next = [...CASES.slice(at + 1), ...CASES.slice(0, at)].find((textCase) =>
    texts.some((text) => !text.text || shownText({ ...text, textCase }) !== shownText(text)),
  )
  if (next === undefined) toast('这段文字里没有字母，大小写都一样')
  else setField('textCase', next)
}

/** Takes away what lies behind the letters. */
export function clearGround() {
  changeTexts((text) => Object.assign(text, { bg: 'none', bgAlpha: 0, hilite: '' }))
}

/** Puts other words in place of these in the selected texts. False when that can't be done. */
export function replaceAll(wanted: string, other: string): boolean {
  if (!selectedTexts().length) toast('先选一个文字框')
  else if (!wanted) toast('先填查找内容')
  else if (!selectedTexts().some(({ text }) => text?.includes(wanted))) {
    toast(`没有找到「${wanted}」`, 2400)
  } else {
    changeTexts((text) => {
      text.text = text.text?.replaceAll(wanted, () => other)
    })
    toast('已替换全部', 1800)
    return true
  }
  return false
}
