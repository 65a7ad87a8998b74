import { pause } from '../../core/basics/timing'
import { $, setText } from '../../core/markup/element'
import { showToClass } from '../../core/state/audience'
import { toast } from '../../core/windows/messages'
import { makePanel, type Panel } from '../panels/panel'
import { known } from './known'
import { isPresent, type Member } from './records'
import { refresh } from './refresh'

/** So long a class waits for the server to tell who has come, in ms. */
const PATIENCE = 3000

/** Pupils who were drawn in this round, by their numbers. */
const drawn = new Set<number>()

let panel: Panel
let endShow = () => {}

const pool = () => (known.members ?? []).filter(isPresent)

function tell(name: string, note: string) {
  setText($('pickBoxName'), name)
  setText($('pickBoxNote'), note)
}

function show({ name, stud_no }: Member, count: number) {
  const number = stud_no ? `学号 ${stud_no} · ` : ''
  tell(name || '（未填姓名）', `${number}第 ${drawn.size} 个 / 共 ${count} 人`)
  setText($('pickBoxCount'), `${drawn.size} / ${count}`)
  $('pickBoxName').animate([{ scale: 1 }, { scale: 1.06 }, { scale: 1 }], 380)
}

function draw() {
  const all = pool()
  const left = all.filter(({ id }) => !drawn.has(id))
  const next = left[Math.floor(Math.random() * left.length)]
  if (!next) return tell('全班都抽到了', '点「重置这一轮」重新开始')
  drawn.add(next.id)
  show(next, all.length)
}

function beginRound() {
  drawn.clear()
  draw()
}

/** Draws pupils of the open class at random, for all to see. Without an answer these are the ones known. */
export async function startPicking() {
  const button = $('clsPick')
  if (button.matches('.working')) return
  // It keeps the focus, which comes back to it in the end.
  button.classList.add('working')
  const isTold = await Promise.race([refresh(), pause(PATIENCE).then(() => false)])
  button.classList.remove('working')
  // The teacher has gone on.
  if (!button.offsetParent) return
  if (!pool().length) {
    const words = isTold ? '这个班还没有学生进来' : '服务器没有回应，还不知道班里有谁'
    return toast(words, 3000, !isTold)
  }
  panel.open($('pickBoxNext'))
  endShow = showToClass()
  beginRound()
}

export function startRandomPick() {
  const closed = () => {
    drawn.clear()
    tell('', '')
    endShow()
  }
  panel = makePanel('pickBox', { isPersonal: true, closed })
  $('pickBoxNext').addEventListener('click', draw)
  $('pickBoxReset').addEventListener('click', beginRound)
  $('pickBoxClose').addEventListener('click', panel.close)
  panel.box.addEventListener('keydown', (event) => {
    if (event.key !== ' ') return
    event.preventDefault()
    draw()
  })
}
