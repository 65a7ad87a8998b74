import type { Command } from '../core/commands'
import type { objectKinds } from '../lesson/objects'
import { imageKind } from './image'
import { startDecoPictures } from './picture-files'
import { shapeKind } from './shape'
import { textKind } from './text'

/** What can stand on a page. */
export const objectModules = {
  pictures: startDecoPictures,
}

export const objectCommands: Command[] = []

/** The types of page objects of this folder, by the name that their records have. */
export const ownObjects: typeof objectKinds = {
  text: textKind,
  shape: shapeKind,
  img: imageKind,
}
