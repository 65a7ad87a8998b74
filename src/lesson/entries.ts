import { startBackgrounds } from './backgrounds'
import { startDecoLayer } from './deco-layer'
import { pageCommands } from './page-commands'
import { slideKeys, startSlideList } from './slide-list'
import { newPageKey, startTeaching, startTeachKeys, teachKeys } from './teach'
import { teachCommands } from './teach-commands'
import { startThumbs } from './thumbs'

/** The pages of a lesson, and the class. */
export const lessonModules = {
  'page backgrounds': startBackgrounds,
  'page objects': startDecoLayer,
  'slide list': startSlideList,
  'page pictures': startThumbs,
  teaching: startTeaching,
}

export const lessonCommands = [...pageCommands, ...teachCommands]

/** The keys of class and preparation: who hears them first. */
export const lessonKeys = [startTeachKeys, teachKeys, slideKeys, newPageKey]
