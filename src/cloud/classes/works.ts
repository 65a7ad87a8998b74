import { askList, askNamed, askServer } from '../../core/outside/server'
import { strangeAnswer } from '../../core/outside/server-answers'
import { reason, toast } from '../../core/windows/messages'
import { forgetCovers } from '../panels/covers'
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
  try {
    const body = { ids, action }
    const answer = await askServer<{ count: number }>(`/classes/${open.id}/review`, { body })
    const isDone = ({ id, review }: Work) => ids.includes(id) && review === REVIEWED[action]
    const count = answer.count ?? (await askWorks(open.id)).filter(isDone).length
    if (!count) throw strangeAnswer()
    toast(`${action === 'reject' ? '已退回' : '已通过'} ${count} 份作品`, 3000)
    wall.chosen.clear()
    await refresh()
  } catch (error) {
    toast(reason(error), 3200, true)
  }
}

/** Changes one work; false, with a message, when that failed. */
async function change({ id }: Work, what: string, body: unknown): Promise<boolean> {
  const own = wall
  try {
    const answer = await askNamed<Work>(`/contents/${id}/${what}`, 'id', { body })
    if (wall !== own) return true
    own.works = own.works?.map((work) => (work.id === id ? { ...work, ...answer } : work))
    changed()
    refresh()
    return true
  } catch (error) {
    toast(reason(error), 3000, true)
    return false
  }
}

export const toggleStar = (work: Work) => change(work, 'pick', { picked: !work.picked })

export const saveScore = (work: Work, score: number | null, comment: string) =>
  change(work, 'score', { score, comment })

export function startWorks() {
  loads.push(loadWorks)
  whenUserLeaves(() => {
    wall = newWall()
  })
}
