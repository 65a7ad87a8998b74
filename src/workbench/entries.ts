/*
 * Gathers the workbench's start functions under readable names and joins its command lists into
 * one. Nothing is started or run here; whoever imports these two values does that.
 */
import { startToolWindows } from '../mapview/tool-windows'
import { startAlignPanel } from './align-panel'
import { startAnnoPanel } from './anno-panel'
import { startCanvasPages } from './canvas-pages'
import { basemapCommands, dataCommands } from './data-commands'
import { startGuide } from './guide'
import { startHome } from './home'
import { startLayerPanel } from './layer-panel'
import { mapCommands } from './map-commands'
import { startNoTerrain } from './no-terrain'
import { siteCommands, startSiteLinks } from './site-links'
import { toolCommands } from './tool-commands'
import { tourCommand } from './tour'

/** The panels and windows of the workbench, and the home page. */
export const workbenchModules = {
  'layer panel': startLayerPanel,
  'canvas pages': startCanvasPages,
  'layer alignment': startAlignPanel,
  'tool windows': startToolWindows,
  'annotation panel': startAnnoPanel,
  '3D without terrain': startNoTerrain,
  guide: startGuide,
  'home page': startHome,
  website: startSiteLinks,
}

/**
 * Keeps the order of the lists and of the commands in them. `tourCommand` is a single command and
 * so isn't spread; a new list has to be added here to be part of the whole.
 */
export const workbenchCommands = [
  ...mapCommands,
  ...toolCommands,
  ...dataCommands,
  ...basemapCommands,
  ...siteCommands,
  tourCommand,
]
