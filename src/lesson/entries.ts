import { startBackgrounds } from './backgrounds'
import { startDecoClipboard } from './deco-clipboard'
import { decoCommands, pageCommands } from './deco-commands'
import { startDecoDrag } from './deco-drag'
import { drawImage } from './deco-image'
import { decoKeys } from './deco-keys'
import { startDecoLayer } from './deco-layer'
import { startDecoPictures } from './deco-pictures'
import { startDecoPointer } from './deco-pointer'
import { startDecoRibbon } from './deco-ribbon'
import { drawShape } from './deco-shape'
import { drawText } from './deco-text'
import { slideKeys, startSlideList } from './slide-list'
import { newPageKey, startTeaching, startTeachKeys, teachKeys } from './teach'
import { teachCommands } from './teach-commands'
import { startThumbs } from './thumbs'

/** The pages of a lesson, their objects, and the class. */
export const lessonModules = {
  'page backgrounds': startBackgrounds,
  'page objects': startDecoLayer,
  'object drags': startDecoDrag,
  'object pointer': startDecoPointer,
  'copied objects': startDecoClipboard,
  pictures: startDecoPictures,
  'look of texts': startDecoRibbon,
  'slide list': startSlideList,
  'page pictures': startThumbs,
  teaching: startTeaching,
}

export const lessonCommands = [...decoCommands, ...pageCommands, ...teachCommands]

/** The keys of class and preparation: who hears them first. */
export const lessonKeys = [startTeachKeys, teachKeys, slideKeys, decoKeys, newPageKey]

/** What draws the page objects of this folder. */
export const ownObjects = { text: drawText, shape: drawShape, img: drawImage }
