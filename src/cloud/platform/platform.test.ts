/*
 * Runs the windows for shared contents in a real workbench against a school server made for tests.
 * `disturb` delays or spoils chosen answers, and calling it with an empty object ends that. The
 * tests share one workbench, one server and the module state of the windows, so their order
 * matters: filters, the loaded lesson and the signed-in user carry over from one to the next.
 */
import { beforeAll, expect, test } from 'vitest'
import { load, ridge } from '../../../test/ridge'
import { address, disturb, requests } from '../../../test/services/own-services'
import { PASSWORD } from '../../../test/services/school/people'
import { enter, idle, key, openWorkbench, press, readable } from '../../../test/workbench'
import type { TolvaneBridge } from '../../app/bridge-types'
import { runCommand } from '../../core/joints/commands'
import { $ } from '../../core/markup/element'
import { askServer, changeServer, signOut, trySignIn } from '../../core/outside/server'
import { S } from '../../core/state/state'
import { projWipeAll } from '../../project/dialogs/new-project'
import { hasWork } from '../../project/workspace/changes'
import { forgetCovers } from '../panels/covers'

const signIn = (name: string) =>
  trySignIn('/auth/login', { email: `${name}@school.example`, password: PASSWORD })

// The server is chosen before the sign-in, which is sent to it.
beforeAll(async () => {
  await openWorkbench()
  await changeServer(`${address}/school/api`)
  await signIn('zhou')
})

/**
 * Reads again and again until the expectation holds, or fails after 8 seconds.
 */
const eventually = <T>(read: () => T) => expect.poll(read, { timeout: 8000 })
const titles = () =>
  [...$('qcGrid').querySelectorAll('.plat-card > b')].map(({ textContent }) => textContent)

test('a search lists what was typed last; covers come for what is in sight', async () => {
  runCommand('platform')
  await eventually(titles).toHaveLength(12)
  $('qcMore').scrollIntoView()
  press('qcMore')
  // The second page is added to the first: 12 and 3 more.
  await eventually(titles).toHaveLength(15)
  // Slows the answer for the chosen kind, so that it arrives after those for the later filters.
  await disturb({ only: 'kind=', delay: 900 })
  enter('qcKind', '课程包')
  enter('qcKind', '')
  enter('qcQ', '水库')
  await eventually(titles).toHaveLength(3)
  // Outlasts the delay of 900, so the slow answer has come and `loadPage` has had its chance to
  // list it wrongly.
  await new Promise((resolve) => setTimeout(resolve, 1000))
  expect(titles()).toEqual([1, 2, 3].map((n) => `在哪里修水库（第 ${n} 课时）`))
  await eventually(() => $('qcGrid').querySelectorAll('img[src^="blob:"]').length).toBe(3)
  const covers = await requests('/cover')
  // An `img` can't send this header by itself, which is why the pictures have `blob:` addresses.
  expect(covers.every(({ headers }) => `${headers.authorization}`.startsWith('Bearer'))).toBe(true)

  // Pictures may change while others are on their way.
  forgetCovers()
  // Keeps covers on their way while they are forgotten a second time; the three pictures must
  // appear nevertheless.
  await disturb({ only: '/cover', delay: 400 })
  enter('qcQ', '在哪里')
  await eventually(async () => (await requests('/cover')).length).toBe(3)
  forgetCovers()
  await eventually(() => $('qcGrid').querySelectorAll('img[src^="blob:"]').length).toBe(3)
  await disturb({})
})

test('a lesson takes the place of unsaved work only after a question', async () => {
  press('qcPlat')
  press(document.querySelector('.window-close:not([hidden])')!)
  await load(ridge())
  // A drawn line is unsaved work, so loading a lesson has to ask first.
  S.annotations.push({ type: 'line', pts: [{ x: 1, y: 1 }], color: '#f00', w: 2 })
  runCommand('platform')
  // Three, because the words typed in the test before still filter: `openPlatform` changes nothing
  // but `mine`.
  await eventually(titles).toHaveLength(3)
  press($('qcGrid').firstElementChild!)
  await eventually(() => $('qcLoad').offsetParent).not.toBeNull()
  press('qcLoad')
  await eventually(() => $('pndCancel')).toBeTruthy()
  press('pndCancel')
  expect(S.layers[0].name).toBe('山脊')
  // A disabled button takes no click, so the second press has to wait until the first action has
  // ended.
  await eventually(() => $<HTMLButtonElement>('qcLoad').disabled).toBe(false)
  press('qcLoad')
  await eventually(() => $('pndPlain')).toBeTruthy()
  press('pndPlain')
  await eventually(() => S.layers[0].name).toContain('在哪里修水库')
  await idle()
  // The lesson counts as work, and the window of the list was closed through `after.loaded`.
  expect([hasWork(), $('qcPlat').offsetParent]).toEqual([true, null])
})

test('a lesson of the own is published and put away, and the list follows what was deleted unheard', async () => {
  runCommand('myContents')
  // Clears the search that the first test left in the filter.
  enter('qcQ', '')
  const open = async (words: string) => {
    await eventually(titles).toContain('还没写完的一课')
    press($('qcGrid').firstElementChild!)
    // The words on the button depend on the status, so this also shows that the change reached the
    // server.
    await eventually(() => readable('qcPublish')).toBe(words)
  }
  const toastSays = (text: string) => eventually(() => $('toast').textContent).toBe(text)
  await open('重新发布')
  press('qcPublish')
  await toastSays('已重新发布')
  await open('下架')
  press('qcPublish')
  await toastSays('已下架（只有你自己能看到）')
  await open('重新发布')
  // Taken in turn by the two downloads: the first was saved, the second has no `ok` and counts as
  // cancelled.
  const answers = [{ ok: true, filePath: 'D:\\课.tolvane' }, {}]
  window.Tolvane = { saveProjectFile: async () => answers.shift() } as unknown as TolvaneBridge
  for (const words of ['已保存到：D:\\课.tolvane', '已取消下载']) {
    press('qcDownload')
    await toastSays(words)
    await eventually(() => $<HTMLButtonElement>('qcDownload').disabled).toBe(false)
  }
  window.Tolvane = undefined
  // Spoils the deletion and the look at what is there afterwards, but not the list, whose address
  // has `?` after `contents`.
  await disturb({ only: '/contents/', body: 'cut' })
  press('qcDelete')
  key('Enter')
  await eventually(() => $('qcAbout').textContent).toContain('还不知道服务器收到了没有')
  await disturb({})
  // The failed deletion has set `isListOld`, so closing the window reloads the list.
  press('qcDetailClose')
  await eventually(titles).toHaveLength(12)
  expect(titles()).not.toContain('还没写完的一课')
  key('Escape')
})

test('a shared lesson is found by others, a draft and what was typed by nobody', async () => {
  runCommand('platform')
  press('qcUploadNew')
  expect($<HTMLInputElement>('qcUpTitle').value).toContain('在哪里修水库')
  enter('qcUpTitle', '我的山脊')
  // Splits into 山脊, 导入, a, b, c and d; the empty piece between the two commas is dropped, and so
  // is d as the sixth tag.
  enter('qcUpTags', '山脊，导入 a,b,,c d')
  const about = { summary: '一课时', kind: '三维地形', stage: '高中' }
  enter('qcUpText', about.summary)
  enter('qcUpKind', about.kind)
  enter('qcUpStage', about.stage)
  press($('qcUpForm').querySelector('[value=draft]')!)
  await eventually(() => $('toast').textContent).toContain('已存为草稿')
  const sent = (await requests()).findLast(({ body }) => body.includes('payload'))!
  expect(JSON.parse(sent.body)).toMatchObject({
    ...about,
    title: '我的山脊',
    status: 'draft',
    visibility: 'public',
    tags: '山脊,导入,a,b,c',
  })

  press('qcUploadNew')
  enter('qcUpTitle', '没发出去的')
  // Acts out a sign-in that expired: the form closes, but what was typed must survive until the
  // same user is back.
  await disturb({ status: 401, json: { error: { code: 'NOT_SIGNED_IN' } }, only: '/notes' })
  await askServer('/notes').catch(() => {})
  expect($('qcUpload').offsetParent).toBeNull()
  await disturb({})
  await signIn('zhou')
  runCommand('platform')
  press('qcUploadNew')
  expect($<HTMLInputElement>('qcUpTitle').value).toBe('没发出去的')

  key('Escape')
  // Wiping the project makes the form for a new content start afresh.
  projWipeAll()
  press('qcUploadNew')
  expect($<HTMLInputElement>('qcUpTitle').value).not.toBe('没发出去的')
  enter('qcUpTitle', '没发出去的')
  // Signing out on purpose clears the form and the list, unlike the expired sign-in above.
  signOut()
  expect($<HTMLInputElement>('qcUpTitle').value).not.toBe('没发出去的')
  expect([$('qcPlat').offsetParent, titles()]).toEqual([null, []])
  await signIn('lin')
  runCommand('platform')
  await eventually(titles).toHaveLength(12)
  expect(titles()).not.toContain('我的山脊')
})
