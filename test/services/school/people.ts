/*
 * Makes the people, class, lesson, contents and notes a world can start with. The functions share
 * no state and are tied by fixed ids: teachers and admin 1 to 4, pupils from 11, class 100, lesson
 * 200. A change of one id has to be made wherever it is repeated. Dates are counted back from now,
 * so the data never looks old.
 */
import { timeOf } from './values'
import type { Account, Content, Lesson, Note, SchoolClass } from './world'

/** Everybody here is made up. */
export const PASSWORD = 'shanhe2027'

const DAY = 86_400_000
const daysAgo = (days: number) => timeOf(Date.now() - days * DAY)

type Known = Pick<Account, 'id' | 'nickname' | 'role'> & {
  name?: string
  status?: Account['status']
}

/**
 * name is the part of the e-mail before the @. Pupils have none and get an empty e-mail, so they
 * are not found by the e-mail login and come in through their class.
 */
function account({ id, nickname, role, name, status = 'active' }: Known): Account {
  const email = name ? `${name}@school.example` : ''
  const school = role === 'student' ? '' : '青石中学'
  const own = { password: PASSWORD }
  return { id, email, nickname, role, status, school, wechat_at: 0, wechat_nick: '', own }
}

/**
 * The position in this list sets the id, 11 + n, for account, member and work alike. Reordering it
 * moves all three together.
 */
const PUPILS = ['李小山', '王一川', '张晓湖', '陈远航', '赵青峰', '孙雨桐', '周明月', '吴海洋']

export function firstPeople(): Account[] {
  return [
    account({ id: 1, name: 'lin', nickname: '林老师', role: 'teacher' }),
    account({ id: 2, name: 'zhou', nickname: '周老师', role: 'teacher' }),
    account({ id: 3, name: 'admin', nickname: '管理员', role: 'admin' }),
    account({ id: 4, name: 'frozen', nickname: '何老师', role: 'teacher', status: 'frozen' }),
    ...PUPILS.map((nickname, n) => account({ id: 11 + n, nickname, role: 'student' })),
  ]
}

/** A class of 林老师, with a lesson that is over. */
export function firstClass(): { classes: SchoolClass[]; lessons: Lesson[] } {
  const members = PUPILS.map((name, n) => ({
    id: 11 + n,
    name,
    stud_no: String(n + 1).padStart(2, '0'),
    joined_at: daysAgo(20),
    status: 'active' as const,
  }))
  const about = { name: '七年级(2)班 GIS', grade: '七年级', subject: '地理', teacher: 1 }
  const access = { status: 'active' as const, code: 'G7X3K9', pin: '246810' }
  const settings = { allow_peer_view: true, need_review: true }
  // The lesson is closed, so the class starts with none open and a new one can be started at once.
  const lesson: Lesson = {
    id: 200,
    class_id: 100,
    title: '认识等高线',
    objectives: '能分出山脊和山谷',
    task: '标出 3 条山脊',
    wf_preset: '',
    status: 'closed',
    allow_upload: false,
    opened_at: daysAgo(7),
    created_at: daysAgo(7),
  }
  return { classes: [{ id: 100, ...about, ...access, ...settings, members }], lessons: [lesson] }
}

const KINDS = ['等高线地形图', '三维地形', '剖面与通视', '土地利用', '地图制图', '课程包']
const STAGES = ['初中', '高中', '大学', '教师培训']
const TITLES = ['判读山地部位', '山脊与山谷', '河流的上中下游', '在哪里修水库', '盆地与平原']

/**
 * The id spreads the values without chance: 307 gives lon 104, lat 29, the second kind, the fourth
 * stage, 8 downloads and 2 views.
 */
function content(id: number, owner: number, title: string, days: number): Content {
  const place = { lon: 103 + (id % 9), lat: 27 + (id % 5) }
  return {
    id,
    owner,
    title,
    summary: '先看图，再回答三个问题。',
    tags: '等高线,导入',
    kind: KINDS[id % KINDS.length],
    stage: STAGES[id % STAGES.length],
    visibility: 'public',
    status: 'published',
    downloads: id % 23,
    views: id % 61,
    created_at: daysAgo(days),
    payload: place,
    cover: place,
    review: '',
    picked: false,
    score: null,
    comment: '',
  }
}

/** Shared lessons for more than one page of the list, one draft, and what pupils handed in. */
export function firstContents(): Content[] {
  // 15 lessons are more than the 12 of a default page. For n = 7 the title is the third one with
  // lesson number 2.
  const shared = Array.from({ length: 15 }, (_, n) => {
    const title = `${TITLES[n % TITLES.length]}（第 ${1 + Math.floor(n / TITLES.length)} 课时）`
    return content(300 + n, 2, title, 30 + n)
  })
  const draft: Content = { ...content(320, 2, '还没写完的一课', 1), status: 'draft' }
  // The first six pupils handed in. Four works are approved with scores from 90 down to 87, two
  // wait with no score, and the first two are picked.
  const works = PUPILS.slice(0, 6).map(
    (name, n): Content => ({
      ...content(400 + n, 11 + n, `认识等高线 - ${name}`, 7),
      kind: '地图制图',
      class_id: 100,
      lesson_id: 200,
      picked: n < 2,
      ...(n < 4
        ? { review: 'approved', score: 90 - n, comment: '山脊标得准' }
        : { review: 'pending' }),
    }),
  )
  return [...shared, draft, ...works]
}

export function firstNotes(): Note[] {
  const welcome = '这里会出现反馈的处理结果和平台通知。'
  // Both notes start unread, but only the welcome has popup set, so it alone pops up.
  const about = { owner: 1, read: false, created_at: daysAgo(1) }
  return [
    { id: 500, title: '欢迎', text: welcome, kind: 'notice', popup: true, ...about },
    { id: 501, title: '', text: '你反馈的问题已处理。', kind: 'reply', popup: false, ...about },
  ]
}
