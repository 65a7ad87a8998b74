import { beforeAll, expect, test, vi } from 'vitest'
import { load, ridge } from '../../../test/ridge'
import { address, disturb, requests } from '../../../test/services/own-services'
import { PASSWORD } from '../../../test/services/school/people'
import { enter, isOnTop, key, openWorkbench, press, readable } from '../../../test/workbench'
import { keep, keptKeys } from '../../core/basics/keep'
import { runCommand } from '../../core/joints/commands'
import { $ } from '../../core/markup/element'
import { changeServer, signOut, trySignIn, user } from '../../core/outside/server'
import { S } from '../../core/state/state'
import { projWipeAll } from '../../project/dialogs/new-project'
import { leaveWork } from '../../project/dialogs/next-pupil'
import { listProjects } from '../../project/stores/library-store'
import { projDefaultName, projName } from '../../project/workspace/current'
import { projSnapshot } from '../../project/workspace/snapshot'
import { readScore } from './grade'
import { refresh } from './refresh'
import { parseRoster } from './roster'

beforeAll(async () => {
  vi.useFakeTimers({ toFake: ['setInterval', 'clearInterval'] })
  await openWorkbench()
  await changeServer(`${address}/school/api`)
})

/** Looks until it is so. What the program does every few seconds comes sooner meanwhile. */
const eventually = <T>(read: () => T) =>
  expect.poll(
    () => {
      vi.advanceTimersByTime(1000)
      return read()
    },
    { timeout: 10_000 },
  )
const toastSays = (text: string) => eventually(() => $('toast').textContent).toContain(text)

const words = () => readable('clsPanel')
const seen = (text: string) => eventually(words).toContain(text)

const isShown = (id: string) => !!$(id).offsetParent

/** Presses a button by its words, as soon as it is there. */
async function pressWords(words: string, host = document.body) {
  const find = () =>
    [...host.querySelectorAll<HTMLButtonElement>('button:enabled')].find(
      (one) => one.offsetParent && one.textContent!.trim() === words,
    )
  await eventually(find).toBeTruthy()
  find()!.scrollIntoView({ block: 'center' })
  press(find()!)
}

/** Presses a button whose effect arrives, while its answer, and the `list` that tells of it, get lost. */
async function pressUnheard(words: string, ending: string, list = ending) {
  await disturb({ only: `${ending}|${list}`, since: `POST .*${ending}`, body: 'cut' })
  await pressWords(words)
}

const beTeacher = () =>
  trySignIn('/auth/login', { email: 'lin@school.example', password: PASSWORD })
const bePupil = () =>
  trySignIn('/auth/student-login', { code: 'G7X3K9', pin: '246810', name: '李小山', stud_no: '' })

/** Asks the server as somebody at another computer. */
const ask = (path: string, token: string, init: RequestInit = {}) =>
  fetch(`${address}/school/api${path}`, {
    headers: { 'Content-Type': 'application/json', Authorization: `Bearer ${token}` },
    ...init,
  }).then((answer) => answer.json())
const post = (path: string, body: object, token = '') =>
  ask(path, token, { method: 'POST', body: JSON.stringify(body) })

test('a list of names is read as spreadsheets save it', () => {
  const text = '\ufeffName,学号\r\n"李小山", 01\n\n王一川;02\n,03\n 张晓湖 \t"04"\n陈远航'
  expect(parseRoster(text).map(({ name, stud_no }) => name + stud_no)).toEqual([
    '李小山01',
    '王一川02',
    '张晓湖04',
    '陈远航',
  ])
})

test.each([
  ['９５', 95],
  [' 95分', 95],
  ['100', 100],
  ['0', 0],
  ['', null],
  ['9.5', undefined],
  ['80~90', undefined],
  ['-5', undefined],
  ['优', undefined],
  ['105', undefined],
])('the score "%s" is %s', (typed, score) => {
  if (score === undefined) expect(() => readScore(typed)).toThrow('分数')
  else expect(readScore(typed)).toBe(score)
})

test('from the lesson to the mark: a work is handed in, shown, marked, and opened', async () => {
  await beTeacher()
  await eventually(() => isShown('notePop')).toBe(true)
  key('Escape')
  runCommand('clsManage')
  await seen('七年级(2)班 GIS')
  await pressWords('进班管理')
  await seen('李小山')
  await pressWords('开始一节课')
  enter('clsLsnTitle', '山脊与山谷')
  await disturb({ only: '/project', status: 500, times: 1 })
  const files = new DataTransfer()
  const project = JSON.stringify({ ...(await projSnapshot('清凉峰')), ts: 1 })
  files.items.add(new File([project], '清凉峰.tolvane'))
  $<HTMLInputElement>('clsLsnFile').files = files.files
  $('clsLsnFile').dispatchEvent(new Event('change'))
  await pressWords('开始上课')
  await toastSays('课堂项目没有传上去')
  await eventually(() => $('clsProjLost').hidden).toBe(false)
  await pressWords('再传一次')
  await toastSays('课堂项目已传上')
  signOut()
  expect(keptKeys('tolvane.cls.')).toEqual([])
  expect(isShown('clsPanel')).toBe(false)
  // Not even where nobody sees them.
  expect(document.body.textContent).not.toMatch(/王一川|246810/)

  await bePupil()
  runCommand('clsManage')
  await seen('下载课堂项目（清凉峰.tolvane）')
  await pressWords('下载课堂项目（清凉峰.tolvane）')
  await toastSays('已打开项目文件：清凉峰.tolvane')
  expect([projName, isShown('clsPanel')]).toEqual(['清凉峰', false])
  await load(ridge())
  runCommand('clsManage')
  await seen('下载课堂项目（清凉峰.tolvane）')
  enter('clsWorkTitle', '我的山脊')
  // The sign-in ends meanwhile, and the panel closes.
  await disturb({ only: '/contents$', status: 401, json: { error: { code: 'NOT_SIGNED_IN' } } })
  await pressWords('把现在的作品交给老师')
  await toastSays('作品没有交上去')
  await disturb({})
  await bePupil()
  runCommand('clsManage')
  await pressWords('把现在的作品交给老师')
  await toastSays('已交给老师')
  signOut()

  projWipeAll()
  await beTeacher()
  runCommand('clsManage')
  await seen('进班管理')
  await pressWords('进班管理')
  await seen('已交 1 份')
  await pressWords('看作品墙')
  await seen('我的山脊')
  await pressWords('评')
  enter('clsGScore', '95')
  enter('clsGCom', '山脊标得准')
  await pressWords('全选待审')
  expect($<HTMLInputElement>('clsGScore').value).toBe('95')
  await pressWords('通过')
  await toastSays('已通过 1 份作品')
  await pressWords('保存', $('clsWorks'))
  await toastSays('已保存（95 分）')
  await pressWords('上讲台')
  expect([isOnTop($('clsStage')), $('toast').matches('.show')]).toEqual([true, false])
  await pressWords('载入到工作台')
  await toastSays('已载入「我的山脊」到工作台')
  expect([S.layers[0].name, isShown('clsPanel')]).toEqual(['山脊', false])
  expect([projName, projDefaultName()]).toEqual(['', '我的山脊 - 李小山'])
  signOut()
  expect(projDefaultName()).toContain('项目')

  await bePupil()
  runCommand('clsManage')
  await seen('95 分')
  await seen('老师的评语：山脊标得准')
  signOut()
})

test('a work is handed in once, whatever becomes of its answer', async () => {
  await beTeacher()
  runCommand('clsManage')
  await pressWords('进班管理')
  await pressWords('结束上课')
  await pressWords('开始一节课')
  enter('clsLsnTitle', '等高线')
  const unheard = '还不知道服务器收到了没有'
  await pressUnheard('开始上课', '/lessons$')
  await seen(unheard)
  await refresh()
  await seen(unheard)
  await disturb({})
  await eventually(words).not.toContain(unheard)
  await pressWords('开始上课')
  await toastSays('开课了')
  signOut()

  await bePupil()
  await load(ridge())
  runCommand('clsManage')
  const works = () => $('clsMyWorks').children.length
  const handIn = () => pressWords('把现在的作品交给老师')
  await disturb({ only: '/contents$', body: 'cut' })
  await handIn()
  await toastSays('已交给老师')
  await eventually(works).toBe(1)

  $('toast').textContent = ''
  await load(ridge())
  const lost = '还不知道作品交到了没有'
  await pressUnheard('把现在的作品交给老师', '/contents$', '/today')
  await seen(lost)
  await handIn()
  await seen(lost)
  // Pictures of works may be asked for besides.
  const sent = (await requests('/contents')).filter(({ method }) => method === 'POST')
  expect(sent).toHaveLength(1)
  await disturb({})
  await refresh()
  await toastSays('已交给老师')
  expect([words().includes(lost), works()]).toEqual([false, 2])

  await disturb({ method: 'POST', page: true })
  await handIn()
  await seen('作品没有交上去：收到的不是服务器的回答')
  runCommand('clsManage')
  await seen('作品没有交上去，请再交一次')
  // Of all computers that try again this one is the first.
  vi.spyOn(Math, 'random').mockReturnValue(0)
  await disturb({ only: '/contents$', status: 429, times: 1 })
  await handIn()
  await eventually(works).toBe(3)
  vi.restoreAllMocks()
  signOut()
})

test('a pupil finds what was handed in at the next lesson, whatever became of its answer', async () => {
  await bePupil()
  projWipeAll()
  await load(ridge())
  runCommand('clsManage')
  await eventually(() => $<HTMLInputElement>('clsWorkTitle').value).toBe('等高线 - 李小山')
  await pressUnheard('把现在的作品交给老师', '/contents$', '/today')
  await seen('还不知道作品交到了没有')
  const { token } = await post('/auth/login', { email: 'lin@school.example', password: PASSWORD })
  const { items } = await ask('/classes/100/lessons', token)
  await ask(`/lessons/${items[0].id}`, token, { method: 'PATCH', body: '{"status":"closed"}' })
  await disturb({})
  await seen('查不到作品交到了没有')
  expect(await leaveWork()).toBe(true)
  expect(user()).toBeUndefined()
  await bePupil()
  expect((await listProjects()).map(({ name }) => name)).toContain('等高线 - 李小山')
  signOut()
})

test('pupils and works come while the teacher looks on, and leave alone what goes on', async () => {
  await beTeacher()
  runCommand('clsManage')
  await pressWords('进班管理')
  await pressWords('本班全部作品')
  const tick = () => $('clsWorks').querySelector<HTMLInputElement>('[data-work="401"] > input')!
  await eventually(tick).toBeTruthy()
  press(tick())
  await pressWords('评', $('clsWorks').querySelector<HTMLElement>('[data-work="402"]')!)
  enter('clsGCom', '山脊')
  $('clsGCom').focus()

  const entry = { code: 'G7X3K9', pin: '246810', name: '何听雨', stud_no: '' }
  const { token, class: joined } = await post('/auth/student-login', entry)
  const work = { title: '新的山谷', payload: '{}', scope: 'class', class_id: joined.id }
  await post('/contents', work, token)
  await seen('新的山谷')
  expect([tick().checked, $<HTMLInputElement>('clsGCom').value, document.activeElement]).toEqual([
    true,
    '山脊',
    $('clsGCom'),
  ])

  // Another computer gives the score meanwhile; going on to the next work saves the comment.
  const teacher = await post('/auth/login', { email: 'lin@school.example', password: PASSWORD })
  await post('/contents/402/score', { score: 88, comment: '' }, teacher.token)
  const card = (id: number) => $('clsWorks').querySelector<HTMLElement>(`[data-work="${id}"]`)!
  await pressWords('评', card(403))
  await toastSays('已保存（88 分）')
  expect(card(402).textContent).toMatch(/88 分.*山脊/s)

  // What can't be saved waits at its work, also when the panel was closed.
  await disturb({ only: '/score', status: 500 })
  enter('clsGScore', '95')
  await pressWords('评', card(404))
  enter('clsGScore', '96')
  await toastSays('陈远航的分数和评语没有保存')
  key('Escape')
  await toastSays('赵青峰的分数和评语没有保存')
  expect(isShown('clsPanel')).toBe(false)
  await disturb({})
  runCommand('clsManage')
  await pressWords('本班全部作品')
  await seen('未保存')
  await pressWords('评', card(403))
  expect($<HTMLInputElement>('clsGScore').value).toBe('95')
  await pressWords('保存', $('clsWorks'))
  // Once one has arrived, the others follow.
  const scores = async () => {
    const { items } = await ask('/classes/100/works', teacher.token)
    return [403, 404].map((id) => items.find((work: { id: number }) => work.id === id).score)
  }
  await eventually(scores).toEqual([95, 96])
  await eventually(words).not.toContain('未保存')

  // A work that somebody else approves stays among those that wait until its score is written.
  await pressWords($('clsFilters').querySelector('[data-filter="pending"]')!.textContent!)
  await pressWords('评', card(405))
  enter('clsGScore', '9')
  await post('/classes/100/review', { ids: [405], action: 'approve' }, teacher.token)
  await eventually(() => card(405)?.textContent).toContain('已通过')
  enter('clsGScore', '90')
  await pressWords('保存', $('clsWorks'))
  await toastSays('已保存（90 分）')
  expect(card(405)).toBeNull()
  await pressWords('返回')
  expect(words()).toContain('何听雨')

  // What the teacher wanted wasn't done: that stays, while the silence of the server goes with it.
  await disturb({ only: '/classes', status: 503 })
  press('clsPeer')
  await seen('没有做成：')
  const wanted = $('clsProblem').textContent!
  await disturb({ only: '/members', status: 404 })
  await refresh()
  expect($('clsProblem').textContent).not.toBe(wanted)
  await disturb({})
  await refresh()
  expect($('clsProblem').textContent).toBe(wanted)

  // Where nobody knew, it is said as soon as the server tells.
  await disturb({ only: '/classes', status: 504 })
  press('clsPeer')
  await seen('还不知道服务器收到了没有')
  await disturb({})
  await seen('没有做成，请再试一次')
  signOut()
})

test('late answers leave what was typed, and belong to the class that is open', async () => {
  await beTeacher()
  await disturb({ only: '/classes', delay: 300 })
  runCommand('clsCreate')
  enter('clsName', '八年级(1)班')
  $('clsName').focus()
  await eventually(() => requests('/members')).toHaveLength(0)
  await new Promise((resolve) => setTimeout(resolve, 450))
  expect([$<HTMLInputElement>('clsName').value, document.activeElement]).toEqual([
    '八年级(1)班',
    $('clsName'),
  ])
  key('Enter')
  await toastSays('班级建好了')
  await seen('还没有学生进来')
  const cards = () => document.querySelectorAll('.cls-card')
  await pressWords('我的班级')
  await eventually(() => cards().length).toBe(2)
  await pressWords('七年级(2)班 GIS')
  await pressWords('我的班级')
  await pressWords('八年级(1)班')
  await new Promise((resolve) => setTimeout(resolve, 750))
  expect(words()).toContain('还没有学生进来')
  expect(words()).not.toContain('李小山')
  await disturb({})
  signOut()
})

test('what was kept of classes goes at a start without a sign-in', async () => {
  keep('tolvane.cls.v2.m.1', '{"at":1,"v":[{"name":"李小山"}],"uid":1}')
  const { recall, startClassCache } = await import('./cache')
  const hours = (count: number) => Date.now() - count * 3_600_000
  const keptAs = (entry: object) => {
    keep('tolvane.cls.v2.list', JSON.stringify({ v: '七年级', ...entry }))
    return recall('list')
  }
  // Nobody finds what another user was told, nor what is too old.
  const found = [{ at: hours(5.9) }, { at: hours(6.1) }, { at: hours(1), uid: 7 }].map(keptAs)
  expect(found).toEqual(['七年级', undefined, undefined])
  startClassCache()
  expect(keptKeys('tolvane.cls.')).toEqual([])
})
