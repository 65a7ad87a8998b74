/*
 * Handles the works of a class: handing in, listing, reviewing, scoring and picking. Pupils hand
 * in to a class they belong to, and the class decides whether a work starts as pending. Lists pass
 * through `maySee`, which chooses the works, and then `asWork`, which chooses their fields.
 * Changes by a teacher first go through `ownClass`.
 */
import { classesOf, ownClass } from './classes'
import { byId, type Call, Refusal, type Routes, signedIn } from './route'
import { type Account, type Content, newId, type SchoolClass, type World } from './world'

/** A work as its class sees it: score and comment are for its maker and the teacher. */
export function asWork(world: World, work: Content, viewer: Account) {
  const { id, title, review, picked, score, comment, created_at } = work
  const owner_name = byId(world.accounts, work.owner).nickname
  const mayKnow = viewer.role !== 'student' || viewer.id === work.owner
  const about = { id, title, owner_name, review, picked, has_file: !!work.payload, created_at }
  return mayKnow ? { ...about, score, comment } : about
}

/** Whether somebody may look at a work: its maker, the teacher, and classmates once it's approved. */
export function maySee(world: World, work: Content, viewer: Account): boolean {
  if (viewer.id === work.owner || viewer.role === 'admin') return true
  // A work without a class finds none here, so for anyone but its maker or an admin this ends in
  // `NOT_FOUND`.
  const one = byId(world.classes, work.class_id!)
  if (one.teacher === viewer.id) return true
  const isMate = classesOf(world, viewer.id).includes(one)
  // An empty review belongs to classes that need no approval; pending and rejected works stay
  // hidden from classmates.
  return isMate && one.allow_peer_view && ['approved', ''].includes(work.review)
}

/** The class that a pupil hands a work in to. */
function classFor({ world, body }: Call, pupil: Account): SchoolClass {
  const one = classesOf(world, pupil.id).find(({ id }) => id === body.class_id)
  if (!one) throw new Refusal(403, 'NOT_MEMBER', '你不在这个班级里')
  const lesson = world.lessons.find(({ id }) => id === body.lesson_id)
  // Without a lesson the check is skipped. An id that matches no lesson is refused like a closed
  // one.
  if (body.lesson_id && (lesson?.status !== 'open' || !lesson.allow_upload)) {
    throw new Refusal(409, 'CLOSED', '老师已经关掉了这节课的作品上交')
  }
  return one
}

export function handIn(call: Call) {
  const { world, body } = call
  const pupil = signedIn(call)
  const one = classFor(call, pupil)
  const { title, summary = '', kind, payload, cover, class_id, lesson_id } = body
  const work = {
    title,
    summary,
    kind,
    payload,
    cover,
    class_id,
    lesson_id,
    owner: pupil.id,
    review: one.need_review ? 'pending' : '',
  } as const
  return { id: newId(world), ...work }
}

/** The work in the path, for the teacher of its class. */
function graded(call: Call): Content {
  const work = byId(call.world.contents, call.ids[0])
  // The number in the path is the work's, so the class has to be named.
  ownClass(call, work.class_id)
  return work
}

export const works: Routes = {
  'GET /classes/:id/works': (call) => {
    const { world, ids, query } = call
    const viewer = signedIn(call)
    if (viewer.role !== 'student') ownClass(call)
    // A missing parameter gives 0, which stands for all lessons.
    const lesson = Number(query.get('lesson'))
    const items = world.contents
      .filter(({ class_id, lesson_id }) => class_id === ids[0] && (!lesson || lesson_id === lesson))
      .filter((work) => maySee(world, work, viewer))
    return { items: items.map((work) => asWork(world, work, viewer)) }
  },

  'POST /classes/:id/review': (call) => {
    const { id } = ownClass(call)
    const { ids, action } = call.body
    // Ids from other classes are dropped silently, so the count can be smaller than the list sent.
    const chosen = call.world.contents.filter(
      (work) => work.class_id === id && ids.includes(work.id),
    )
    // Any action other than `approve` rejects.
    for (const work of chosen) work.review = action === 'approve' ? 'approved' : 'rejected'
    return { count: chosen.length }
  },

  'POST /contents/:id/score': (call) => {
    const work = graded(call)
    const { score, comment } = call.body
    // Null takes a score back; 0 and 100 pass, while 95.5, 101 and the text "95" are refused.
    const isScore = score === null || (Number.isInteger(score) && score >= 0 && score <= 100)
    if (!isScore) throw new Refusal(400, 'BAD_SCORE', '分数要在 0 到 100 之间')
    Object.assign(work, { score, comment })
    return asWork(call.world, work, signedIn(call))
  },

  'POST /contents/:id/pick': (call) => {
    const work = graded(call)
    work.picked = call.body.picked
    return asWork(call.world, work, signedIn(call))
  },
}
