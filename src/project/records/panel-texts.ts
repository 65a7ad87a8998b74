import { typedTitle } from '../../cartography/around/settings'
import { readSettings } from '../../core/input/read-settings'
import type { ControlValues } from '../../core/markup/controls'
import { pickFields } from '../../core/state/layer-fields'
import { settingsWith, settingTexts } from '../../core/state/settings'
import { S } from '../../core/state/state'
import type { Env } from '../../lesson/records/state'

const SHARED = settingsWith('project', 'saved')
const OF_LAYERS = settingsWith('layer', 'saved')

/** What the record of a project has of the panels, with the current layer and the title of the map shown. */
export function panelTexts({ layers, cur }: Env): ControlValues {
  const own = layers[cur] && pickFields(layers[cur].settings, OF_LAYERS)
  return {
    mapTitle: typedTitle(),
    ...settingTexts({ ...own, ...pickFields(S.settings, SHARED) }),
  }
}

/** Takes the settings of all maps from a project. What it lacks starts as the program does. */
export function putPanelTexts(texts?: ControlValues) {
  S.settings = { ...S.settings, ...readSettings(SHARED, texts) }
}
