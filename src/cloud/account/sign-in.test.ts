/*
 * Drives the whole workbench as a user would, against a school server made for tests: signing up,
 * signing in by password, code or class, lost and late answers, and changing the server. The
 * helpers fill fields and press buttons, then poll the page until the expected words appear, while
 * `disturb` spoils chosen answers. The tests share one page and one server, so their order
 * matters: each starts from the accounts, the chosen tab and the signed-in user that the ones
 * before it left.
 */
import { beforeAll, expect, test } from 'vitest'
import { address, disturb, requests } from '../../../test/services/own-services'
import { PASSWORD } from '../../../test/services/school/people'
import { enter, isOnTop, key, openWorkbench, press } from '../../../test/workbench'
import { kept } from '../../core/basics/keep'
import { runCommand } from '../../core/joints/commands'
import { $ } from '../../core/markup/element'
import { askServer, changeServer, signOut, user } from '../../core/outside/server'
import { pwdOk } from './passwords'

beforeAll(async () => {
  // The program looks for its server as it starts.
  const opened = openWorkbench()
  await changeServer(`${address}/school/api`)
  await opened
})

const value = (id: string) => $<HTMLInputElement>(id).value
/**
 * Polls for up to eight seconds, as answers come over a real connection and some are delayed on
 * purpose.
 */
const eventually = <T>(read: () => T) => expect.poll(read, { timeout: 8000 })
const problems = () =>
  [...document.querySelectorAll<HTMLElement>('.form-error')]
    .filter(({ offsetParent }) => offsetParent)
    .map(({ textContent }) => textContent)
/**
 * The list must match exactly, so a second visible message fails the test too.
 */
const says = (text: string) => eventually(problems).toEqual([text])
const toastSays = (text: string) => eventually(() => $('toast').textContent).toContain(text)

test.each([
  ['shan123', '密码至少 8 位'],
  ['shan1234', ''],
  ['SHAN1234', ''],
  ['shanshan', '密码要同时含字母和数字'],
  ['12345678', '密码要同时含字母和数字'],
])('of the new password "%s" is said: "%s"', (password, problem) => {
  expect(pwdOk(password)).toBe(problem)
})

test('the gate comes with its server; a teacher signs up there with a code, and leaves', async () => {
  await eventually(() => !!$('trGate').offsetParent).toBe(true)
  press(document.querySelector('[data-mode=signup]')!)
  // The blanks around the address are there to be trimmed; further down the kept address has none.
  enter('trEmail', ' han@school.example ')
  press('trSendCode')
  // The server hands the code over itself, and `tellCode` writes it into the field.
  await eventually(() => value('trCode')).toMatch(/^\d{6}$/)
  enter('trNick', '韩老师')
  enter('trPwd', 'mountain1')
  enter('trPwd2', 'mountain2')
  expect($('trPwd2Hint').textContent).toBe('两次输入的密码不一致')
  press('trGo')
  // The address and the code are fine here, so only the second password holds the form back.
  await says('两次输入的密码不一致，请重新确认')
  enter('trPwd2', 'mountain1')
  press('trGo')
  await toastSays('注册成功，欢迎加入：韩老师')
  runCommand('account')
  expect([$('qcUser').textContent, $('qcName').textContent]).toEqual(['韩老师', '韩老师'])
  press('qcSignOut')
  // Signing out closes the account panel and leaves no password in the form.
  expect([user(), $('qcAcc').offsetParent, value('trPwd')]).toEqual([undefined, null, ''])
  await toastSays('已退出登录')
  expect(isOnTop($('trGate'))).toBe(true)
  // The address comes back because it was kept after signing up.
  expect(value('trEmail')).toBe('han@school.example')
  press(document.querySelector('[data-mode=code]')!)
  // The code has the right shape, but none was asked for on this tab, so the form refuses it
  // before the server is asked.
  enter('trCode', '123456')
  press('trGo')
  await says('请先点「获取验证码」')
  key('Escape')
})

test('a code is for whoever has an account, and nobody signs up twice', async () => {
  runCommand('account')
  for (const [mode, name, problem] of [
    ['signup', 'zhou', '这个邮箱已经注册过了，切到「登录」直接进'],
    ['code', 'nobody', '这个邮箱还没注册，切到「注册」先建账号'],
    ['code', 'zhou', ''],
  ]) {
    // Pressing the chosen tab does nothing, so `login` comes in between. Otherwise the third
    // round, also `code`, would go on with the state of the second.
    for (const tab of ['login', mode]) press(document.querySelector(`[data-mode=${tab}]`)!)
    const [shown, ...others] = document.querySelectorAll<HTMLElement>('[data-mode].on')
    // With `others` empty, exactly one tab is marked as chosen.
    expect([shown.dataset.mode, shown.ariaSelected, ...others]).toEqual([mode, 'true'])
    enter('trEmail', `${name}@school.example`)
    press('trSendCode')
    await eventually(() => value('trCode')).toMatch(/^\d{6}$/)
    // Typed in each round, though the tab `code` sends no password.
    for (const id of ['trPwd', 'trPwd2']) enter(id, 'mountain1')
    press('trGo')
    if (problem) await says(problem)
  }
  await toastSays('已登录，周老师')
  signOut()
})

test('an account whose answer was lost is there, and so is a new password', async () => {
  runCommand('account')
  for (const [mode, path, says] of [
    ['signup', 'register', '注册成功，欢迎加入'],
    ['reset', 'reset', '密码已重置'],
  ]) {
    press(document.querySelector(`[data-mode=${mode}]`)!)
    enter('trEmail', 'gu@school.example')
    press('trSendCode')
    await eventually(() => value('trCode')).toMatch(/^\d{6}$/)
    // Set only once the code has arrived, so just the answer to the sign-up or reset is lost.
    // `signInAfter` then finds out through `/auth/login`, which is left alone.
    await disturb({ only: `/auth/${path}`, body: 'cut' })
    enter('trPwd', `${mode}2027`)
    enter('trPwd2', `${mode}2027`)
    press('trGo')
    await toastSays(says)
    await disturb({})
    signOut()
    runCommand('account')
  }
  key('Escape')
})

test('what was done, and a code that was mailed, count though nobody heard of them', async () => {
  runCommand('account')
  press(document.querySelector('[data-mode=code]')!)
  enter('trEmail', 'zhou@school.example')
  await disturb({ only: '/send-code', body: 'cut' })
  press('trSendCode')
  await eventually(problems).toEqual([expect.stringContaining('邮箱里有验证码就直接填')])
  // Four digits pass `readCode`, and the lost answer still left a record of the sent code. So it
  // is the server that refuses, not the form asking to get a code first.
  enter('trCode', '1234')
  press('trGo')
  await says('验证码不正确，请检查后重试')

  press(document.querySelector('[data-mode=login]')!)
  enter('trPwd', PASSWORD)
  press('trGo')
  await toastSays('欢迎回来')
  const change = (password: string) => {
    enter('qcOldPwd', PASSWORD)
    enter('qcNewPwd', password)
    press($('qcChange').querySelector('[type=submit]')!)
  }
  runCommand('account')
  // This spoils the answer to each POST, so signing in can't clear up what became of the change
  // either.
  await disturb({ method: 'POST', body: 'cut' })
  change('mountain2027')
  await eventually(problems).toEqual([expect.stringContaining('还不知道服务器收到了没有')])
  await disturb({})
  // The same old and new password once more: the user must be told that it is done, not that the
  // old password is wrong.
  change('mountain2027')
  await toastSays('密码已更新')

  // A failure is told wherever the user is by then.
  await disturb({ only: '/change-password', delay: 300, status: 500 })
  change('valley2027')
  key('Escape')
  await toastSays('「保存新密码」没有做成')
  await disturb({})
  signOut()
  key('Escape')
})

test('a wrong password that comes late leaves the form as it was typed', async () => {
  // Slow answers make the busy state visible and give a late refusal the chance to disturb the
  // form.
  await disturb({ only: '/auth/', delay: 400 })
  runCommand('account')
  press(document.querySelector('[data-mode=login]')!)
  enter('trEmail', 'lin@school.example')
  enter('trPwd', 'wrong')
  const isPlain = () => $<HTMLInputElement>('trPwd').type === 'text'
  press($('trMail').querySelector('label:not([hidden]) .eye')!)
  expect(isPlain()).toBe(true)
  $('trPwd').focus()
  key('Enter')
  expect($('trMail').matches('.busy')).toBe(true)
  await says('邮箱或密码不正确')
  // The refusal may not empty the fields or move the focus, so the user can correct the password
  // at once.
  expect([value('trEmail'), value('trPwd')]).toEqual(['lin@school.example', 'wrong'])
  expect(document.activeElement).toBe($('trPwd'))
  enter('trPwd', PASSWORD)
  key('Enter')
  // The old message goes as soon as the form is sent again, before the answer is there.
  expect(problems()).toEqual([])
  await toastSays('欢迎回来，林老师')
  // One wrong and one right try, and no request beyond these.
  expect(await requests('/auth/login')).toHaveLength(2)
  await eventually(() => $('npText').offsetParent && $('npTitle').textContent).toBe('欢迎')
  key('Escape')
  // The first Escape closes only the notice and uncovers the account panel. The password field is
  // covered again after signing in.
  expect([isOnTop($('notePop')), isOnTop($('qcAcc')), isPlain()]).toEqual([false, true, false])
  key('Escape')
})

test('a pupil enters with code, PIN and name; only the code and the name stay here', async () => {
  signOut()
  runCommand('account')
  press(document.querySelector('[data-kind=student]')!)
  // Small letters, a hyphen and a blank: the code is kept as `G7X3K9`. The PIN may have blanks
  // too.
  enter('trClsCode', 'g7x3-k9 ')
  enter('trClsPin', '24 68 10')
  enter('trStuName', '李小山')
  const asksNumber = () => $('trStudNo').checkVisibility()
  expect(asksNumber()).toBe(false)
  press('trSameName')
  expect(asksNumber()).toBe(true)
  press($('trStudent').querySelector('[type=submit]')!)
  await toastSays('已进入《七年级(2)班 GIS》')
  expect(user()?.role).toBe('student')
  runCommand('account')
  press('qcSignOut')
  expect($('qcAcc').textContent).not.toContain('李小山')
  // Compared as a whole, so a PIN or a number among the kept values would fail here.
  expect(JSON.parse(kept('tolvane.stu.v1')!)).toEqual({ code: 'G7X3K9', name: '李小山' })
  runCommand('account')
  expect([value('trClsCode'), value('trClsPin'), value('trStuName')]).toEqual([
    'G7X3K9',
    '',
    '李小山',
  ])
  expect(asksNumber()).toBe(false)
  // The tests that follow type into the e-mail form, so the gate is turned back to teachers.
  press(document.querySelector('[data-kind=teacher]')!)
  key('Escape')
})

test('a sign-in that expires in class is told when the class is over', async () => {
  runCommand('account')
  enter('trEmail', 'lin@school.example')
  enter('trPwd', PASSWORD)
  press('trGo')
  await toastSays('欢迎回来')
  runCommand('teachStart')
  await disturb({ status: 401, json: { error: { code: 'NOT_SIGNED_IN' } }, only: '/notes' })
  // Emptied so that the welcome from before can't be taken for a message during class.
  $('toast').textContent = ''
  await askServer('/notes').catch(() => {})
  // The sign-in is gone at once, but nothing is said in front of the class.
  expect([user(), $('toast').textContent]).toEqual([undefined, ''])
  // The account panel also stays where it is until the class is over, and is closed by then.
  expect(isOnTop($('qcAcc'))).toBe(true)
  runCommand('teachExit')
  await toastSays('登录状态已失效')
  expect($('qcAcc').offsetParent).toBeNull()
})

test('an address without http:// is taken for https; when nobody answers there, that is said', async () => {
  runCommand('account')
  $('trMail').querySelector<HTMLElement>('.form-address')!.click()
  enter('trApi', new URL(address).host)
  press($('trServer').querySelector('[type=submit]')!)
  await eventually(problems).toEqual([expect.stringMatching('网络不通.*http://')])
  // An older server doesn't tell how it is.
  await disturb({ only: '/health', status: 404 })
  enter('trApi', `${address}/school/api`)
  press($('trServer').querySelector('[type=submit]')!)
  await toastSays('地址已记下，请登录')
})
