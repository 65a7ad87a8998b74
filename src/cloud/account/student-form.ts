/*
 * Takes a pupil's class code, PIN and name from the form and signs in with them. On sending, the
 * fields are cleaned and checked before the server is asked, so an entry that fails is told
 * without a request. After a sign-in the code and name are kept for this computer, and showing the
 * form fills them in again; the PIN and student number aren't kept.
 */
import { halfWidth } from '../../core/basics/full-width'
import { keep, keptRecord } from '../../core/basics/keep'
import { $ } from '../../core/markup/element'
import { type SignInAnswer, trySignIn } from '../../core/outside/server'
import { displayName } from '../../core/outside/user'
import { toast } from '../../core/windows/messages'
import { leaveForm, onSend } from '../panels/forms'

/** Pupils share computers: the next one only changes the name. */
const KEY = 'tolvane.stu.v1'

const field = (id: string) => $<HTMLInputElement>(id)

interface Entry {
  code: string
  pin: string
  name: string
  stud_no: string
}

/** What was typed, without what only looks like part of it. Fails with what is missing. */
function readEntry(): Entry {
  const text = (id: string) => field(id).value.trim()
  const plain = (id: string) => halfWidth(text(id))
  // Full-width characters are narrowed first, or the pattern would drop them: "ａb-12" becomes
  // "AB12".
  const code = plain('trClsCode')
    .toUpperCase()
    .replace(/[^0-9A-Z]/g, '')
  const pin = plain('trClsPin').replace(/\D/g, '')
  const name = text('trStuName')
  if (!code) throw new Error('请输入老师给的班级号')
  if (!/^\d{4,8}$/.test(pin)) throw new Error('请输入老师给的 PIN 码（6 位数字）')
  if (!name) throw new Error('请输入你的姓名')
  return { code, pin, name, stud_no: plain('trStudNo') }
}

async function send() {
  const entry = readEntry()
  const path = '/auth/student-login'
  const answer = await trySignIn<SignInAnswer & { class?: { name?: string } }>(path, entry)
  if (!answer) return
  const { code, name } = entry
  // The field now shows the cleaned code that was sent.
  field('trClsCode').value = code
  keep(KEY, JSON.stringify({ code, name }))
  const joined = answer.class?.name
  const welcome = `欢迎，${displayName(answer.user)}　当前身份：学生`
  toast(joined ? `已进入《${joined}》` : welcome, 3200)
}

export function showStudentForm() {
  const { code, name } = keptRecord<{ code: unknown; name: unknown }>(KEY)
  // Only an empty field is filled, so showing the form again doesn't overwrite what is being
  // typed.
  field('trClsCode').value ||= String(code ?? '')
  field('trStuName').value ||= String(name ?? '')
}

export function leaveStudentForm() {
  leaveForm($('trStudent'))
  $('trStudNoBox').hidden = true
}

export function startStudentForm() {
  onSend($('trStudent'), send)
  $('trSameName').addEventListener('click', () => {
    $('trStudNoBox').hidden = false
    field('trStudNo').focus()
  })
}
