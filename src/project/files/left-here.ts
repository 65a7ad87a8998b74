import { on } from '../../core/joints/announce'
import { S } from '../../core/state/state'
import { modelsLeftOut } from '../../embeds/models/own-models'
import { borderSets } from '../../geodata/borders/sets'
import { shortName } from '../../objects/media/card'
import { mediaLeftOut } from '../../objects/media/record'

/** More names than this don't fit a line. */
const MOST_NAMED = 3
const LONGEST_NAME = 24

/** Names what stays on this computer when the workspace goes elsewhere; empty when all of it goes along. */
export function leftHere(): string {
  const lacking: { name?: string }[] = [
    ...(S.land.items.length ? [{ name: '用地' }] : []),
    ...(borderSets.length ? [{ name: '边界' }] : []),
    ...mediaLeftOut(),
    ...modelsLeftOut(),
  ]
  if (!lacking.length) return ''
  const named = lacking.slice(0, MOST_NAMED).map(({ name = '' }) => shortName(name, LONGEST_NAME))
  const more = lacking.length > MOST_NAMED ? `等 ${lacking.length} 项` : ''
  return `「${named.join('」「')}」${more}`
}

/** What the user has been told of the open project. */
let told = ''

/** Says after a save what the file lacks, unless the user has heard it. */
export function tellLeftHere(): string {
  const left = leftHere()
  const isNew = left !== told
  told = left
  return left && isNew ? `。${left}只在这台电脑上，没有装进去` : ''
}

export const startLeftHere = () =>
  on('opened', () => {
    told = ''
  })
