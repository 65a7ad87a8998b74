import markSvg from 'lucide-static/icons/map-pin.svg?raw'
import mapSvg from 'lucide-static/icons/map-pinned.svg?raw'
import type { Command } from '../core/commands'
import { openDataWindow } from '../core/data-window'
import { S } from '../core/state'
import { atlasCommand, startAtlas } from './atlas/atlas'
import { startSelection } from './objects/hits'
import { startNameBox } from './objects/name-box'
import { startObjectBox } from './objects/object-box'
import { startPinPane } from './objects/pin-pane'
import { chooseMark, startSymbolPanel } from './objects/symbol-panel'

/** Finished maps: what stands on and around them, and the atlas. */
export const cartographyModules: Record<string, () => void> = {
  'selected things': startSelection,
  'name box': startNameBox,
  'symbol panel': startSymbolPanel,
  'pin pane': startPinPane,
  'object box': startObjectBox,
  atlas: startAtlas,
}

export const cartographyCommands: Command[] = [
  {
    act: 'openMap',
    label: '制图',
    title: '符号、高程标注和图上的文字',
    icon: mapSvg,
    opens: 'map',
    run: () => openDataWindow('map'),
  },
  {
    act: 'tMark',
    label: '高度标记',
    title: '高度标记：点击等高线，在那里标上高程',
    icon: markSvg,
    run: chooseMark,
    on: () => S.tool === 'mark',
  },
  atlasCommand,
]
