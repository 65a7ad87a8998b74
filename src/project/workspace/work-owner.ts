import { announce, on } from '../../core/joints/announce'
import { carriesLesson } from '../../core/outside/courseware'
import { user } from '../../core/outside/server'
import { isPupil, type User } from '../../core/outside/user'

/*
 * Pupils share computers. This file says whose the workspace is; `dialogs/next-pupil.ts` empties it, after
 * a question, before another pupil is signed in, and what a pupil left unsaved in closed windows the
 * library shows to that pupil alone.
 */

/** A pupil by the number of the account, never by name, or any teacher. */
export type Owner = number | 'teacher'

/** Whose the workspace is; nobody's until somebody is signed in over it. */
export let workOwner: Owner | undefined

/** Work stays a pupil's or a teacher's, whoever comes after; but what a teacher goes on with is a teacher's. */
function ownerWith(owner: Owner | undefined, who: User | undefined): Owner | undefined {
  // A lesson that came with the document is there for everybody.
  if (!who || carriesLesson()) return owner
  return isPupil(who) ? (owner ?? who.id) : 'teacher'
}

/** Another workspace is open, perhaps one that somebody had before. */
export function noteWorkOf(owner?: Owner) {
  const before = workOwner
  workOwner = ownerWith(owner, user())
  if (typeof before === 'number' && workOwner !== before) announce('pupil gone')
}

/** The pupil whose work is saved here, if it is a pupil's. Without network the open work tells who it is. */
export function savingPupil(): number | undefined {
  const who = user()
  if (who) return isPupil(who) ? who.id : undefined
  return typeof workOwner === 'number' ? workOwner : undefined
}

/** What bears no number is for everybody, what a pupil made for nobody else but teachers. */
export const maySeeWorkOf = (pupil?: number) =>
  pupil === undefined || pupil === savingPupil() || (!!user() && !isPupil(user()))

/** What the names of a pupil's projects end with; those of all others have no mark. */
export const ownerMark = (pupil = savingPupil()) => (pupil === undefined ? '' : `~${pupil}`)

/** Whether a project, by its name in the library, belongs to whoever saves here: to teachers all do. */
export const isOwnProject = (id: string) => id.endsWith(ownerMark())

/** The name of what a pupil makes of one version of a project, such as of a class project. */
export const ownVersion = (id: string, ts: number) => `${id}@${ts}${ownerMark()}`

export function startWorkOwner() {
  on('user', () => {
    workOwner = ownerWith(workOwner, user())
  })
}
