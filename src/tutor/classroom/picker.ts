import { $, setText } from '../../core/markup/element'
import { toast } from '../../core/windows/messages'
import { type FloatingWindow, floatingWindow } from '../../core/windows/windows'

const SAMPLE = ['小明', '小红', '小刚', '小丽', '小华', '小芳', '小强', '小燕', '小军', '小兰']

/** The names of this round, and those that haven't been drawn yet. */
let names: string[] = []
let remaining: string[] = []
/** What the box held when its names were taken. */
let taken: string | undefined
let panel: FloatingWindow | undefined

const box = () => $<HTMLTextAreaElement>('tolNames')

/**
 * The names of a list as teachers paste it. In a row of a spreadsheet tabs part them, too; in a column a tab
 * stands between a pupil's number and name.
 */
function parseNames(text: string): string[] {
  const list = text.trim()
  const between = list.includes('\n') ? /[,，;；、\r\n]+/ : /[,，;；、\t]+/
  return list
    .split(between)
    .map((name) => name.trim())
    .filter(Boolean)
}

/** Begins a round with the names in the box; without any, with names made up. */
function beginRound() {
  const listed = parseNames(box().value)
  names = listed.length ? listed : SAMPLE
  if (!listed.length) box().value = SAMPLE.join('、')
  remaining = [...names]
  taken = box().value
}

function draw() {
  // Names that were typed or pasted meanwhile count at once.
  if (box().value !== taken) beginRound()
  const [name] = remaining.splice(Math.floor(Math.random() * remaining.length), 1)
  if (!name) toast('已经抽完一轮了！点「重置」再来一次', 2600)
  $('pickName').classList.toggle('over', !name)
  setText($('pickName'), name ?? '本轮已抽完')
  setText($('pickCount'), `剩余 ${remaining.length} / ${names.length} 人`)
}

function startOver() {
  beginRound()
  draw()
}

/** Opens the picker with the first name of a new round, or closes it. */
export function tolPickerShow() {
  if (panel?.isOpen()) return panel.close()
  panel?.open()
  startOver()
}

export const isPickerOpen = () => !!panel?.isOpen()

export function startPicker() {
  panel = floatingWindow($('tolPickerPanel'), { name: 'picker' })
  $('pickNext').addEventListener('click', draw)
  $('pickReset').addEventListener('click', startOver)
}
