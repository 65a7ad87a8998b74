import { keep, kept } from '../../core/basics/keep'
import { announce } from '../../core/joints/announce'
import { ownName } from '../../core/outside/edition'
import type { LandClass, LandUse, Parcel } from '../../core/state/records'
import { S } from '../../core/state/state'
import { toast } from '../../core/windows/messages'
import { selectOnMap } from '../../mapview/hand/tools'
import { lastingSteps, pushUndo } from '../../mapview/undo/history'
import type { HistoryPart } from '../../mapview/undo/undo-map'
import { requestView } from '../../mapview/view/frame'
import { presetClasses } from './classes'
import { type LandRecord, landText, merge, readLand } from './record'

const KEY = ownName('mireth_landuse.v1')
/** What could not be read, so that nothing is lost by the next change. */
const UNREAD_KEY = ownName('mireth_landuse.unread')

export const classOf = (id?: string): LandClass | undefined =>
  S.land.types.find((type) => type.id === id)

export const parcelsOf = (id: string): Parcel[] => S.land.items.filter(({ t }) => t === id)

/** The parcels that the map shows, in the order in which they were drawn. */
export const shownParcels = () => S.land.items.filter(({ t }) => classOf(t)?.on)

const refresh = () => {
  announce('land use')
  requestView()
}

let isKept = true

function save() {
  const wasKept = isKept
  isKept = keep(KEY, landText(S.land))
  if (wasKept && !isKept) toast('用地地块没能存到本机，关闭程序后会丢失', 4200, true)
}

/** A parcel that was changed stays selected, one that has gone doesn't. */
function keepSelected() {
  const { selObj } = S
  if (selObj?.kind !== 'land' || S.land.items.includes(selObj.ref as Parcel)) return
  const ref = S.land.items.find(({ id }) => id === (selObj.ref as Parcel).id)
  selectOnMap(ref && { ...selObj, ref })
}

export const noCorners = (): LandUse['pend'] => ({ pts: [], undone: [] })

/** Puts other classes and parcels in place, without an undo step. */
function put(record: Partial<LandRecord>) {
  Object.assign(S.land, record)
  if (S.land.active && !classOf(S.land.active))
    Object.assign(S.land, { active: undefined, pend: noCorners() })
  keepSelected()
  refresh()
}

/** Changes classes or parcels as one undo step. */
export function changeLand(record: Partial<LandRecord>) {
  pushUndo()
  put(record)
  save()
}

/** Hides a class, or shows it again. Answers what to tell the user. */
export function turnClass({ id, name, on }: LandClass): string {
  const turned = (type: LandClass) => (type.id === id ? { ...type, on: !on } : type)
  changeLand({ types: S.land.types.map(turned) })
  return `「${name}」${on ? '已隐藏' : '已显示'}`
}

const lists = ({ types, items }: LandRecord): LandRecord => ({ types, items })

export const landPart: HistoryPart = {
  take: () => lists(S.land),
  isEdited(value) {
    const { types, items } = value as LandRecord
    return types !== S.land.types || items !== S.land.items
  },
  put(value) {
    if (!landPart.isEdited(value)) return
    put(lists(value as LandRecord))
    save()
  },
}

/** Draws parcels of another class from now on, or none. A ring that was begun is dropped. */
export function drawClass(active?: string) {
  Object.assign(S.land, { active, pend: noCorners() })
  refresh()
}

/** Another window has changed the land use: here, too, and in all that undo brings back. */
function hearOthers({ key, newValue }: StorageEvent) {
  const theirs = key === KEY ? readLand(newValue) : undefined
  if (!theirs) return
  const before = lists(S.land)
  const steps = lastingSteps().map(({ map }) => map.parts.get(landPart) as LandRecord)
  for (const step of steps) {
    step.types = merge(step.types, before.types, theirs.types)
    step.items = merge(step.items, before.items, theirs.items)
  }
  put(theirs)
}

export function startLand() {
  const stored = kept(KEY)
  const record = readLand(stored)
  if (stored && !record) {
    keep(UNREAD_KEY, stored)
    toast('上次画的用地地块读不出来，原来的数据已另存在本机', 4200, true)
  }
  Object.assign(S.land, record ?? { types: presetClasses(), items: [] })
  window.addEventListener('storage', hearOthers)
}
