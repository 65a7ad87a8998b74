import { mapAuthor, mapFx } from '../../cartography/around/settings'
import { fieldsWith, pickFields } from '../../core/state/layer-fields'
import { isMadeOf, OF_ALL_MAPS } from '../../core/state/settings'
import { type Layer, S } from '../../core/state/state'
import { borderSets } from '../../geodata/borders/sets'
import { slideBgOf } from '../records/backgrounds'
import { copyOf } from '../records/copies'
import { LESSON, type Page, type PageState } from '../records/state'

/*
 * A card's picture is old when all that can be seen of its page has changed since; closed pages are then
 * drawn on an easel of their own. What a map shows beside its layers must be named here.
 */

/** All that can be seen of a page, as a record. Two pages with the same one look the same. */
export type Sight = unknown

/** Terrain and features are replaced whole, so a number says which they are, and keeps none of them. */
const numbers = new WeakMap<object, number>()
let last = 0

function numberOf(heavy: unknown): number {
  if (typeof heavy !== 'object' || !heavy) return 0
  const number = numbers.get(heavy) ?? ++last
  numbers.set(heavy, number)
  return number
}

const SHARED = fieldsWith('shared')
/** In which cells drawings lie changes with the size of the stage, too. */
const DRAWN = [...fieldsWith('copied'), ...fieldsWith('edited')].filter((name) => name !== 'ground')

const layerSight = (layer: Layer) => ({
  ...pickFields(layer, DRAWN),
  terrain: SHARED.map((name) => numberOf(layer[name])),
  moved: layer.dem?.moved,
  isSightAsked: !!layer.losClosed,
})

/** Where a map is looked at: in thousandths of its width, whatever size the stage has. */
function placeSight({ view, view3d, cam3d }: PageState) {
  if (view3d || !view) return cam3d
  const scale = view.k / (view.w || 1)
  return [view.x * scale * 1000, view.y * scale * 1000, Math.log(scale) * 1000].map(Math.round)
}

function mapSight(page: PageState) {
  const { env } = page
  if (slideBgOf(page) === 'blank') return undefined
  const layers = env?.layers.map(layerSight)
  return { layers, current: env?.cur, place: placeSight(page) }
}

function stateSight(page: PageState): object {
  const { env, view, finished, cam3d, params, thumb, thumbV, __thumbAt, deco, ...fields } = page
  const objects = deco.map((object) => (object.type === 'page' ? stateSight(object) : object))
  return { ...fields, objects, map: mapSight(page) }
}

/** The settings of all maps. The others are about the sheet around finished ones. */
const OF_MAPS = OF_ALL_MAPS.filter((id) => !isMadeOf([id], 'sheet'))

/** What maps show on every page. */
const commonSight = () => ({
  settings: pickFields(S.settings, OF_MAPS),
  shared: [S.land.types, S.land.items, borderSets].map(numberOf),
})

/** What stands around every finished map. */
const aroundSight = () => ({
  settings: S.settings,
  sheet: mapFx(),
  author: mapAuthor(),
})

/** What can be seen of a page of the deck now: `before` itself when that is still the same. */
export function sightOf(page: Page, before?: Sight): Sight {
  const { title, hidden, transition, autoSec, rehearseSec, layout, ...seen } = page
  const { footerCfg, showNum, slides } = LESSON
  const hasNumber = footerCfg?.on || showNum || page.showNum
  const number = hasNumber && { footerCfg, at: slides.indexOf(page), all: slides.length }
  const isMap = slideBgOf(page) === 'map'
  const common = isMap && commonSight()
  const around = isMap && !!page.finished && aroundSight()
  return copyOf({ ...stateSight({ title: '', ...seen }), number, common, around }, before)
}
