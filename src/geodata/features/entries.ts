/*
 * Gathers what the feature code offers the map into plain tables and lists, which the entries of
 * the folder above spread into their own; beyond building these, nothing runs on import.
 */
import onlineSvg from 'lucide-static/icons/cloud-download.svg?raw'
import nameSvg from 'lucide-static/icons/tag.svg?raw'
import type { Command } from '../../core/joints/commands'
import { openDataWindow } from '../../core/joints/data-window'
import { S } from '../../core/state/state'
import { drawFeatures } from './draw-features'
import { drawNames } from './draw-names'
import { featureRows, featureSource } from './legend'
import { nameHits, nameTool, startNaming, toggleNaming } from './name-tool'

export const featureModules = { 'names of features': startNaming }

/**
 * Shared by two commands that differ in `act` and `hint`; `act` is left out so that each must
 * bring its own.
 */
const openOnline: Omit<Command, 'act'> = {
  label: '在线地理数据',
  title: '在线地理数据：河流、湖泊、道路、铁路和行政区边界',
  icon: onlineSvg,
  opens: 'online',
  run: () => openDataWindow('online'),
}

export const featureCommands: Command[] = [
  { act: 'openOnline', ...openOnline },
  { act: 'tOnline', ...openOnline, hint: '自然 / 人文 / 水系' },
  {
    act: 'tFlabel',
    label: '要素标注',
    title: '要素标注：点一下道路、河流或边界，给它写上名称',
    icon: nameSvg,
    hint: '道路 / 河流命名',
    run: toggleNaming,
    on: () => S.tool === 'flabel',
  },
]

/**
 * The key must be the `Tool` name that `on` compares with above.
 */
export const featureTools = { flabel: nameTool }

/**
 * Spread ahead of routes and land, so names are taken hold of first.
 */
export const featureHits = [nameHits]

export { takenByFeatures } from './taken'
/** What legends list of the features, and whose data they are. */
export { featureRows, featureSource }

/** What draws the features of a frame. */
export const featurePainters = [drawFeatures, drawNames]
