import { $ } from './element'
import { operation } from './operation'

/** The data windows of the left rail. Each shows one section, whose `data-title` names it. */
export const WINDOW_SECTIONS = {
  src: 'srcSec',
  shp: 'shpSec',
  bm: 'bmDataSec',
  ct: 'ctSec',
  cn: 'cnSec',
  boundary: 'cityBoundSec',
  online: 'onlineSec',
  d3: 'sec3d',
  map: 'mapSec',
  tools: 'sideTools',
  align: 'alignSec',
}

export type DataWindow = keyof typeof WINDOW_SECTIONS

/** Whether the program has anything to show in this window. */
export function hasDataWindow(key: DataWindow): boolean {
  return !!$(WINDOW_SECTIONS[key])?.querySelector('button, input, select')
}

/** Opens a data window and shows it. The shell, which owns the rail, puts its own on it. */
export const openDataWindow = operation((_key: DataWindow) => {})
