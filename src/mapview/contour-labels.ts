import type { Layer } from '../core/state'

/** A drawn elevation number, at a place in its layer's cells. */
export interface ContourLabel {
  x: number
  y: number
  /** Metres. */
  e: number
  /** Names the label in the layer's `labHidden`. */
  key: string
}

/** Lays out the elevation numbers of every layer that needs it. */
export function renderLabels() {}

/** The elevation number of the current layer under a stage pixel. */
export function hitCtLabel(
  _sx: number,
  _sy: number,
): { kind: 'ctlab'; ref: ContourLabel } | undefined {
  return undefined
}

/** Has the numbers of a layer laid out anew at the next exact frame. */
export function relabel(layer: Layer | undefined) {
  if (layer) layer._labSig = ''
}
