import type { Command } from '../core/commands'
import { drawImage } from './image'
import { startDecoPictures } from './picture-files'
import { drawShape } from './shape'
import { drawText } from './text'

/** What can stand on a page. */
export const objectModules = {
  pictures: startDecoPictures,
}

export const objectCommands: Command[] = []

/** What draws the page objects of this folder. */
export const ownObjects = { text: drawText, shape: drawShape, img: drawImage }
