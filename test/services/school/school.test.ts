/*
 * Runs the program's own server client against the local school service and follows accounts,
 * class work, shared lessons and feedback through whole stories. The client keeps one signed-in
 * account at a time, so each sign-in decides who sends the requests after it, and the order of
 * steps within a test matters. Refusals come back from `ask` as plain values to compare, while a
 * failed sign-in throws and ends the test unless it is caught.
 */
import { beforeAll, expect, test } from 'vitest'
import {
  askServer,
  askServerFile,
  changeServer,
  signOut,
  trySignIn,
  user,
} from '../../../src/core/outside/server'
import { isFilled, readProject } from '../../../src/project/workspace/read-project'
import { address } from '../own-services'
import { PASSWORD } from './people'

// The service answers only below `/school/api`, so the client must point there before the first
// request.
beforeAll(() => changeServer(`${address}/school/api`))

// biome-ignore lint/suspicious/noExplicitAny: each request has an answer of its own
type Any = any
/**
 * A tuple, so that a row of the signed-out table can be handed to `ask` as its arguments.
 */
type Step = [path: string, options?: { method?: string; body?: unknown }]

/** What each request brings, or the code that refuses it. */
async function ask(...[path, options]: Step): Promise<Any> {
  // An unexpected refusal doesn't throw here: it becomes a string, and shows only when a later
  // step misses a field in it.
  return askServer(path, options).catch(({ code, message }) => code ?? message)
}

const asTeacher = (name = 'lin') =>
  trySignIn('/auth/login', { email: `${name}@school.example`, password: PASSWORD })
/**
 * `stud_no` stands after the spread, so it is sent empty whatever `entry` holds; `entry` brings
 * the code and pin of the class.
 */
const asPupil = (name: string, entry: object) =>
  trySignIn('/auth/student-login', { ...entry, name, stud_no: '' })

const picture = 'data:image/jpeg;base64,AAAA'
const work = { title: '山谷', kind: '地图制图', scope: 'class', payload: '{}', cover: picture }

test('accounts: codes instead of mails, a password that is reset, and WeChat as second key', async () => {
  const email = 'new@school.example'
  const send = (purpose: string) => ask('/auth/send-code', { body: { email, purpose } })
  const { debugCode: code, exist } = await send('signup')
  expect(exist).toBe(false)
  expect(await send('signup')).toBe('TOO_SOON')
  const form = { email, code, password: 'mountain', nickname: '新老师' }
  // The refused password doesn't use up the mailed code: the next step registers with the same
  // one.
  expect(await ask('/auth/register', { body: form })).toBe('WEAK_PASSWORD')
  await trySignIn('/auth/register', { ...form, password: 'mountain1' })
  expect(user()).toMatchObject({ email, nickname: '新老师', role: 'teacher', wechat_at: 0 })
  const change = { oldPassword: 'river', newPassword: 'mountain2' }
  expect(await ask('/auth/change-password', { body: change })).toBe('BAD_OLD_PASSWORD')

  const { state, qr, mock } = await ask('/wechat/qr', { body: { purpose: 'bind' } })
  expect([mock, await ask(`/wechat/poll?state=${state}`)]).toEqual([true, { status: 'wait' }])
  // Fetching the QR address plays the phone. Until then the poll says `wait`, and the login would
  // be refused as not scanned.
  await fetch(qr)
  // No account carries a WeChat date yet, so the scan alone signs nobody in.
  expect(await ask('/wechat/login', { body: { state } })).toHaveProperty('bind_required')
  const sent = await ask('/wechat/bind/send', { body: { state } })
  await ask('/wechat/bind/confirm', { body: { state, code: sent.debugCode } })
  // Without signing out, the session from registering could pass for the WeChat login that is
  // tested next.
  signOut()
  await trySignIn('/wechat/login', { state })
  expect(user()?.email).toBe(email)
})

test('a class from its first lesson to the graded work, with what a pupil gets to see of it', async () => {
  await asTeacher()
  const made = await ask('/classes', { body: { name: '八年级(1)班', grade: '', subject: '地理' } })
  const { id: class_id, code, pin } = made.class
  const inClass = `/classes/${class_id}`
  // Classmates see each other's works only with this switch; without it the pupil's list at the
  // end would lack the other work.
  await ask(inClass, { method: 'PATCH', body: { allow_peer_view: true } })
  const names = [
    { name: '李河', stud_no: '1' },
    { name: '张岭', stud_no: '2' },
  ]
  expect((await ask(`${inClass}/roster`, { body: { names } })).roster.missing).toHaveLength(2)
  const { lesson } = await ask(`${inClass}/lessons`, { body: { title: '等高线' } })
  await ask(`/lessons/${lesson.id}/project`, { body: { name: '课.tolvane', payload: picture } })

  const hand = { ...work, class_id, lesson_id: lesson.id }
  await asPupil('李河', { code, pin })
  const mine = await ask('/contents', { body: hand })
  await asPupil('张岭', { code, pin })
  await ask('/contents', { body: hand })
  expect(await asPupil('王五', { code, pin: '0' }).catch((error) => error.code)).toBe('BAD_CLASS')

  await asTeacher()
  const wall = await ask(`${inClass}/works?lesson=${lesson.id}`)
  const ids = wall.items.map(({ id }: Any) => id)
  // Both works count, one from each pupil. Approval matters for the end of the test too, as a
  // pending work stays hidden from classmates.
  expect(await ask(`${inClass}/review`, { body: { ids, action: 'approve' } })).toEqual({ count: 2 })
  await ask(`/contents/${mine.id}/score`, { body: { score: 95, comment: '准' } })
  expect((await ask('/classes/mine')).classes[1].stat).toMatchObject({ works: 2, open: '等高线' })
  expect(await (await askServerFile(`${inClass}/export.csv`)).text()).toContain('李河,,在班,1,95')

  await asPupil('李河', { code, pin })
  const [today] = (await ask('/student/today')).items
  expect(today.class).not.toHaveProperty('pin')
  expect(today.lesson).toMatchObject({ title: '等高线', project_file: '课.tolvane' })
  expect(today.my_works).toMatchObject([{ review: 'approved', score: 95, comment: '准' }])
  // Leaving out the pupil's own work leaves the one by the classmate, which shows what peers may
  // see.
  const [other] = (await ask(`${inClass}/works`)).items.filter(({ id }: Any) => id !== mine.id)
  expect(other).toMatchObject({ owner_name: '张岭' })
  // The key itself must be absent, since a score of null would still tell that there is one to
  // know.
  expect(other).not.toHaveProperty('score')
  expect((await askServerFile(`/contents/${other.id}/cover`)).type).toBe('image/jpeg')
})

test('shared lessons: pages, a draft that only its author sees, a project that opens', async () => {
  await asTeacher()
  const first = await ask('/contents?page=0&size=12&sort=new')
  const second = await ask('/contents?page=1&size=12&sort=new')
  // Fifteen lessons are listed in all: twelve fill the first page, and three are left for the
  // second.
  expect([first.items.length, first.more, second.items.length, second.more]).toEqual([
    12,
    true,
    3,
    false,
  ])
  const { payload } = await ask(`/contents/${first.items[0].id}/data`)
  expect(isFilled(readProject(JSON.parse(payload))!)).toBe(true)

  const draft = await ask('/contents', { body: { title: '我的', status: 'draft', payload: '{}' } })
  const path = `/contents/${draft.id}`
  await asTeacher('zhou')
  // To another teacher a draft looks as if it didn't exist, though deleting it is refused by
  // owner.
  expect(await ask(path)).toBe('NOT_FOUND')
  expect(await ask(path, { method: 'DELETE' })).toBe('NOT_OWNER')
  await asTeacher()
  await ask(path, { method: 'PATCH', body: { status: 'published' } })
  await asTeacher('zhou')
  expect(await ask(path)).toMatchObject({ title: '我的', owner_name: '林老师', hasFile: true })
})

test('mailbox and feedback', async () => {
  await asTeacher()
  expect((await ask('/notes/popup')).items).toHaveLength(1)
  // The first request used the notice up, so asking again brings none.
  expect((await ask('/notes/popup')).items).toHaveLength(0)
  const report = { text: '打开后图层丢了', images: [picture], page: '/', ver: '1', ua: '' }
  const { id, level } = await ask('/feedback', { body: report })
  expect(level).toBe('high')
  expect((await ask('/feedback/mine')).items).toMatchObject([{ id, imgs: 1, status: 'open' }])
  // Four base64 characters without padding carry 3 bytes, which is the size of the picture sent
  // above.
  expect((await askServerFile(`/feedback/${id}/img/0`)).size).toBe(3)
  await ask('/feedback/read', { body: {} })
  // Reading clears the notes, but the report stays counted as open until it is dealt with.
  expect(await ask('/feedback/unread')).toEqual({ notes: 0, open: 1 })
})

test.each<Step>([
  ['/me'],
  ['/classes/mine'],
  ['/contents?page=0'],
  ['/contents/400/cover'],
  ['/contents/300/data'],
  ['/feedback', { body: { text: '' } }],
  ['/lessons/200/project'],
])('signed out, "%s" is refused', async (path, options) => {
  // Earlier tests leave somebody signed in. The empty feedback must also fail for want of a
  // session, not for its text.
  signOut()
  expect(await ask(path, options)).toBe('NOT_SIGNED_IN')
})
