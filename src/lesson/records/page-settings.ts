import { readSettings } from '../../core/input/read-settings'
import type { ControlValues } from '../../core/markup/controls'
import { pickFields } from '../../core/state/layer-fields'
import { settingsWith, settingTexts } from '../../core/state/settings'
import type { Layer } from '../../core/state/state'
import type { Env } from './state'

/*
 * Records of pages have settings of their current layer, too. Those of old projects are the newer ones, and
 * other programs read nothing else.
 */

const PAGED = settingsWith('paged')

/** Gives the current layer of a page the settings that the record of the page has. */
export function setAsPage(layer: Layer, params?: ControlValues) {
  layer.settings = { ...layer.settings, ...readSettings(PAGED, params, layer.settings) }
}

/** What the record of a page with these layers has. */
export function pageParams({ layers, cur }: Env): ControlValues | undefined {
  const current = layers[cur]
  return current && settingTexts(pickFields(current.settings, PAGED))
}
