import { $ } from '../core/element'

/** Controls whose values are part of an undo step. The first five shape the contours themselves. */
const GEOMETRY = ['ctInterval', 'ctBase', 'ctTop', 'workRes', 'ctSmooth']
const DRAWING = ['ctWidth', 'ctColor', 'ctIndex', 'ctFill', 'ctLabels', 'baseOpacity']
const BASEMAP = ['bmStyle', 'bmLabelOn', 'bmRoadOn']

export const UNDO_CONTROLS = [...GEOMETRY, ...DRAWING, ...BASEMAP]

/** What each control of the panel shows; controls that the page lacks are left out. */
export type Parameters = Record<string, string | boolean>

export function paramsNow(): Parameters {
  const values: Parameters = {}
  for (const id of UNDO_CONTROLS) {
    const control = $<HTMLInputElement>(id)
    if (control) values[id] = control.type === 'checkbox' ? control.checked : control.value
  }
  return values
}

export function sameParams(a: Parameters, b: Parameters): boolean {
  return UNDO_CONTROLS.every((id) => a[id] === b[id])
}

/** What a change of parameters asks of the map. */
export interface Changed {
  geometry: boolean
  basemap: boolean
}

/** Writes values into the panel without running its change handlers. */
export function writeParams(values: Parameters): Changed {
  const now = paramsNow()
  const changed = UNDO_CONTROLS.filter((id) => id in now && id in values && now[id] !== values[id])
  for (const id of changed) {
    const control = $<HTMLInputElement>(id)
    const value = values[id]
    if (typeof value === 'boolean') control.checked = value
    else control.value = value
  }
  const touches = (group: string[]) => changed.some((id) => group.includes(id))
  return { geometry: touches(GEOMETRY), basemap: touches(BASEMAP) }
}
