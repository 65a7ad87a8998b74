import { S } from '../../core/state/state'
import { modelsLeftOut } from '../../embeds/models/own-models'
import { borderSets } from '../../geodata/borders/sets'
import { mediaLeftOut } from '../../objects/media/record'
import { nameSome } from '../../present/courseware/left-out'

/** Names what stays on this computer when the workspace is sent; empty when all of it goes along. */
export function leftHere(): string {
  const lacking = [
    ...(S.land.items.length ? [{ name: '用地' }] : []),
    ...(borderSets.length ? [{ name: '边界' }] : []),
    ...mediaLeftOut(),
    ...modelsLeftOut(),
  ]
  return lacking.length ? nameSome(lacking) : ''
}
