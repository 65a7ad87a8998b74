/*
 * Keeps classes: their members, roster, join code and PIN, and the figures a teacher sees. Routes
 * for one class go through ownClass, which lets in its teacher or an admin. Answers are built by
 * forTeacher, and forPupil cuts that down for pupils. Figures are not stored but counted anew from
 * the lessons and contents that carry the id of the class, so changes need no bookkeeping.
 */
import { byId, type Call, Download, pick, Refusal, type Routes, signedIn, teaching } from './route'
import { randomCode } from './values'
import { type Content, newId, type SchoolClass, type World } from './world'

/**
 * I, O, 0 and 1 are left out, as they are easily mixed up when a code is copied by hand.
 */
const LETTERS = 'ABCDEFGHJKLMNPQRSTUVWXYZ23456789'
const newCode = () => randomCode(6, LETTERS)

/**
 * Removed pupils stay in members with the status left, so whoever counts or lists a class has to
 * filter them out.
 */
const present = ({ members }: SchoolClass) => members.filter(({ status }) => status !== 'left')

/** The class of the path, for its teacher. */
export function ownClass(call: Call, id = call.ids[0]): SchoolClass {
  // An admin passes for any class. The id can be given by the caller, as for a lesson, whose path
  // holds no class id.
  const { id: own, role } = teaching(call)
  const found = byId(call.world.classes, id)
  if (found.teacher !== own && role !== 'admin')
    throw new Refusal(403, 'NOT_OWNER', '这不是你的班级')
  return found
}

/**
 * Compares by name alone. With A, B, C on the roster and A, D in the class, total is 3, joined 1,
 * missing B and C, extra D.
 */
function rosterStat({ roster, members }: SchoolClass) {
  if (!roster) return undefined
  const joined = members.filter(({ status }) => status !== 'left').map(({ name }) => name)
  const names = roster.map(({ name }) => name)
  const missing = names.filter((name) => !joined.includes(name))
  const extra = joined.filter((name) => !names.includes(name))
  return { total: names.length, joined: names.length - missing.length, missing, extra }
}

const countOf = (works: Content[], fits: (work: Content) => boolean) => works.filter(fits).length

export const workCounts = (works: Content[]) => ({
  works: works.length,
  pending: countOf(works, ({ review }) => review === 'pending'),
  picked: countOf(works, ({ picked }) => picked),
})

/**
 * For the class and works that people.ts makes, this gives 8 students, 1 lesson, 6 works, 2
 * pending, 2 picked, no open lesson and 0 left.
 */
function statOf({ lessons, contents }: World, one: SchoolClass) {
  const own = lessons.filter(({ class_id }) => class_id === one.id)
  const works = contents.filter(({ class_id }) => class_id === one.id)
  const times = [...own, ...works].map(({ created_at }) => created_at)
  return {
    students: present(one).length,
    lessons: own.length,
    ...workCounts(works),
    open: own.find(({ status }) => status === 'open')?.title ?? '',
    left: one.members.length - present(one).length,
    last: times.sort().at(-1) ?? '',
  }
}

/** A class as its teacher sees it. */
function forTeacher(world: World, one: SchoolClass) {
  // The lists of members and roster are dropped here; the route for members adds its list itself.
  const { members: _members, roster: _roster, teacher, ...record } = one
  const teacher_name = byId(world.accounts, teacher).nickname
  const figures = { stat: statOf(world, one), roster_stat: rosterStat(one) }
  return { ...record, teacher_name, count: present(one).length, ...figures }
}

/** Pupils get neither codes nor figures. */
export function forPupil(world: World, one: SchoolClass) {
  // roster_stat has to go as well as the codes, since it holds the names of classmates who are
  // missing or extra.
  const {
    code: _code,
    pin: _pin,
    stat: _stat,
    roster_stat: _roster,
    ...record
  } = forTeacher(world, one)
  return record
}

export const classesOf = ({ classes }: World, pupil: number) =>
  classes.filter((one) => present(one).some(({ id }) => id === pupil))

/** Runs a change of the class in the path, and answers what it became. */
const changing = (change: (one: SchoolClass, call: Call) => void) => (call: Call) => {
  // ownClass refuses before anything is changed, and the answer is built after the change, so it
  // shows the new PIN, code or settings.
  const one = ownClass(call)
  change(one, call)
  return { class: forTeacher(call.world, one) }
}

function table(world: World, one: SchoolClass): string {
  const works = world.contents.filter(({ class_id }) => class_id === one.id)
  const rows = one.members.map(({ id, name, stud_no, status }) => {
    const own = works.filter(({ owner }) => owner === id)
    // Only null means not marked yet. A score of 0 stays in the table.
    const scores = own.map(({ score }) => score).filter((score) => score !== null)
    return [name, stud_no, status === 'left' ? '已移出' : '在班', own.length, scores.join(' ')]
  })
  return ['姓名,学号,状态,作品数,分数', ...rows.map((row) => row.join(','))].join('\r\n')
}

export const classes: Routes = {
  'GET /classes/mine': (call) => {
    const { id, role } = signedIn(call)
    const { world } = call
    if (role === 'student')
      return { classes: classesOf(world, id).map((one) => forPupil(world, one)) }
    // This goes by the teacher of the class alone, so an admin too gets just the classes they
    // teach.
    const own = world.classes.filter(({ teacher }) => teacher === id)
    return { classes: own.map((one) => forTeacher(world, one)) }
  },

  'POST /classes': (call) => {
    const { name, grade = '', subject = '' } = call.body
    if (!name) throw new Refusal(400, 'NO_NAME', '给班级起个名字')
    const one: SchoolClass = {
      id: newId(call.world),
      name,
      grade,
      subject,
      teacher: teaching(call).id,
      status: 'active',
      code: newCode(),
      pin: randomCode(6),
      members: [],
      allow_peer_view: false,
      need_review: true,
    }
    call.world.classes.push(one)
    return { class: forTeacher(call.world, one) }
  },

  'GET /classes/:id': changing(() => {}),
  'PATCH /classes/:id': changing((one, { body }) => {
    Object.assign(one, pick<SchoolClass>(body, 'status', 'allow_peer_view', 'need_review'))
  }),
  'POST /classes/:id/pin': changing((one) => {
    one.pin = randomCode(6)
  }),
  'POST /classes/:id/code': changing((one) => {
    one.code = newCode()
  }),

  'DELETE /classes/:id': (call) => {
    const { world } = call
    const { id } = ownClass(call)
    // Lessons and contents point to the class by id and must go with it. The accounts of its
    // pupils stay.
    world.classes = world.classes.filter((one) => one.id !== id)
    world.lessons = world.lessons.filter(({ class_id }) => class_id !== id)
    world.contents = world.contents.filter(({ class_id }) => class_id !== id)
  },

  'GET /classes/:id/members': (call) => {
    const one = ownClass(call)
    return { items: one.members, class: forTeacher(call.world, one) }
  },

  'PATCH /classes/:id/members/:id': (call) => {
    const member = byId(ownClass(call).members, call.ids[1])
    const account = byId(call.world.accounts, member.id)
    Object.assign(member, pick(call.body, 'name', 'status'))
    // Runs after the member has been changed, so that the nickname follows the new name.
    Object.assign(account, { nickname: member.name })
    // Undoes the freeze that removal puts on the account. Without it a pupil taken back could not
    // start a session.
    if (call.body.status === 'active') account.status = 'active'
  },

  'DELETE /classes/:id/members/:id': (call) => {
    const member = byId(ownClass(call).members, call.ids[1])
    // The member is marked, not deleted: works keep their owner, the export still lists the pupil,
    // and joinClass can refuse a return.
    member.status = 'left'
    byId(call.world.accounts, member.id).status = 'frozen'
  },

  'POST /classes/:id/roster': (call) => {
    const one = ownClass(call)
    one.roster = call.body.names
    return { total: one.roster!.length, roster: rosterStat(one) }
  },

  'GET /classes/:id/export.csv': (call) => {
    // The byte order mark at the start tells spreadsheet programs that the text is UTF-8, so
    // Chinese names are read correctly.
    const text = `\ufeff${table(call.world, ownClass(call))}`
    return new Download('text/csv; charset=utf-8', Buffer.from(text))
  },
}
