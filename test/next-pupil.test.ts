/*
 * Signs pupils and a teacher in and out on one device, and checks what each of them leaves to the
 * next: terrain, questions to the tutor and saved work. `now` sums up who is signed in and what is
 * on the screen, and `answer` presses a button of the question that comes up when something would
 * be lost. The workspace is wiped before each test but the sign-in is not, so a test can begin
 * with somebody still signed in.
 */
import { promisifyRequest } from 'idb-keyval'
import { beforeAll, beforeEach, expect, test } from 'vitest'
import { submitWork } from '../src/cloud/classes/hand-in'
import { runCommand } from '../src/core/joints/commands'
import { $ } from '../src/core/markup/element'
import { askServer, changeServer, makeWayFor, trySignIn, user } from '../src/core/outside/server'
import { S } from '../src/core/state/state'
import { openProjLib } from '../src/project/dialogs/library'
import { projWipeAll } from '../src/project/dialogs/new-project'
import { startLastWorkspace } from '../src/project/last-workspace'
import { projAutosave } from '../src/project/stores/autosave'
import { readSlot } from '../src/project/stores/autosave-slot'
import { aboutKey, ownSlot, SLOTS } from '../src/project/stores/own-slot'
import { writeDb } from '../src/project/stores/store'
import { isIn } from '../src/project/workspace/copies'
import { allDone, inTurn } from '../src/project/workspace/turns'
import { load, ridge } from './ridge'
import { address, disturb, requests } from './services/own-services'
import { PASSWORD } from './services/school/people'
import { enter, openWorkbench, press } from './workbench'

beforeAll(async () => {
  await openWorkbench()
  await changeServer(`${address}/school/api`)
})

const enterClass = (name: string) =>
  trySignIn('/auth/student-login', { code: 'G7X3K9', pin: '246810', name, stud_no: '' })

/**
 * The server refuses one address with a 401, and asking for it once lets the workbench learn that
 * the sign-in is over. The error is expected and dropped. The last call ends the disturbance, so
 * that signing in works again.
 */
async function expire() {
  await disturb({ status: 401, json: { error: { code: 'NOT_SIGNED_IN' } }, only: '/notes' })
  await askServer('/notes').catch(() => {})
  await disturb({})
}

/** Who is signed in, and whether the screen shows a map and a question to the tutor. */
const now = () => [user()?.nickname, !!S.dem, !!$('aiList').querySelector('.u')]

function signOut() {
  runCommand('account')
  press('qcSignOut')
}

const asks = () => !!$('pndPlain')

async function answer(button: string) {
  await expect.poll(asks).toBe(true)
  press(button)
}

async function ask() {
  runCommand('tAi')
  enter('aiInput', '最高点多高？')
  press('aiSend')
  // The last entry is at first the question itself or the sign of typing. When it is neither, the
  // answer has come.
  await expect.poll(() => $('aiList').lastElementChild!.matches('.typing, .u')).toBe(false)
  runCommand('tAi')
}

beforeEach(() => projWipeAll())

test('a pupil takes along what was begun before, and leaves nothing, if nobody objects', async () => {
  await load(ridge())
  await ask()
  await enterClass('李小山')
  signOut()
  // Cancelling keeps both the pupil and the work.
  await answer('pndCancel')
  expect(now()).toEqual(['李小山', true, true])
  await projAutosave()
  signOut()
  await answer('pndPlain')
  await expect.poll(now).toEqual([undefined, false, false])
  await expect.poll(() => isIn('autosave')).toBe(true)
  // Plays a new start of the workbench, which must not bring the pupil's terrain back.
  startLastWorkspace()
  await allDone()
  expect(S.dem).toBeUndefined()

  await enterClass('李小山')
  await load(ridge())
  await submitWork({ class_id: 100, title: '山脊' })
  runCommand('tStats')
  // The work was handed in, so nothing would be lost, and signing out goes through without a
  // question.
  signOut()
  await expect.poll(now).toEqual([undefined, false, false])
  expect($('statsPanel').matches('.show')).toBe(false)
})

test('after an expired sign-in the map waits for its pupil, over a restart, too', async () => {
  await enterClass('李小山')
  await load(ridge())
  await expire()
  // Saving, wiping and starting again stand for a restart. The map comes back once the same pupil
  // signs in.
  await projAutosave()
  projWipeAll()
  startLastWorkspace()
  await allDone()
  await enterClass('李小山')
  expect(now()).toEqual(['李小山', true, false])
  await ask()
  await expire()

  // Not awaited yet: the sign-in waits for the answer to the question, so awaiting it here would
  // never end.
  let next = enterClass('王一川')
  await answer('pndCancel')
  await next
  expect(now()).toEqual([undefined, true, true])
  next = enterClass('王一川')
  await answer('pndPlain')
  await next
  expect(now()).toEqual(['王一川', false, false])
})

test('who comes while the last pupil is still being signed in again finds nothing either', async () => {
  await enterClass('李小山')
  await load(ridge())
  const last = user()!
  await expire()
  let opened = () => {}
  // Holds the queue of turns until `opened` is called, so the next pupil arrives while the way for
  // the last one is still being made.
  inTurn(() => new Promise<void>((resolve) => (opened = resolve)))
  makeWayFor(last)
  const next = enterClass('王一川')
  await expect.poll(async () => (await requests('/student-login')).length).toBe(1)
  opened()
  await answer('pndPlain')
  await next
  expect(now()).toEqual(['王一川', false, false])
})

test("a teacher's lesson stays, whichever pupil comes and goes", async () => {
  signOut()
  await expect.poll(user).toBeUndefined()
  await load(ridge())
  await ask()
  // Notices for the teacher open soon after.
  await trySignIn('/auth/login', { email: 'lin@school.example', password: PASSWORD })
  signOut()
  for (const name of ['李小山', '王一川']) {
    await enterClass(name)
    signOut()
    // The terrain and the question are the teacher's, so pupils lose nothing by leaving, and no
    // question comes up.
    expect([asks(), ...now()]).toEqual([false, undefined, true, true])
  }
  await enterClass('李小山')
  await ask()
  await expire()
  await enterClass('李小山')
  const questions = () => $('aiList').querySelectorAll('.u').length
  // Two questions: the teacher's and the one that the pupil asked before the sign-in expired.
  expect([user()?.nickname, !!S.dem, questions()]).toEqual(['李小山', true, 2])
  signOut()
  // What the teacher asked stays.
  await expect.poll(() => [user(), !!S.dem, questions()]).toEqual([undefined, true, 1])
})

test('what a pupil left unsaved in a closed window is in the library for nobody else', async () => {
  await enterClass('李小山')
  await load(ridge())
  await projAutosave()
  // The slot after the own one plays a window that was closed. Its content and the entry about it
  // are copied together.
  const closed = SLOTS[SLOTS.indexOf(ownSlot) + 1]
  await writeDb(async (store) => {
    const kv = store('kv')
    for (const [from, to] of [[ownSlot, closed], [ownSlot, closed].map(aboutKey)]) {
      kv.put(await promisifyRequest(kv.get(from)), to)
    }
  })
  signOut()
  await answer('pndPlain')
  await expect.poll(() => !user() && isIn('autosave')).toBe(true)
  startLastWorkspace()
  await expect.poll(() => readSlot(closed)).toBeUndefined()
  const found: Record<string, (string | null)[]> = {}
  for (const name of ['王一川', '李小山']) {
    await enterClass(name)
    await openProjLib()
    found[name] = [...document.querySelectorAll('.pl-card b')].map(({ textContent }) => textContent)
    press('plClose')
    signOut()
    await expect.poll(user).toBeUndefined()
  }
  expect(found).toEqual({ 王一川: [], 李小山: ['上次会话（关闭的窗口）', '山脊'] })
})

test('a pupil who waits for the end of a class takes nothing from who came meanwhile', async () => {
  await enterClass('李小山')
  await load(ridge())
  // The other id makes this a different pupil, who has to wait while a class is being taught.
  const next = { ...user()!, id: 1 }
  await expire()
  runCommand('teachStart')
  const way = makeWayFor(next)
  await trySignIn('/auth/login', { email: 'lin@school.example', password: PASSWORD })
  runCommand('teachExit')
  // The teacher signed in during the wait, so the way is refused and the map stays.
  expect([await way, user()?.nickname, !!S.dem]).toEqual([false, '林老师', true])
})
