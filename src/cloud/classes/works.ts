import { askList } from '../../core/outside/server'
import { askChange, hasValues } from '../../core/outside/server-changes'
import { toast } from '../../core/windows/messages'
import { forgetCovers } from '../panels/covers'
import { askAside } from '../panels/forms'
import { whenUserLeaves } from '../panels/owner'
import { changed, known, setKnown } from './known'
import type { Lesson, Work } from './records'
import { loads, refresh } from './refresh'

export type WorkFilter = 'all' | 'pending' | 'picked'

/** The works that the teacher looks at. */
interface Wall {
  /** Missing for those of the whole class. */
  lesson?: Lesson
  /** Missing until they are known. */
  works?: Work[]
  filter: WorkFilter
  /** Numbers of the works that are ticked. */
  chosen: Set<number>
}

const newWall = (lesson?: Lesson): Wall => ({ lesson, filter: 'all', chosen: new Set() })

export let wall = newWall()

const FITS: Record<WorkFilter, (work: Work) => boolean> = {
  all: () => true,
  pending: ({ review }) => review === 'pending',
  picked: ({ picked }) => !!picked,
}

export const worksBy = (filter: WorkFilter) => (wall.works ?? []).filter(FITS[filter])

/** Works keep their places while somebody looks at them; new ones come behind. */
function inPlace(works: Work[], before: Work[] = []): Work[] {
  const places = new Map(before.map(({ id }, place) => [id, place]))
  const placeOf = ({ id }: Work) => places.get(id) ?? before.length
  return [...works].sort((one, other) => placeOf(one) - placeOf(other))
}

/** Works of a class, or of one of its lessons. */
export async function askWorks(id: number, lesson?: Lesson): Promise<Work[]> {
  const query = lesson ? `?lesson=${lesson.id}` : ''
  return (await askList<{ items: Work[] }>(`/classes/${id}/works${query}`, 'items')).items
}

async function loadWorks() {
  const [own, id] = [wall, known.open?.id]
  if (known.view !== 'wall' || !id) return undefined
  const items = await askWorks(id, own.lesson)
  return () => {
    own.works = inPlace(items, own.works)
  }
}

/** Shows what was handed in for a lesson, or for all of them. */
export function openWall(lesson?: Lesson) {
  // Works that were handed in again have another picture.
  forgetCovers()
  wall = newWall(lesson)
  setKnown({ view: 'wall' })
  return refresh()
}

export function leaveWall() {
  wall = newWall()
  if (known.view === 'wall') setKnown({ view: known.open ? 'detail' : 'list' })
}

export function choose(ids: number[], isChosen = true) {
  for (const id of ids) {
    if (isChosen) wall.chosen.add(id)
    else wall.chosen.delete(id)
  }
  changed()
}

export function filterWorks(filter: WorkFilter) {
  wall.filter = filter
  changed()
}

const REVIEWED = { approve: 'approved', reject: 'rejected' }

/** Approves the ticked works, or gives them back. */
export async function review(action: 'approve' | 'reject') {
  const ids = [...wall.chosen]
  const { open } = known
  if (!ids.length || !open) return
  await askAside(async () => {
    const body = { ids, action }
    const { count } = await askChange<{ count: number }>(
      `/classes/${open.id}/review`,
      { body },
      {
        isMade: (told) => !!told.count,
        async look() {
          const chosen = (await askWorks(open.id)).filter(({ id }) => ids.includes(id))
          const isDone = chosen.every(({ review }) => review === REVIEWED[action])
          return { count: isDone ? chosen.length : 0 }
        },
        isMute: true,
      },
    )
    toast(`${action === 'reject' ? '已退回' : '已通过'} ${count} 份作品`, 3000)
    wall.chosen.clear()
    refresh()
  })
}

/** Where the server lists a work. */
export interface WorkPlace {
  id: number
  ofClass: number
  lesson?: Lesson
}

export const placeOf = ({ id }: Work): WorkPlace => ({
  id,
  ofClass: known.open!.id,
  lesson: wall.lesson,
})

async function askWork({ id, ofClass, lesson }: WorkPlace): Promise<Work> {
  const work = (await askWorks(ofClass, lesson)).find((one) => one.id === id)
  if (!work) throw new Error('这份作品已经不在了')
  return work
}

/** Changes a work; `isAs` tells whether it is as wanted. */
async function change(
  place: WorkPlace,
  what: string,
  body: object,
  isAs: (work: Partial<Work>) => boolean,
) {
  const { id } = place
  const answer = await askChange<Work>(
    `/contents/${id}/${what}`,
    { body },
    { isMade: (work) => work.id === id && isAs(work), look: () => askWork(place) },
  )
  wall.works = wall.works?.map((work) => (work.id === id ? { ...work, ...answer } : work))
  changed()
  refresh()
}

export function toggleStar(work: Work) {
  const body = { picked: !work.picked }
  askAside(() => change(placeOf(work), 'pick', body, (now) => hasValues(now, body)))
}

/** Score and comment as somebody wants them; what is missing stays as it is. */
export type Mark = Partial<Pick<Required<Work>, 'score' | 'comment'>>

const markOf = ({ score, comment }: Partial<Work>) => ({
  score: score ?? null,
  comment: (comment ?? '').trim(),
})

/** Whether a work has been marked so. */
export const hasMark = (work: Partial<Work>, mark: Mark) =>
  hasValues(markOf(work), markOf({ ...work, ...mark }))

/**
 * Saves score and comment, and answers them. The server takes them together, and another computer may have
 * given one of them.
 */
export async function saveMark(place: WorkPlace, mark: Mark) {
  const body = markOf({ ...(await askWork(place)), ...mark })
  await change(place, 'score', body, (now) => hasMark(now, body))
  return body
}

export function startWorks() {
  loads.push(loadWorks)
  whenUserLeaves(() => {
    wall = newWall()
  })
}
