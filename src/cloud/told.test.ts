/*
 * Drives the real workbench page with commands, presses and keys, and compares the words on the
 * screen with what the server was told to answer. `tell` sets fixed answers by address; sign-ins
 * and the test of a teacher's changes have none and rely on the school service behind
 * `changeServer`. The page is opened once for all tests, so what one leaves open or signed in
 * meets the next. The first three tests share one teacher's session and must run in order: each
 * goes on from the view the one before it left, and the third signs out. Screen texts are mostly
 * polled, because answers arrive later than the press that asks for them.
 */
import { beforeAll, expect, test } from 'vitest'
import { address, disturb, requests } from '../../test/services/own-services'
import { PASSWORD } from '../../test/services/school/people'
import { enter, key, openWorkbench, press, readable } from '../../test/workbench'
import { runCommand } from '../core/joints/commands'
import { $ } from '../core/markup/element'
import { changeServer, signIn, signOut, trySignIn } from '../core/outside/server'
import type { User } from '../core/outside/user'

// The workbench has to stand before the server is changed, and both before the first test; the
// tests themselves never repeat either step.
beforeAll(async () => {
  await openWorkbench()
  await changeServer(`${address}/school/api`)
})

/**
 * Waits for the whole text, so one extra word in the part fails the test. `has` is for parts where
 * only a piece matters or where more may still follow.
 */
const reads = (part: string, text: string) => expect.poll(() => readable(part)).toBe(text)
const has = (part: string, text: string) => expect.poll(() => readable(part)).toContain(text)
const toastSays = (text: string) => expect.poll(() => $('toast').textContent).toContain(text)
/**
 * Reads the children once without waiting. Callers first wait for some text of the list, or poll
 * this function.
 */
const rows = (list: string) => [...$(list).children].map(readable)

/** Nobody has written to the user: a notice would cover the screen. */
const NO_LETTERS = {
  '/notes$': { items: [], unread: 0 },
  '/notes/popup$': { items: [] },
  '/feedback/unread$': { notes: 0 },
}

/** Has the server answer this where addresses end so. */
const tell = (answers: Record<string, unknown> = {}) =>
  disturb({ answers: { ...NO_LETTERS, ...answers } })

const beTeacher = () =>
  trySignIn('/auth/login', { email: 'lin@school.example', password: PASSWORD })
const bePupil = () =>
  trySignIn('/auth/student-login', { code: 'G7X3K9', pin: '246810', name: '李小山', stud_no: '' })

/** Presses a button by its words, as soon as it can be pressed. */
async function pressWords(words: string, host = () => document.body as Element) {
  // Looks afresh at every poll, and `host` is a function for the same reason: a list drawn anew
  // would leave a stored element outside the page. The words must match entirely, so '恢复' doesn't
  // find '恢复班级'.
  const find = () =>
    [...host().querySelectorAll<HTMLButtonElement>('button:enabled')].find(
      (one) => readable(one) === words,
    )
  await expect.poll(find).toBeTruthy()
  find()!.scrollIntoView({ block: 'center' })
  // Searches once more instead of keeping the button found by the poll, which may have been
  // replaced since.
  press(find()!)
}

/**
 * Takes month and day only. Year and time are the same for all, so `at('03-05')` is what stands
 * behind each expected '2027-03-05', '03-05 08:09' or '08:09'.
 */
const at = (day: string) => `2027-${day}T08:09:00+08:00`

/**
 * The first class has every field the cards show, the second lacks grade, subject, teacher, PIN
 * and count, so that one list tests both the values and what stands in for them.
 */
const CLASSES = [
  {
    id: 7,
    name: '八(3)班',
    grade: '八年级',
    subject: '地理',
    status: 'active',
    code: 'AB12CD',
    pin: '135790',
    count: 5,
    teacher_name: '林老师',
    allow_peer_view: true,
    need_review: false,
    stat: {
      students: 5,
      lessons: 3,
      works: 12,
      pending: 4,
      picked: 2,
      open: '长江',
      left: 1,
      last: at('03-05'),
    },
    roster_stat: { total: 9, joined: 4, missing: ['周明月', '吴海洋'], extra: ['何听雨'] },
  },
  {
    id: 8,
    name: '旧班',
    status: 'archived',
    code: 'ZZ98YY',
    stat: { students: 2, works: 7 },
    roster_stat: { total: 2, joined: 2 },
  },
]

/**
 * Three are active and one has left, which gives the '（3 人在班）' below and the three draws of the
 * random pick. A student number that is absent and one that is empty both have to read '—'.
 */
const MEMBERS = [
  { id: 11, name: '李小山', stud_no: '07', joined_at: at('02-16'), status: 'active' },
  { id: 12, name: '王一川', status: 'left' },
  { id: 13, name: '张晓湖', stud_no: '', status: 'active' },
  { id: 14, name: '陈远航', stud_no: '03', status: 'active' },
]

/**
 * The open lesson stands between two closed ones, so the page has to pick it by status and not by
 * place. The last has neither `opened_at` nor `works`, and is expected with its `created_at` and 0
 * works.
 */
const LESSONS = [
  { id: 20, title: '黄河', status: 'closed', opened_at: at('03-01'), works: 5, pending: 1 },
  {
    id: 21,
    title: '长江',
    objectives: '分清上中下游',
    task: '标出三峡',
    status: 'open',
    allow_upload: true,
    works: 6,
    pending: 3,
    picked: 2,
  },
  { id: 19, title: '淮河', status: 'closed', created_at: at('02-20') },
]

/**
 * One work for each state of review: pending, approved, rejected and empty. Works 31 and 34 are
 * starred, and 33 has no file, which is why it can't go on the stage later.
 */
const WORKS = [
  {
    id: 31,
    title: '河源',
    owner_name: '李小山',
    review: 'pending',
    picked: true,
    has_file: true,
    created_at: at('03-05'),
  },
  {
    id: 32,
    title: '三峡',
    owner_name: '王一川',
    review: 'approved',
    score: 88,
    comment: '标得准',
    has_file: true,
  },
  { id: 33, title: '草图', owner_name: '张晓湖', review: 'rejected' },
  { id: 34, title: '入海口', owner_name: '陈远航', review: '', picked: true, has_file: true },
]

/** What the panel calls itself. */
const heads = () => ['clsTitle', 'clsSub'].map(readable)

/**
 * The keys are patterns. Those ending in `$` take just that address; '/classes/7/works' also fits
 * when a query follows, and '/classes/8/' answers everything asked about the second class with an
 * empty list.
 */
const OF_CLASS = {
  '/classes/mine$': { classes: CLASSES },
  '/classes/7/members$': { items: MEMBERS },
  '/classes/7/lessons$': { items: LESSONS },
  '/classes/7/works': { items: WORKS },
  '/classes/8/': { items: [] },
}

test('a teacher reads how the classes are, who is in one and what goes on there', async () => {
  // The answers have to be set before the sign-in and the command, as these make the page ask for
  // them.
  await tell(OF_CLASS)
  await beTeacher()
  runCommand('clsManage')
  // Sums over both classes: 5 + 2 = 7 students and 12 + 7 = 19 works. The second class has no
  // `pending` or `picked`, which count as 0, so 4 and 2 come from the first alone.
  await reads('clsSum', '班级 2 个（进行中 1） 在班学生 7 人 作品 19 份 待审 4 份 星标 2 份')
  expect(heads()).toEqual(['班级', '老师在这里建班、上课、看作品'])
  expect(rows('clsCards')).toEqual([
    '八(3)班 进行中 八年级 · 地理 · 5 名学生 · 班主任 林老师 班级号 AB12CD PIN 135790 课节 3 作品 12 份 待审 4 份 上课中：长江 已移出 1 最近 2027-03-05 导出学情 进班管理',
    '旧班 已归档 未填年级 · 0 名学生 · 班主任 — 班级号 ZZ98YY PIN •••••• 课节 0 作品 7 份 最近 — 导出学情 进班管理',
  ])
  await pressWords('八(3)班')
  await has('clsMembers', '李小山')
  // The last button follows the status: who is in the class can be removed, who has left can be
  // brought back.
  expect([...$('clsMembers').querySelectorAll('tbody tr')].map(readable)).toEqual([
    '李小山 07 2027-02-16 在班 改名 移出',
    '王一川 — — 已移出 改名 恢复',
    '张晓湖 — — 在班 改名 移出',
    '陈远航 03 — 在班 改名 移出',
  ])
  expect(heads()).toEqual(['班级', '八(3)班'])
  expect(['clsPresent', 'clsOpenState', 'clsOpenCode', 'clsOpenPin'].map(readable)).toEqual([
    '（3 人在班）',
    '进行中',
    'AB12CD',
    '135790',
  ])
  // The 2 who are still to come are the names in `missing`, not the difference 9 − 4 = 5. Whoever
  // is in `extra` gets named apart from them.
  expect(readable('clsRosterCheck')).toBe(
    '名单 9 人 已进班 4 人 还没进 2 人 还没进班：周明月、吴海洋 名单外自己进来的：何听雨（可以补进名单）',
  )
  expect(readable('clsLessons')).toBe(
    '本节课 长江 上课中 目标：分清上中下游 任务：标出三峡 已交 6 份 待审 3 份 星标 2 张 看作品墙 暂停上交 结束上课 另开一节课 本班全部作品 以前的课 黄河 2027-03-01 · 5 份 · 待审 1 看作品 淮河 2027-02-20 · 0 份 看作品',
  )
  const switches = ['clsPeer', 'clsReview'].map((id) => $<HTMLInputElement>(id).checked)
  expect(switches).toEqual([true, false])

  // What is typed for a lesson of this class isn't for another one.
  press('clsLsnNew')
  // Goes to the other class and back while the form for a new lesson is open: it must be gone in
  // '旧班' and there again in '八(3)班'.
  for (const [name, hasForm, check] of [
    ['旧班', false, '名单 2 人 已进班 2 人 全员到齐'],
    ['八(3)班', true, '名单 9 人 已进班 4 人 还没进 2 人'],
  ] as const) {
    await pressWords('我的班级')
    await pressWords(name)
    expect($('clsLsn').checkVisibility(), name).toBe(hasForm)
    // Cuts off the names of those who are missing, so both classes can be compared by their counts
    // alone.
    expect(readable('clsRosterCheck').split(' 还没进班')[0]).toBe(check)
  }
  // Closes the form but leaves the teacher signed in and the class open, which the next test
  // needs.
  await pressWords('取消')
})

// Needs the class from the test before. The count starts at '1 / 3', so the first name is drawn on
// opening, and 王一川, who has left, isn't among the three.
test('a random pick names everybody who is in the class once', async () => {
  await pressWords('随机点名')
  await expect.poll(() => readable('pickBoxCount')).toBe('1 / 3')
  const drawn = [1, 2, 3].map((n) => {
    expect(readable('pickBoxNote')).toMatch(new RegExp(`第 ${n} 个 / 共 3 人$`))
    // Drops the part from '第' on, which differs with each draw. What is left, such as '李小山学号 07 ·
    // ', depends on the pupil alone.
    const told = readable('pickBoxName') + readable('pickBoxNote').replace(/第.*/, '')
    // Draws the next one, after this one has been read. The third press finds nobody left, which
    // gives '全班都抽到了' below.
    key(' ')
    return told
  })
  // The order is random, so the names are sorted before they are compared; a pupil drawn twice
  // would push another out and fail here.
  expect(drawn.sort()).toEqual(['张晓湖', '李小山学号 07 · ', '陈远航学号 03 · '])
  expect(readable('pickBoxName')).toBe('全班都抽到了')
  press('pickBoxReset')
  expect(readable('pickBoxCount')).toBe('1 / 3')
  key('Escape')
})

test('works are sorted by what becomes of them, and shown to the class one by one', async () => {
  await pressWords('看作品墙')
  await reads('clsFilters', '全部 4 待审 1 星标 2')
  // The first '上讲台' in a row marks a starred work, the last is the button each row has. The empty
  // review of work 34 reads just '作品'.
  await expect
    .poll(() => rows('clsWorks'))
    .toEqual([
      '没有截图 上讲台 李小山 河源 03-05 08:09 待审 评 上讲台',
      '没有截图 王一川 三峡 已通过 88 分 评 上讲台 标得准',
      '没有截图 张晓湖 草图 已退回 评 上讲台',
      '没有截图 上讲台 陈远航 入海口 作品 评 上讲台',
    ])
  expect(heads()).toEqual(['作品墙', '长江'])
  const stage = () => ['clsStageWho', 'clsStageTitle', 'clsStageAt'].map(readable).join(' ')
  // All four cards have a button with these words, so the search is kept to the card at place `n`.
  const show = (n: number) => pressWords('上讲台', () => $('clsWorks').children[n])
  // A starred work opens the stage with the starred ones only: 31 and 34, hence '1 / 2'.
  await show(0)
  expect(stage()).toBe('李小山 河源 1 / 2')
  // Presses once beyond either end: left on the first work changes nothing, the first right leads
  // to the second, and the last press stays there.
  for (const name of ['ArrowLeft', 'ArrowRight', 'ArrowRight']) key(name)
  expect(stage()).toBe('陈远航 入海口 2 / 2')
  const isOff = ['clsStagePrev', 'clsStageNext'].map((id) => $<HTMLButtonElement>(id).disabled)
  expect(isOff).toEqual([false, true])
  key('Escape')
  // A work without a star joins the starred ones at its place in the list: 31, 32, 34, so it is '2
  // / 3'.
  await show(1)
  expect(stage()).toBe('王一川 三峡 2 / 3')
  press('clsStageNext')
  expect(stage()).toBe('陈远航 入海口 3 / 3')
  key('Escape')
  await show(2)
  await toastSays('没有附带项目文件')

  expect(readable('clsChosen')).toBe('还有 1 份待审')
  // Chooses what can still be decided: of four works just the pending one, so the count is 1.
  press('clsSelAll')
  expect(readable('clsChosen')).toBe('已选 1 份')
  press('clsSelNone')
  expect($<HTMLButtonElement>('clsApprove').disabled).toBe(true)
  await pressWords('星标 2')
  expect(rows('clsWorks')).toHaveLength(2)
  // Both rounds end with an empty wall but for different reasons: one work that the star filter
  // hides, or no work at all, and the words must tell these apart. With nothing pending, that
  // filter is missing from the row too.
  for (const [items, filters, words] of [
    [[WORKS[1]], '全部 1 星标 0', '这个筛选下没有作品。'],
    [[], '全部 0 星标 0', '这节课还没有人交作品'],
  ] as const) {
    // Each call passes a full set of answers, so the class ones are given again and only the works
    // differ. The wall has to be left and opened anew to ask for them.
    await tell({ ...OF_CLASS, '/classes/7/works': { items } })
    press('clsWallBack')
    await pressWords('本班全部作品')
    await reads('clsFilters', filters)
    expect(heads()).toEqual(['作品墙', '本班全部作品'])
    await pressWords('星标 0')
    expect(readable('clsNoWork')).toContain(words)
  }
  // Ends the session the first three tests share; the next one signs in as a pupil.
  signOut()
})

test('a pupil reads what the class does, and has the tools for it', async () => {
  const [one] = CLASSES
  const lesson = { ...LESSONS[1], wf_preset: 'contour', project_file: '长江.tolvane' }
  // Has the same id as work 34 of the class, so the pupil's own work is also in the list the
  // classmates' works come from.
  const own = { id: 34, title: '入海口', score: 91, comment: '好', created_at: at('03-05') }
  // Wraps a lesson and works as the pupil's day in the first class; both halves of the test use it
  // with other contents.
  const today = (now: object) => ({ '/student/today$': { items: [{ class: one, ...now }] } })
  await tell({ ...OF_CLASS, ...today({ lesson, my_works: [own] }) })
  await bePupil()
  runCommand('clsManage')
  await has('clsMyLesson', '长江')
  // Bound to the start only: the form for handing in follows, and its words aren't part of what is
  // checked.
  expect(readable('clsMyLesson')).toMatch(
    /^长江 上课中 目标：分清上中下游 任务：标出三峡 下载课堂项目（长江.tolvane） 给这份作品/,
  )
  expect(rows('clsMyWorks')).toEqual(['入海口 已交 91 分 08:09 看大图 老师的评语：好'])
  expect(readable('clsMyFacts')).toBe('姓名：李小山　班级：八(3)班（八年级）　科目：地理')
  expect(['clsMyTeacher', 'clsMyMates', 'clsMyAlone', 'clsMyWait'].map(readable)).toEqual([
    ...['林老师', '5 人', '', ''],
  ])
  // One of the four works is left: 31 is pending, 33 was rejected, and 34 has no approval and
  // carries the id of the pupil's own.
  await expect.poll(() => rows('clsMates')).toEqual(['没有截图 王一川 三峡'])
  expect(readable('wfCur')).toBe('等高线判读')

  // The same pupil again, with peer view, uploads and the preset turned off. Running the command
  // once more makes the page read the new answers.
  await tell({
    ...OF_CLASS,
    '/classes/mine$': { classes: [{ ...one, allow_peer_view: false }] },
    ...today({ lesson: { ...lesson, wf_preset: '', allow_upload: false }, my_works: [own] }),
  })
  runCommand('clsManage')
  await has('clsMyLesson', '老师暂时关掉了这节课的作品上交')
  // Hidden parts read as empty text: no form and no classmates' works. Without a preset the tools
  // go back to '全部功能'.
  expect(['clsMySend', 'clsMatesBox', 'wfCur'].map(readable)).toEqual(['', '', '全部功能'])
  expect(readable('clsMyAlone')).toContain('老师关闭了')
  signOut()
})

test('what a teacher changes of a class is so from then on', async () => {
  // Answers only for letters and feedback, so that class changes reach the school service and the
  // page shows what came of them.
  await tell()
  await beTeacher()
  runCommand('clsManage')
  await pressWords('进班管理')
  await has('clsMembers', '李小山')
  // A function, since the table is drawn anew after a change; it finds the second row as it is at
  // that moment.
  const row = () => $('clsMembers').querySelectorAll('tbody tr')[1]
  const codes = () => ['clsOpenCode', 'clsOpenPin'].map(readable)
  await pressWords('换一个 PIN')
  await toastSays('PIN 已换新')
  const [code, pin] = codes()
  // The new PIN must differ from the one `bePupil` types, while the class code stays. Changing the
  // code further down is the reverse: a new code and the same PIN.
  expect([code, pin === '246810']).toEqual(['G7X3K9', false])
  await pressWords('换班级号')
  await toastSays('班级号已换新')
  expect(codes()).toEqual([expect.not.stringContaining(code), pin])
  await pressWords('归档班级')
  await reads('clsOpenState', '已归档')
  await pressWords('恢复班级')
  await reads('clsOpenState', '进行中')

  // Renaming puts the focus into a field, so the new name goes into the active element and Enter
  // confirms it.
  await pressWords('改名', row)
  ;(document.activeElement as HTMLInputElement).value = '王川'
  key('Enter')
  await toastSays('已改名：王川')
  await pressWords('移出', row)
  // Removing asks first; Enter agrees.
  key('Enter')
  await toastSays('已移出 王川')
  // The new name and the number 02 both survive the removal. The count then goes from 7 back to 8
  // once the pupil is restored.
  await expect.poll(() => readable(row())).toMatch(/^王川 02 .*已移出 改名 恢复$/)
  expect(readable('clsPresent')).toBe('（7 人在班）')
  await pressWords('恢复', row)
  await reads('clsPresent', '（8 人在班）')

  const files = new DataTransfer()
  // The first line holds headings, so three people are imported. 王川 counts as present only because
  // of the renaming above; 何听雨 isn't in the class, which leaves 1 to come.
  files.items.add(new File(['姓名,学号\n李小山,01\n王川,02\n何听雨,09'], '名单.csv'))
  // A file field takes no plain array, so the list is borrowed from a `DataTransfer`. Setting it
  // from code fires no event, hence the `change` sent by hand.
  $<HTMLInputElement>('clsRosterFile').files = files.files
  $('clsRosterFile').dispatchEvent(new Event('change'))
  await toastSays('名单已导入 3 人，还没进班 1 人')
  await has('clsRosterCheck', '名单 3 人 已进班 2 人 还没进 1 人 还没进班：何听雨')
  for (const [id, on, off] of [
    ['clsPeer', '可以互相看作品了', '作品只有老师能看'],
    ['clsReview', '将由你先审核', '不再需要审核'],
  ]) {
    // Waits until the change before is through, since a press while the page is busy might not
    // count.
    await expect.poll(() => $('clsBusy').hidden).toBe(true)
    const { checked } = $<HTMLInputElement>(id)
    press(id)
    // Which words are right depends on the switch before the press, so the test holds whatever the
    // service starts with.
    await toastSays(checked ? off : on)
    expect($<HTMLInputElement>(id).checked).toBe(!checked)
  }
  signOut()
})

test('the mailbox counts what is new, and says what it is', async () => {
  const note = { id: 1, title: '停机', text: '今晚维护', kind: 'notice', created_at: at('03-05') }
  const reply = {
    ...note,
    id: 2,
    title: '',
    text: '已修好',
    kind: 'reply',
    created_at: at('03-04'),
  }
  const items = [
    { ...note, popup: true },
    { ...reply, read: true },
  ]
  // Three notices wait: the first is shown, '还有 2 条' counts the rest. Without a title it is headed
  // '平台通知'.
  await tell({
    '/notes$': { items, unread: 100 },
    '/notes/popup$': { items: [{ ...note, title: '' }, reply, reply] },
  })
  await beTeacher()
  await reads('notePop', '平台通知 今晚维护 还有 2 条，进「信箱」看 打开信箱 知道了')
  press('npOpen')
  // The number comes from the server's `unread`, not from the two rows in the list, and anything
  // above 99 shows as '99+' on the dot.
  await reads('ntSub', '100 条未读')
  expect(rows('ntBody')).toEqual([
    '停机 新 通知 · 弹窗 03-05 08:09 今晚维护',
    '反馈回复 03-04 08:09 已修好',
  ])
  expect($('qcMailDot').textContent).toBe('99+')
  // The server would now give an empty list, yet the row is expected to stay and lose only its
  // '新'.
  await tell({ '/notes$': { items: [], unread: 0 } })
  press('ntReadAll')
  await expect.poll(() => rows('ntBody')[0]).toBe('停机 通知 · 弹窗 03-05 08:09 今晚维护')
  expect($('qcMailDot').hidden).toBe(true)
  key('Escape')
  signOut()
})

const picture = (name: string) =>
  new Promise<File>((resolve) => {
    // An empty canvas gives a real PNG, so the page can decode and show the file like any other
    // picture.
    const canvas = document.createElement('canvas')
    canvas.toBlob((blob) => resolve(new File([blob!], name, { type: 'image/png' })))
  })

test('feedback goes out with its pictures, and what became of it is told', async () => {
  await tell()
  await beTeacher()
  runCommand('feedback')
  const send = () => press('fbSend')
  // Two characters, below the least of six, so nothing may be sent and the form says why.
  enter('fbText', '图层')
  send()
  await has('fbForm', '至少 6 个字')
  // The double space must become one and a full stop must be added, which is what tidying by rule
  // does here.
  enter('fbText', '打开后  图层丢了')
  press('fbPolish')
  await reads('fbNote', '已按规则整理：整理了空白和标点')
  expect($<HTMLTextAreaElement>('fbText').value).toBe('打开后 图层丢了。')
  const add = async (...names: string[]) => {
    const files = new DataTransfer()
    for (const name of names) files.items.add(await picture(name))
    $<HTMLInputElement>('fbFile').files = files.files
    $('fbFile').dispatchEvent(new Event('change'))
  }
  await add('a', 'b')
  await reads('fbNote', '已添加 2 张截图')
  await add('c')
  await reads('fbNote', '已添加 3 张截图')
  // Takes one of the three away, so there is room for one: of 'c' and 'd' only the first is kept,
  // and the button for adding disappears at three.
  press($('fbImgs').querySelector('button')!)
  await add('c', 'd')
  await reads('fbNote', '只收下了前 1 张（上限 3 张）')
  expect(readable('fbAdd')).toBe('')
  const isLarge = () => $('fbZoom').checkVisibility()
  press($('fbImgs').querySelector('img')!)
  expect(isLarge()).toBe(true)
  press('fbZoom')
  expect(isLarge()).toBe(false)
  // Back to two pictures, the number that the request and the sent entry must show below.
  press($('fbImgs').querySelector('button')!)
  expect([readable('fbNote'), $('fbImgs').children.length]).toEqual(['已添加 2 张截图', 2])
  send()
  await toastSays('（紧急）')
  await has('fbMine', '紧急 处理中')
  // Other addresses also contain '/feedback', so the right request is found by its body before
  // that is parsed.
  expect(
    JSON.parse((await requests('/feedback')).find(({ body }) => body.includes('images'))!.body)
      .images,
  ).toHaveLength(2)
  expect($('fbMine').querySelectorAll('.fb-picture')).toHaveLength(2)

  const item = { id: 1, text: '白屏', level: 'low', status: 'done', created_at: at('03-01') }
  // The second entry tests what stands in: the unknown level 'x' reads '一般', 91 characters get
  // '展开全文', and without a reply there is a fixed sentence. Its `reason` isn't shown.
  await tell({
    '/feedback/mine$': {
      items: [
        { ...item, reply: '请更新', reply_at: at('03-02'), reason: '只出现一次' },
        { ...item, id: 2, text: '河'.repeat(91), level: 'x', reason: '管理员改过' },
      ],
      notes: [{ text: '已处理', created_at: at('03-02') }],
    },
    '/feedback/unread$': { notes: 10 },
  })
  // Coming back to the window makes the page ask for the unread count; 10 shows as '9+', and
  // reading the list removes the mark altogether.
  window.dispatchEvent(new Event('focus'))
  const count = () => document.querySelector('[data-act=feedback]')!.getAttribute('data-unread')
  await expect.poll(count).toBe('9+')
  press('fbTabMine')
  await has('fbMine', '站内消息')
  expect([...$('fbMine').querySelectorAll('article')].map(readable)).toEqual([
    '消息 2027-03-02 08:09 已处理',
    '不急 已处理 2027-03-01 08:09 白屏 管理员回复　2027-03-02 08:09\n请更新 分级依据：只出现一次',
    `一般 已处理 2027-03-01 08:09 ${'河'.repeat(91)} 展开全文 已处理完成（管理员没有留言）`,
  ])
  expect(count()).toBe(null)
  key('Escape')
  signOut()
  // Signing out must empty the list, or the next user of the page could read it.
  expect($('fbMine').textContent).toBe('')
})

test('a shared lesson says what it is, and only its author may change it', async () => {
  const lesson = {
    id: 41,
    title: '渭河',
    summary: '一课时',
    kind: '三维地形',
    stage: '高中',
    tags: '河流，谷地',
    status: 'draft',
    visibility: 'unlisted',
    owner_id: 1,
    owner_name: '林老师',
    downloads: 12,
    views: 34,
    created_at: at('03-05'),
    size: 3072,
    hasFile: true,
  }
  // Belongs to somebody else and lacks almost every field, so it shows both the words for missing
  // values and the buttons a reader gets.
  const other = { id: 42, title: '泾河', status: 'published', owner_id: 2 }
  await tell({
    '/contents\\?': { items: [lesson, other] },
    '/contents/41$': lesson,
    '/contents/42$': other,
  })
  await beTeacher()
  runCommand('platform')
  await has('qcGrid', '渭河')
  expect(rows('qcGrid')).toEqual([
    '三维地形 草稿 渭河 一课时 林老师 三维地形 12 2027-03-05',
    '内容 泾河 （没有简介） 匿名老师 0',
  ])
  expect(readable('qcFoot')).toBe('已经到底了 · 共 2 份')
  enter('qcKind', '三维地形')
  enter('qcStage', '高中')
  enter('qcSort', 'hot')
  press('qcOwn')
  // The fixed list comes back whatever is asked, so the filters are checked in the query of the
  // last request. `address` serves as base in case the recorded one is relative.
  const asked = async () => {
    const { address: last } = (await requests('/contents?')).at(-1)!
    return Object.fromEntries(new URL(last, address).searchParams)
  }
  const wishes = { kind: '三维地形', stage: '高中', sort: 'hot', mine: '1' }
  await expect.poll(asked).toEqual({ ...wishes, page: '0', size: '12' })
  await has('qcGrid', '泾河')
  press($('qcGrid').children[0])
  // 3072 bytes are 3 × 1024, hence '3 KB'. The tags are split at the full-width comma, and the
  // owner gets buttons to delete, publish and edit.
  await reads(
    'qcDetail',
    '三维地形 渭河 林老师 · 高中 · 三维地形 · 2027-03-05 · 12 · 34 一课时 河流 谷地 项目文件 3 KB　·　不出现在列表里　·　草稿 删除 重新发布 修改信息 下载 .tolvane 载入到工作台',
  )
  await pressWords('修改信息')
  const values = ['Title', 'Text', 'Tags', 'Who', 'Kind', 'Stage'].map(
    (name) => $<HTMLInputElement>(`qcUp${name}`).value,
  )
  // The form holds the stored values, not the words shown for them: the tags are one text again
  // and the visibility is 'unlisted'.
  expect(values).toEqual(['渭河', '一课时', '河流，谷地', 'unlisted', '三维地形', '高中'])
  expect([readable('qcUpHead'), readable('qcUpKeeps')]).toEqual([
    '修改内容信息',
    '这份内容已有项目文件（3 KB）。留空表示不替换。',
  ])
  // One Escape for the form and one for the details beneath it, so the list can be pressed again.
  key('Escape')
  key('Escape')
  press($('qcGrid').children[1])
  await reads(
    'qcDetail',
    '课堂内容 泾河 匿名老师 · 0 · 0 作者没有写简介。 项目文件 （无）　·　公开　·　已发布 载入到工作台',
  )
  key('Escape')
  key('Escape')
  signOut()
})

const NOT_BOUND = '未绑定，绑定后可以扫码登录'
const LIN: User = { id: 1, nickname: '林老师', role: 'teacher', email: 'lin@school.example' }

/**
 * The order here is the order of the texts in each `about` below; an element added here needs a
 * text at the same place in every case.
 */
const ABOUT = ['qcInitial', 'qcName', 'qcRole', 'qcEmail', 'qcWxState', 'qcFrozen', 'qcAdmin']

// Each case changes `LIN` in a few fields. A pupil has a hint in place of the address and no
// WeChat state; without a nickname the address serves as name, its first letter in capitals; only
// the admin gets '管理端'.
test.each<[user: Partial<User>, title: string, about: string[]]>([
  [
    { wechat_at: 5, wechat_nick: '远山' },
    '林老师（教师）',
    ['林', '林老师', '教师', 'lin@school.example', '已绑定 远山，点击可解绑', '', ''],
  ],
  [
    { role: 'student', nickname: '李小山', email: '' },
    '李小山（学生）',
    ['李', '李小山', '学生', '用老师给的班级号登录，不需要邮箱', '', '', ''],
  ],
  [
    { role: 'admin', nickname: '', status: 'active' },
    'lin@school.example（管理员）',
    ['L', 'lin@school.example', '管理员', 'lin@school.example', NOT_BOUND, '', '管理端'],
  ],
  [
    { status: 'frozen' },
    '林老师（教师）',
    ['林', '林老师', '教师', 'lin@school.example', NOT_BOUND, '账号已被冻结，请联系管理员', ''],
  ],
])('whose account it is, stands there: %o', async (change, title, about) => {
  const who = { ...LIN, ...change }
  // '/me$' must give the same user as `signIn` below, or a refresh would put another account on
  // the screen.
  await tell({ '/me$': { user: who }, '/contents\\?': { items: [] } })
  signIn({ token: 'a', user: who })
  expect($('btnCloudAcc').title).toBe(`已登录：${title}　点击查看账号`)
  runCommand('account')
  expect(ABOUT.map(readable)).toEqual(about)
  const isTeacher = who.role !== 'student'
  // Empty text means hidden: a pupil isn't offered the change, everybody else is.
  expect(readable('qcChange') !== '').toBe(isTeacher)
  // What is opened from there takes its place.
  await pressWords(isTeacher ? '我的发布 管理我上传的内容' : '我的班级 班级信息、老师与同学')
  expect([$('qcAcc').checkVisibility(), $('qcPlat').checkVisibility()]).toEqual([false, isTeacher])
  key('Escape')
  signOut()
})

test('a phone becomes a key to the account, opens it, and is none any more', async () => {
  const bound = { ...LIN, wechat_at: 5, wechat_nick: '远山' }
  const sent = { email: 'l*@school.example', resendAfter: 50, debugCode: '2468' }
  // One pattern, with `(un)?`, answers the sending of the code for both binding and unbinding. The
  // login answer says that the phone belongs to no account yet.
  await tell({
    '/me$': { user: LIN },
    '/wechat/qr$': { state: 's', qr: address, mock: true },
    '/wechat/poll': { status: 'ok' },
    '/wechat/(un)?bind/send$': sent,
    '/wechat/bind/confirm$': { user: bound },
    '/wechat/unbind$': { user: { ...LIN, wechat_at: 0 } },
    '/wechat/login$': { bind_required: true, wechat: { nick: '青山' } },
  })
  const step = (text: string) => expect.poll(() => readable('wxPanel')).toContain(text)
  const confirm = async (words: string) => {
    await step('验证码已发到 l*@school.example ，10 分钟内有效')
    // The code is filled in from `debugCode`. The wait starts at 50 seconds and runs down, so 40
    // to 59 is accepted and a slow run doesn't fail.
    expect([$<HTMLInputElement>('wxCode').value, readable('wxResend')]).toEqual([
      '2468',
      expect.stringMatching(/^[45]\d 秒后可重发$/),
    ])
    await pressWords(words)
  }
  signIn({ token: 'a', user: LIN })
  runCommand('wechat')
  await step('绑定微信 微信已确认')
  await confirm('确认绑定')
  await step('已绑定微信「远山」，下次可以扫码登录')
  press('wxDoneClose')
  // '/me$' still answers with the unbound user, so the bound one is put in by hand; the same
  // command then offers unbinding. There the code goes out only after a press, while binding sent
  // it by itself.
  signIn({ token: 'a', user: bound })
  runCommand('wechat')
  await step('解绑之后只能用邮箱 + 密码登录')
  await pressWords('发送验证码')
  await confirm('确认解绑')
  await step('微信已解绑，以后请用邮箱密码登录')
  press('wxDoneClose')
  signOut()
  runCommand('wechatLogin')
  await step('这个微信（ 青山 ）还没有绑定')
  key('Escape')
  // Now the login answers with a token and a user instead of `bind_required`, so the same scan has
  // to end signed in.
  await tell({
    '/wechat/qr$': { state: 's', qr: address, mock: true },
    '/wechat/poll': { status: 'ok' },
    '/wechat/login$': { token: 'a', user: LIN },
    '/me$': { user: LIN },
  })
  runCommand('wechatLogin')
  await toastSays('微信登录成功，林老师')
  signOut()
})
