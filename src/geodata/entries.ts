import type { Command } from '../core/commands'
import {
  featureCommands,
  featureHits,
  featureModules,
  featurePainters,
  featureRows,
  featureSource,
  featureTools,
} from './features/entries'
import { startOnlinePanel } from './online/online-panel'

/** Rivers, roads, borders and land use on the map. */
export const geodataModules: Record<string, () => void> = {
  ...featureModules,
  'online data': startOnlinePanel,
}

export const geodataCommands: Command[] = [...featureCommands]

/** What a press on the map does with the tools of this folder. */
export const geodataTools = { ...featureTools }

/** What can be taken hold of, topmost first. */
export const geodataHits = [...featureHits]

export { featurePainters, featureRows, featureSource }
