import { $, setText } from '../../core/markup/element'
import { toast } from '../../core/windows/messages'
import { type FloatingWindow, floatingWindow } from '../../core/windows/windows'

const SAMPLE = ['小明', '小红', '小刚', '小丽', '小华', '小芳', '小强', '小燕', '小军', '小兰']

/** The names on the list, and those that were drawn in this round. */
let names: string[] = []
let drawn: string[] = []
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

/** Takes the names in the box; without any, names made up. */
function readList() {
  const listed = parseNames(box().value)
  names = listed.length ? listed : SAMPLE
  if (!listed.length) box().value = SAMPLE.join('、')
}

/** The names on the list that haven't been drawn yet. One that stands there twice is drawn twice. */
function remainingNames(): string[] {
  const gone = [...drawn]
  return names.filter((name) => {
    const at = gone.indexOf(name)
    if (at >= 0) gone.splice(at, 1)
    return at < 0
  })
}

/** What has changed on the list counts at once; the round goes on. */
function draw() {
  readList()
  const remaining = remainingNames()
  const name = remaining[Math.floor(Math.random() * remaining.length)]
  if (name) drawn.push(name)
  else toast('已经抽完一轮了！点「重置」再来一次', 2600)
  $('pickName').classList.toggle('over', !name)
  setText($('pickName'), name ?? '本轮已抽完')
  setText($('pickCount'), `剩余 ${remainingNames().length} / ${names.length} 人`)
}

function startOver() {
  drawn = []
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
