import { user } from '../../core/outside/server'
import { isPupil } from '../../core/outside/user'
import { wfApply, wfRestore } from '../../tutor/workflow/apply'
import { whenUserLeaves } from '../panels/owner'
import { askToday, startHandingIn } from './hand-in'
import { known } from './known'
import type { Lesson, SchoolClass, Work } from './records'
import { loads } from './refresh'
import { askWorks } from './works'

/** What a pupil's class does now. */
interface Today {
  /** The lesson that goes on; `null` for none, missing until that is known. */
  lesson?: Lesson | null
  /** What the pupil has handed in for it. */
  own: Work[]
  /** Approved works of the class, where pupils may see them. */
  mates: Work[]
}

const nothing = (): Today => ({ lesson: undefined, own: [], mates: [] })

export let today = nothing()

export const myClass = (): SchoolClass | undefined => known.classes[0]

/** Classmates' works that are shown. */
const MATES = 24

/** The workflow that the workbench was trimmed to, and for which lesson. */
let trimmed = ''

/** Whether the workbench is trimmed for a lesson, which may end. */
export const isTrimmed = () => !!trimmed

/** Trims the workbench once to what the lesson needs; the pupil may change that. */
function followWorkflow(lesson?: Lesson | null) {
  const wish = lesson?.wf_preset ? `${lesson.id}:${lesson.wf_preset}` : ''
  if (wish === trimmed) return
  trimmed = wish
  if (wish) wfApply(lesson!.wf_preset, { silent: true })
  else wfRestore()
}

/** Own works as the stage and the lists need them: the server tells less of them. */
const asOwn = (work: Work): Work => ({ has_file: true, owner_name: user()?.nickname, ...work })

async function loadMates({ id, allow_peer_view }: SchoolClass): Promise<Work[]> {
  if (!allow_peer_view) return []
  return (await askWorks(id)).filter(({ review }) => review === 'approved').slice(0, MATES)
}

/** Asks what the pupil's class does now. */
async function loadToday(classes: Promise<SchoolClass[]>) {
  const one = isPupil(user()) && (await classes)[0]
  if (!one) return undefined
  const [items, mates] = await Promise.all([askToday(), loadMates(one).catch(() => today.mates)])
  return () => {
    const entry = items.find((item) => item.class.id === one.id)
    today = { lesson: entry?.lesson ?? null, own: (entry?.my_works ?? []).map(asOwn), mates }
    followWorkflow(today.lesson)
  }
}

export function startToday() {
  startHandingIn()
  loads.push(loadToday)
  whenUserLeaves(() => {
    today = nothing()
    followWorkflow()
  })
}
