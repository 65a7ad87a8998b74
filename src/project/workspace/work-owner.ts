import { announce, on } from '../../core/joints/announce'
import { carriesLesson } from '../../core/outside/courseware'
import { user } from '../../core/outside/server'
import { isPupil, type User } from '../../core/outside/user'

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

/**
 * What a pupil left unsaved isn't there for the next one. Without network the open work tells who it is.
 */
export const maySeeWorkOf = (owner?: Owner) =>
  owner === undefined || owner === (user()?.id ?? workOwner)

/** Another workspace is open, perhaps one that somebody had before. */
export function noteWorkOf(owner?: Owner) {
  const before = workOwner
  workOwner = ownerWith(owner, user())
  if (typeof before === 'number' && workOwner !== before) announce('pupil gone')
}

export function startWorkOwner() {
  on('user', () => {
    workOwner = ownerWith(workOwner, user())
  })
}
