import { newPageKey, pageCommands } from './deck/page-commands'
import { slideKeys, startSlideList } from './list/slide-list'
import { startThumbs } from './list/thumbs'
import { startObjects } from './page/draw-objects'
import { startPhotosAhead } from './pictures/photos-ahead'
import { startBackgrounds } from './records/backgrounds'
import { startTeachKeys, teachKeys } from './teach/keys'
import { startTeaching } from './teach/teach'
import { teachCommands } from './teach/teach-commands'

/** The pages of a lesson, and the class. */
export const lessonModules = {
  'page backgrounds': startBackgrounds,
  'page objects': startObjects,
  'slide list': startSlideList,
  'page pictures': startThumbs,
  'photos ahead': startPhotosAhead,
  teaching: startTeaching,
}

export const lessonCommands = [...pageCommands, ...teachCommands]

/** The keys of class and preparation: who hears them first. */
export const lessonKeys = [startTeachKeys, teachKeys, slideKeys, newPageKey]
