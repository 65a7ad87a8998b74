import { readNumber } from '../../core/basics/numbers'
import { isBeingTyped } from '../../core/input/typing'
import { operation } from '../../core/joints/operation'
import { type ControlValue, readControls, writeControl } from '../../core/markup/controls'
import { $, setText } from '../../core/markup/element'
import { onStage } from '../../core/state/easel'
import { curLayer } from '../../core/state/layers'
import { OF_LAYER } from '../../core/state/settings'
import type { Layer } from '../../core/state/state'
import type { ContourParams } from './contours'

export type PanelValues = Partial<Record<(typeof OF_LAYER)[number], ControlValue>>

/** Keeps the panel's values with a layer. */
export function snapshotLayerUI(layer: Layer | undefined) {
  if (layer) layer.ui = readControls(OF_LAYER)
}

/** Puts a layer's values back into the panel. Nothing is computed or drawn by that. */
export function restoreLayerUI(layer: Layer | undefined) {
  if (!layer?.ui) return
  for (const id of OF_LAYER) {
    const control = $<HTMLInputElement>(id)
    const value = layer.ui[id]
    if (!control || !(id in layer.ui)) continue
    // Old layers have blanks where a number belongs.
    writeControl(control, value === '' ? control.defaultValue : value)
  }
  syncParamLabels()
}

/** The values that a layer is computed with: the panel's for the current one, else its own. */
export function layerValues(layer: Layer): PanelValues {
  return layer === curLayer() || !layer.ui ? readControls(OF_LAYER) : layer.ui
}

/** Changes a value of a layer, also in the panel while the layer is current. */
export const setLayerValue = operation((layer: Layer, id: keyof PanelValues, value: string) => {
  layer.ui = { ...layer.ui, [id]: value }
  const control = $<HTMLInputElement>(id)
  if (layer === curLayer() && onStage() && control) control.value = value
})

function readWhole(text: unknown, fallback: number): number {
  const value = Number.parseInt(String(text ?? ''), 10)
  return Number.isFinite(value) ? value : fallback
}

/** Longest side of the work grid in cells. */
export function workSide(values: PanelValues): number {
  return Math.max(2, readWhole(values.workRes, 1024))
}

export function contourParams(values: PanelValues): ContourParams {
  const interval = String(values.ctInterval ?? '50').trim()
  return {
    interval: interval ? (readNumber(interval) ?? 0) : undefined,
    base: readNumber(values.ctBase),
    top: readNumber(values.ctTop),
    smooth: readWhole(values.ctSmooth, 0),
    indexEvery: readWhole(values.ctIndex, 0),
  }
}

/** How the base raster looks. */
export interface BaseParams {
  mode: string
  scheme: string
  /** Where the light comes from: degrees clockwise from north, and above the horizon. */
  azimuth: number
  elevation: number
  /** Vertical exaggeration of the shading. */
  exaggeration: number
}

export function baseParams(values: PanelValues): BaseParams {
  return {
    mode: String(values.baseMode ?? 'hyps'),
    scheme: String(values.colorScheme ?? ''),
    azimuth: readNumber(values.sunAz) ?? 315,
    elevation: readNumber(values.sunEl) ?? 45,
    exaggeration: readNumber(values.zFactor) ?? 1.4,
  }
}

/** Heights above the ground in metres, and the radius of the viewshed in cells. */
interface SightParams {
  hObs: number
  hTgt: number
  radius: number
}

export function sightParams(values: PanelValues): SightParams {
  return {
    hObs: readNumber(values.vsObsH) ?? 20,
    hTgt: readNumber(values.vsTgtH) ?? 2,
    radius: readWhole(values.vsRadius, 220),
  }
}

/** Writes the values beside the sliders. */
export function syncParamLabels() {
  const label = (id: string, text: (value: string) => string) => {
    const control = $<HTMLInputElement>(id)
    const place = $(`${id}V`)
    if (control && place) setText(place, text(control.value))
  }
  label('baseOpacity', (value) => `${Math.round(Number(value) * 100)}%`)
  label('ctSmooth', (value) => value)
  label('d3Exag', (value) => (readNumber(value) ?? 1).toFixed(1))
}

/**
 * Shows the interval that a layer's contours really have, unless somebody is typing another one.
 * False when the layer has no contours.
 */
export function syncContourUIFromLayer(layer = curLayer()): boolean {
  const interval = layer?.contours?.interval
  if (!interval || !(interval > 0)) return false
  const control = $<HTMLInputElement>('ctInterval')
  if (control?.value.trim() && !isBeingTyped(control)) control.value = String(interval)
  syncParamLabels()
  return true
}
