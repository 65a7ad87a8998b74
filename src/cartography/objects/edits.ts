import { announce } from '../../core/announce'
import { curLayer } from '../../core/layers'
import type { MapSymbol } from '../../core/records'
import type { Layer } from '../../core/state'
import { gestureCommit } from '../../mapview/history'
import { type LayerSnapshot, snapEditable } from '../../mapview/undo-content'
import { symGet } from '../symbol-library'

/** The name of a pin that nobody has named yet. */
export const NEW_PIN = '新地标'

/** Gives a symbol another type. It keeps only a name that somebody has typed. */
export function nameAfter({ sym, name }: MapSymbol, type: string): string {
  const isGiven = name && name !== NEW_PIN && name !== symGet(sym)?.name
  return isGiven ? name : (symGet(type)?.name ?? name)
}

/**
 * Edits something on a layer with every move of a control; from the first to the last it is one undo
 * step.
 */
export function editWhileMoved(
  control: HTMLInputElement,
  edit: (value: string) => void,
  layerOf: () => Layer | undefined = curLayer,
) {
  let before: LayerSnapshot | undefined
  control.addEventListener('input', () => {
    const layer = layerOf()
    before ??= layer && snapEditable(layer)
    edit(control.value)
    // The step comes at the end: until then the autosave hears of it in this way.
    announce('edit')
  })
  control.addEventListener('change', () => {
    gestureCommit(before)
    before = undefined
  })
}
