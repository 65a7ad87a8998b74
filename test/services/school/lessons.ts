/*
 * Runs the lessons of a class, from start to project file to what a pupil sees today. Teachers'
 * calls are checked through ownClass, pupils' by their membership in classesOf. A lesson is
 * current while its status is open, and startLesson refuses a second one until the first is
 * closed.
 */
import { classesOf, forPupil, ownClass, workCounts } from './classes'
import { byId, type Call, pick, Refusal, type Routes, signedIn } from './route'
import { timeOf } from './values'
import { asWork } from './works'
import { type Lesson, newId, type World } from './world'

function asLesson(world: World, lesson: Lesson) {
  // The project can be a large file, so only its name goes into the record; the payload has its
  // own route.
  const { project, class_id: _class, ...record } = lesson
  const works = world.contents.filter(({ lesson_id }) => lesson_id === lesson.id)
  return { ...record, ...workCounts(works), project_file: project?.name ?? '' }
}

/** The lesson in the path, for the teacher of its class. */
function ownLesson(call: Call): Lesson {
  const lesson = byId(call.world.lessons, call.ids[0])
  // Called for its refusal alone; the class it returns is not needed.
  ownClass(call, lesson.class_id)
  return lesson
}

const openLesson = ({ lessons }: World, id: number) =>
  lessons.find(({ class_id, status }) => class_id === id && status === 'open')

function startLesson(call: Call) {
  const { world, body } = call
  const { id: class_id } = ownClass(call)
  if (openLesson(world, class_id))
    throw new Refusal(409, 'LESSON_OPEN', '还有一节课没结束，先结束它')
  const { title, objectives = '', task = '', wf_preset = '' } = body
  const times = { opened_at: timeOf(), created_at: timeOf() }
  const about = { title, objectives, task, wf_preset, ...times }
  const lesson: Lesson = {
    id: newId(world),
    class_id,
    status: 'open',
    allow_upload: true,
    ...about,
  }
  world.lessons.unshift(lesson)
  return { lesson: asLesson(world, lesson) }
}

export const lessons: Routes = {
  'GET /classes/:id/lessons': (call) => {
    const { id } = ownClass(call)
    const own = call.world.lessons.filter(({ class_id }) => class_id === id)
    return { items: own.map((lesson) => asLesson(call.world, lesson)) }
  },

  'POST /classes/:id/lessons': startLesson,

  'PATCH /lessons/:id': (call) => {
    Object.assign(ownLesson(call), pick<Lesson>(call.body, 'allow_upload', 'status'))
  },

  'POST /lessons/:id/project': (call) => {
    const { name, payload } = call.body
    ownLesson(call).project = { name, payload }
  },

  'GET /lessons/:id/project': (call) => {
    const lesson = byId(call.world.lessons, call.ids[0])
    const isPupil = classesOf(call.world, signedIn(call).id).some(
      ({ id }) => id === lesson.class_id,
    )
    // Members of the class may fetch the project. Everybody else has to pass as its teacher or an
    // admin, or ownLesson throws.
    if (!isPupil) ownLesson(call)
    return lesson.project ?? {}
  },

  'GET /student/today': (call) => {
    const pupil = signedIn(call)
    const { world } = call
    const items = classesOf(world, pupil.id).map((one) => {
      const lesson = openLesson(world, one.id)
      // With no open lesson, undefined is compared, which matches works that belong to no lesson.
      // That is why my_works is emptied below in that case.
      const own = world.contents.filter(
        ({ owner, lesson_id }) => owner === pupil.id && lesson_id === lesson?.id,
      )
      return {
        class: forPupil(world, one),
        lesson: lesson ? asLesson(world, lesson) : null,
        my_works: lesson ? own.map((work) => asWork(world, work, pupil)) : [],
      }
    })
    return { items }
  },
}
