/*
 * Signs people up, in and out. Teachers are found by e-mail and prove themselves with a password
 * or a mailed code, pupils with the code and PIN of a class. Each way in ends in startSession,
 * which stores a new token in world.tokens and answers with the account minus its own part. Where
 * a code is needed, it is taken last, after the checks that can still refuse.
 */
import { sendCode, takeCode } from './codes'
import { byId, type Call, Refusal, type Routes, signedIn } from './route'
import { randomCode, timeOf } from './values'
import { type Account, newId, type World } from './world'

/**
 * The password sits under own, so dropping that one key keeps it out of every answer built here.
 */
const asUser = ({ own: _own, ...user }: Account) => user

/**
 * The token maps to the account object itself, not to a copy, so later changes of the account show
 * in running sessions.
 */
export function startSession({ tokens }: World, account: Account) {
  if (account.status === 'frozen') throw new Refusal(403, 'ACCOUNT_FROZEN')
  const token = randomCode(32)
  tokens.set(token, account)
  return { token, user: asUser(account) }
}

const emailOf = ({ body }: Call) =>
  String(body?.email ?? '')
    .trim()
    .toLowerCase()

/**
 * Pupils have an empty e-mail. Without the first test, a call with no e-mail would match the first
 * of them.
 */
const byEmail = ({ accounts }: World, email: string) =>
  accounts.find((account) => account.email && account.email === email)

function checkPassword(password: unknown): string {
  const text = String(password ?? '')
  if (text.length < 8 || !/[a-z]/i.test(text) || !/\d/.test(text)) {
    throw new Refusal(400, 'WEAK_PASSWORD')
  }
  return text
}

function register(call: Call) {
  const { world, body } = call
  const email = emailOf(call)
  if (byEmail(world, email)) throw new Refusal(409, 'EMAIL_TAKEN')
  const password = checkPassword(body.password)
  // takeCode deletes a code that fits, so a weak password must be refused before it, or the user
  // would need a new code.
  takeCode(world, 'signup', email, body.code)
  const nickname = String(body.nickname ?? '')
  const about = { role: 'teacher', status: 'active', school: '' } as const
  const wechat = { wechat_at: 0, wechat_nick: '' }
  const account = { id: newId(world), email, nickname, ...about, ...wechat, own: { password } }
  world.accounts.push(account)
  return startSession(world, account)
}

/** Pupils of the same name are told apart by their number. */
function joinClass({ world, body }: Call) {
  const joined = world.classes.find(({ code, pin }) => code === body.code && pin === body.pin)
  if (!joined) throw new Refusal(401, 'BAD_CLASS', '班级号或 PIN 码不对，找老师核对一下')
  if (joined.status !== 'active') throw new Refusal(403, 'ARCHIVED', '班级已归档，暂时进不来')
  const [name, stud_no] = [String(body.name ?? '').trim(), String(body.stud_no ?? '')]
  if (!name) throw new Refusal(400, 'NO_NAME', '请输入你的姓名')
  // Numbers count only when both sides have one: a pupil stored with 03 is found again by name
  // alone or with 03, while 04 makes a new member.
  const known = joined.members.find(
    (member) => member.name === name && (!stud_no || !member.stud_no || member.stud_no === stud_no),
  )
  // Removed pupils have a frozen account too. Testing this first gives them the message about the
  // class instead of ACCOUNT_FROZEN.
  if (known?.status === 'left') throw new Refusal(403, 'LEFT', '你已被移出这个班级，请找班主任')
  if (known) return { ...startSession(world, byId(world.accounts, known.id)), joined }
  const id = newId(world)
  const about = {
    email: '',
    nickname: name,
    role: 'student',
    status: 'active',
    school: '',
  } as const
  const account = { id, ...about, wechat_at: 0, wechat_nick: '', own: { password: '' } }
  world.accounts.push(account)
  joined.members.push({ id, name, stud_no, joined_at: timeOf(), status: 'active' })
  return { ...startSession(world, account), joined }
}

export const accounts: Routes = {
  'GET /me': (call) => ({ user: asUser(signedIn(call)) }),

  'POST /auth/logout': ({ world, token }) => {
    world.tokens.delete(token)
  },

  'POST /auth/send-code': (call) => {
    const email = emailOf(call)
    if (!/^[^\s@]+@[^\s@]+\.[^\s@]{2,}$/.test(email))
      throw new Refusal(400, 'BAD_EMAIL', '邮箱不对')
    const exist = !!byEmail(call.world, email)
    return { exist, ...sendCode(call.world, String(call.body.purpose), email) }
  },

  'POST /auth/login': (call) => {
    const account = byEmail(call.world, emailOf(call))
    // With no account the left side is undefined, which equals a password that was not sent. The
    // second test catches that case.
    if (account?.own.password !== call.body.password || !account) {
      throw new Refusal(401, 'BAD_CREDENTIALS')
    }
    return startSession(call.world, account)
  },

  'POST /auth/login-code': (call) => {
    const account = byEmail(call.world, emailOf(call))
    if (!account) throw new Refusal(404, 'NO_ACCOUNT')
    takeCode(call.world, 'login', account.email, call.body.code)
    return startSession(call.world, account)
  },

  'POST /auth/register': register,

  'POST /auth/reset': (call) => {
    const account = byEmail(call.world, emailOf(call))
    if (!account) throw new Refusal(404, 'NO_ACCOUNT')
    const password = checkPassword(call.body.password)
    takeCode(call.world, 'reset', account.email, call.body.code)
    account.own.password = password
    return startSession(call.world, account)
  },

  'POST /auth/change-password': (call) => {
    // own is the object inside the account, so writing to it below changes the account itself.
    const { own } = signedIn(call)
    if (own.password !== call.body.oldPassword) throw new Refusal(401, 'BAD_OLD_PASSWORD')
    own.password = checkPassword(call.body.newPassword)
  },

  'POST /auth/student-login': (call) => {
    // joined is the whole class with its PIN and members, so it is taken out and only the id and
    // name go back.
    const { joined, ...session } = joinClass(call)
    return { ...session, class: { id: joined.id, name: joined.name } }
  },
}
