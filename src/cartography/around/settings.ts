import { clamp } from '../../core/basics/numbers'
import { putSettings } from '../../core/input/panels'
import { user } from '../../core/outside/server'
import { isPupil } from '../../core/outside/user'
import type { MapFx } from '../../core/state/records'
import { type Layer, S } from '../../core/state/state'
import type { HistoryPart } from '../../mapview/undo/undo-map'
import { autoMapTitle } from '../../mapview/view/map-name'
import { viewLayer } from '../../mapview/view/view'

/** What stands on the sheet around the map, with the names that the user knows it by. */
export const FX_NAMES = {
  title: '图名',
  north: '指北针',
  scale: '比例尺',
  legend: '图例',
  credit: '制图人',
}

export type FxKey = keyof typeof FX_NAMES

/** Names the terrain that a typed title belongs to. */
function mapTitleKey(dem = viewLayer()?.dem): string {
  return dem ? `${dem.name}#${dem.cols}x${dem.rows}` : ''
}

/**
 * The settings, whole: what is missing starts as the program does. Callers write into the answer and
 * do so within `editSheet`.
 */
export function mapFx(): MapFx {
  const unmoved = { dx: 0, dy: 0 }
  const { title, north, scale, legend, credit, texts, titles, rows } = S.mapFx ?? {}
  S.mapFx = {
    title: { ...unmoved, ...title },
    north: { ...unmoved, style: 0, size: 1, ...north },
    scale: { ...unmoved, k: 1, ...scale },
    legend: { ...unmoved, ...legend },
    credit: { ...unmoved, ...credit },
    texts: texts ?? {},
    titles: titles ?? {},
    rows: rows ?? {},
  }
  return S.mapFx as MapFx
}

/** Every undo step keeps the settings. */
export const sheetPart: HistoryPart = {
  take: () => structuredClone(mapFx()),
  isEdited: (fx) => JSON.stringify(fx) !== JSON.stringify(mapFx()),
  put(fx) {
    S.mapFx = structuredClone(fx as MapFx)
  },
}

/** A factor of a size, which old or damaged projects may lack. */
export const factor = (value: number) => clamp(value || 1, 0.5, 3)

export const typedTitle = () => mapFx().titles[mapTitleKey()] ?? ''

export const mapTitle = () => typedTitle().trim() || autoMapTitle()

/** Gives the map shown a title of the user's; an empty one brings back the automatic one. */
export function setMapTitleUser(text: string) {
  mapFx().titles[mapTitleKey()] = text
}

/** Who is signed in. */
function defaultMapAuthor(): string {
  const { nickname, school } = user() ?? {}
  return nickname?.trim() || school?.trim() || ''
}

export const typedAuthor = () => S.settings.mapAuthor

export const mapAuthor = () => typedAuthor() || defaultMapAuthor()

/** The name that goes along with the maps: a pupil's own where none is typed, whoever opens them. */
export const savedAuthor = () => typedAuthor() || (isPupil(user()) ? defaultMapAuthor() : '')

export function setMapAuthor(text: string) {
  putSettings({ mapAuthor: text.trim() })
}

/** Terrain that was cut out of another one keeps the typed title. */
export function carryTitle({ dem, _original }: Layer) {
  if (!dem || !_original || dem === _original) return
  const { titles } = mapFx()
  const title = titles[mapTitleKey(_original)]
  if (title) titles[mapTitleKey(dem)] ??= title
}
