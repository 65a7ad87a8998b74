/*
 * Runs the sign-in and the requests of `./server` against a test service, and checks who is signed
 * in, which token travels and what the user is told. The module keeps its server and user between
 * tests, so `beforeEach` puts both back before each one. Most tests set an answer with `disturb`,
 * act, and then compare `user()`, the headers that arrived or the reasons collected in `told`. The
 * last two only turn typed addresses and user records into text.
 */
import { beforeEach, expect, test } from 'vitest'
import { address, disturb, requests } from '../../../test/services/own-services'
import type { Faults } from '../../../test/services/setting'
import { kept } from '../basics/keep'
import { on } from '../joints/announce'
import {
  askList,
  askNamed,
  askServer,
  askServerFile,
  changeServer,
  refreshUser,
  shareSignIn,
  signIn,
  signOut,
  startServer,
  trySignIn,
  user,
  withToken,
} from './server'
import { readServerAddress } from './server-address'
import { displayName, roleName } from './user'

const SERVER = `${address}/api`
/** The same computer under another name: for the browser another server. */
const OTHER = SERVER.replace(/\/\/[^:]+/, '//localhost')

const teacher = (id: number) => ({ token: `key ${id}`, user: { id, role: 'teacher' } })
const expired = { status: 401, json: { error: { code: 'NOT_SIGNED_IN' } } }
/**
 * Gives the words of a failure. A success becomes a string too, so an unexpected one shows up in
 * the comparison.
 */
const message = (asking: Promise<unknown>) => asking.then(String, (error) => error.message)
const told: (string | undefined)[] = []
on('user', (why) => told.push(why))

beforeEach(async () => {
  await disturb({ json: teacher(1) })
  await changeServer(SERVER)
  signIn(teacher(1))
  // Emptied last, so that nothing announced by the setup counts, and in place, because the
  // listener above pushes into this very array.
  told.length = 0
})

const keys = async () => (await requests()).map(({ headers }) => headers.authorization)

test('a token goes to the server that gave it and to no other', async () => {
  // The address already has a `gt`: for the server in use it is replaced by the encoded token,
  // while `a=1` and `#top` stay.
  const page = `${SERVER}/page.html?a=1&gt=old#top`
  await askServer('/notes')
  expect(withToken(page)).toBe(`${SERVER}/page.html?a=1&gt=key%201#top`)
  expect(await keys()).toEqual(['Bearer key 1'])

  await disturb({ json: {} })
  await changeServer(OTHER)
  await askServer('/notes')
  expect(user()).toBeUndefined()
  // The page belongs to the server that was left, so `gt` goes altogether instead of getting
  // another token.
  expect(withToken(page)).toBe(`${SERVER}/page.html?a=1#top`)
  expect(await keys()).toEqual([undefined])

  await disturb({ json: teacher(1) })
  await changeServer(SERVER)
  // Nobody called `signIn` again: returning to the first server is enough to bring its user back.
  expect(user()?.id).toBe(1)
})

test('a token that was kept without its server counts for the one in use', async () => {
  // Leaves the token without the note of where it came from. The answer names user 7, not 1, so
  // the poll can only succeed with what the server says now.
  localStorage.removeItem('tolvane.tok.origin.v1')
  await disturb({ json: teacher(7) })
  startServer()
  await expect.poll(() => user()?.id).toBe(7)
  expect(await keys()).toEqual(['Bearer key 1'])
})

test('pages of the server’s own website learn who is signed in, until nobody is', async () => {
  const shared = () => JSON.parse(kept('tolvane.site.auth') ?? '{}')
  shareSignIn()
  // The server was set by an address of its own here, so nothing is shared. The empty address
  // below stands for the one that page or build give.
  expect(shared()).toEqual({})
  await changeServer('')
  signIn(teacher(4))
  shareSignIn()
  expect(shared()).toEqual(teacher(4))
  signOut()
  expect(shared()).toEqual({})
})

test('an expired sign-in ends, told once; a wrong password ends nothing', async () => {
  // The message isn't Chinese, so the words come from the error code.
  await disturb({ status: 401, json: { error: { code: 'BAD_CREDENTIALS', message: 'no' } } })
  expect(await message(trySignIn('/auth/login', {}))).toBe('邮箱或密码不正确')
  // There is a token, but the user has no `role`: this counts as somebody else's answer, and user
  // 1 stays.
  await disturb({ json: { token: 'guest', user: { id: 9 } } })
  expect(await message(trySignIn('/auth/login', {}))).toContain('校园网')
  expect(user()?.id).toBe(1)

  await disturb(expired)
  // Both requests carry the same expired token and both fail, yet `told` may get only one entry.
  const both = await Promise.all([message(askServer('/notes')), message(askServer('/classes'))])
  expect(both).toEqual(['登录状态已失效，请重新登录', '登录状态已失效，请重新登录'])
  expect([user(), kept('tolvane.tok.v1')]).toEqual([undefined, null])
  expect(told).toEqual(['登录状态已失效，请重新登录'])
})

test('signing out in another window ends the sign-in here, if it is the same; signing in there begins it', async () => {
  // Browsers send `storage` events only to the other windows, so the test sends them itself. Such
  // an event changes nothing in the storage.
  const elsewhere = (change: StorageEventInit) =>
    window.dispatchEvent(new StorageEvent('storage', { key: 'tolvane.tok.v1', ...change }))
  // Neither the end of another token nor a new one elsewhere touches user 1, who is signed in with
  // 'key 1'.
  elsewhere({ oldValue: 'key 2' })
  elsewhere({ newValue: 'key 2' })
  expect(user()?.id).toBe(1)
  elsewhere({ oldValue: 'key 1' })
  expect([user(), told]).toEqual([undefined, ['已在另一个窗口退出登录']])

  await disturb({ json: teacher(2) })
  // A real event comes after the storage has changed, so token and origin are written before it is
  // sent.
  localStorage.setItem('tolvane.tok.v1', 'key 2')
  localStorage.setItem('tolvane.tok.origin.v1', new URL(SERVER).origin)
  elsewhere({ newValue: 'key 2' })
  await expect.poll(() => user()?.id).toBe(2)
  expect(await keys()).toEqual(['Bearer key 2'])
})

test('late answers change nothing once somebody else has signed in, or nobody is', async () => {
  // The delay of 300 ms lets `signIn` come before the answer. The 401 then speaks of 'key 1' and
  // mustn't end the sign-in of user 2.
  await disturb({ ...expired, delay: 300 })
  const late = message(askServer('/notes'))
  signIn(teacher(2))
  await late
  expect(user()?.id).toBe(2)

  await disturb({ json: teacher(3), delay: 300 })
  // The sign-out overtakes the login, which then ends without a user and without an error.
  const login = trySignIn('/auth/login', {})
  signOut()
  expect(await login).toBeUndefined()
  expect(user()).toBeUndefined()
})

test('without a network the user stays signed in; a frozen account does not', async () => {
  await disturb({ body: 'cut', json: {} })
  expect(await message(refreshUser())).toBe('网络不通，检查网络后重试')
  expect(user()?.id).toBe(1)

  // No refusal is set here: the frozen state stands in the user's record, and that must be enough
  // to end the sign-in.
  await disturb({ json: { user: { ...teacher(1).user, status: 'frozen' } } })
  expect(await message(refreshUser())).toContain('冻结')
  expect(user()).toBeUndefined()
})

test('what the server says, and what another one does, is told in Chinese', async () => {
  // Status 429 has busy words of its own, but they come last: a Chinese message wins, then the
  // meaning of the code, which for a pupil points to the teacher. The bare 429 at the end has
  // neither.
  const refuse = (error: object) => disturb({ status: 429, json: { error } })
  await refuse({ code: 'TOO_SOON', message: '再等 45 秒', retryAfter: 45 })
  const error = await askServer('/auth/send-code', { body: {} }).catch((reason) => reason)
  expect(error).toMatchObject({ message: '再等 45 秒', code: 'TOO_SOON', retryAfter: 45 })
  await refuse({ code: 'ACCOUNT_FROZEN' })
  expect(await message(askServer('/notes'))).toContain('请联系管理员')
  signIn({ token: 'pupil', user: { id: 9, role: 'student' } })
  expect(await message(askServer('/notes'))).toContain('请找老师')
  await disturb({ status: 500 })
  expect(await message(askServer('/notes'))).toBe('请求失败（500）')
  await disturb({ status: 429 })
  expect(await message(askServer('/notes'))).toContain('服务器现在很忙')
})

// The last value tells whether the answer is merely empty. That is enough for a deletion, which
// has nothing to tell, but not for requests that need a user, an id, a list or a file.
test.each<[string, Faults, boolean]>([
  ['a login page', { page: true }, false],
  ['an empty record', { json: {} }, true],
  ['nothing', { json: null }, true],
])(
  '%s in place of the answer signs nobody out or in, and is no list or file',
  async (_, fault, isEmpty) => {
    await disturb(fault)
    const asked = [
      refreshUser(),
      trySignIn('/auth/login', {}),
      askNamed<{ id: number }>('/feedback', 'id', { body: {} }),
      askList<{ items: unknown[] }>('/notes', 'items'),
      askServerFile('/classes/1/export.csv'),
    ]
    // This `told` hides the outer one and holds the outcome of each of the five requests. A
    // success would lack the words and lower the count.
    const told = await Promise.all(asked.map(message))
    expect(told.filter((words) => words.includes('校园网'))).toHaveLength(asked.length)
    expect(user()?.id).toBe(1)
    const deleted = await message(askServer('/classes/1', { method: 'DELETE' }))
    expect(deleted.includes('校园网')).toBe(!isEmpty)
  },
)

test('a site or its interface, as the user types it, leads to the server', () => {
  const typed = [
    'school.example',
    'http://10.0.0.2:8080/geo//',
    'https://school.example/geo/api/#top',
    '学校 服务器',
    ' ',
  ]
  // A missing scheme becomes https, and slashes or an `api` at the end become a single `/api`:
  // `/geo//` and `/geo/api/` both give `/geo/api`. Text with a space inside, or nothing but
  // spaces, gives an empty address.
  expect(typed.map(readServerAddress)).toEqual([
    'https://school.example/api',
    'http://10.0.0.2:8080/geo/api',
    'https://school.example/geo/api',
    '',
    '',
  ])
})

test('people are called by their name or address, and by what they are', () => {
  // 'guest' stands for a role without a name of its own, which gets the general word.
  const roles = ['admin', 'teacher', 'student', 'guest'].map((role) => roleName({ id: 1, role }))
  expect(roles).toEqual(['管理员', '教师', '学生', '普通用户'])
  const email = 'lin@school.example'
  // An empty nickname counts as none, so the email takes its place. With neither, the name only
  // says that somebody is signed in, unlike the call without a user.
  const people = [{ nickname: '林老师', email }, { nickname: '', email }, {}]
  const names = people.map((person) => displayName({ id: 1, role: 'teacher', ...person }))
  expect([...names, displayName()]).toEqual(['林老师', email, '已登录', '未登录'])
})
