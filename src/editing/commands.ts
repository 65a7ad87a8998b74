/*
 * Builds the list of commands that put objects on a page and change those that lie there. Two
 * short lists are made here, one for inserting and one for the look of a picture, and are joined
 * with those of the text, shape, picture and object folders. Their order in the joined list is
 * that of the spread.
 */
import pictureSvg from 'lucide-static/icons/image.svg?raw'
import shadowSvg from 'lucide-static/icons/layers-2.svg?raw'
import shapeSvg from 'lucide-static/icons/shapes.svg?raw'
import roundSvg from 'lucide-static/icons/square-round-corner.svg?raw'
import textSvg from 'lucide-static/icons/type.svg?raw'
import type { Command } from '../core/joints/commands'
import { toast } from '../core/windows/messages'
import { LESSON } from '../lesson/records/state'
import { choosePicture } from '../objects/picture/picture-files'
import { fieldCommand, selectedValue, stepField } from './fields/fields'
import { insertText } from './insert'
import { objectCommands } from './object-commands'
import { pictureCommands } from './picture/commands'
import { shapeCommands } from './shape/commands'
import { openGallery } from './shape/gallery'
import { textCommands } from './text/commands'

/**
 * None of these says when it is enabled: `editCommands` adds the same condition to each, so they
 * work only in `prep` mode.
 */
const inserting: Command[] = [
  {
    act: 'prepAddText',
    label: '文字',
    title: '在画面中间插入文字框（可拖动 / 缩放）',
    icon: textSvg,
    run: insertText,
  },
  {
    act: 'prepAddImg',
    label: '图片',
    title: '插入图片（PNG / JPG），可拖动缩放',
    icon: pictureSvg,
    // Wrapped so that nothing `run` may be given is passed on as an argument.
    run: () => choosePicture(),
  },
  {
    act: 'prepAddShape',
    label: '形状',
    title: '插入形状（形状库：矩形/椭圆/直线/箭头/三角/星形/菱形/气泡…）',
    icon: shapeSvg,
    run: openGallery,
  },
]

/** What the bar beside a picture offers of its look. */
const looks: Command[] = [
  {
    act: 'rounder',
    label: '圆角 +4',
    icon: roundSvg,
    repeats: true,
    run() {
      // A falsy answer means that no step was made. From 0, ten steps of 4 reach 40, where the
      // range of `radius` in `fieldTable` ends.
      if (!stepField('radius', 4)) toast('圆角已经最大', 1600)
    },
    // Compared with undefined because 0 is a value too: square corners can be rounded.
    enabled: () => selectedValue('radius') !== undefined,
  },
  fieldCommand(
    { name: 'shadow', value: true, off: false },
    { act: 'shadow', label: '投影', icon: shadowSvg },
  ),
]

/** What can be put on a page, and what can be done with it. */
export const editCommands: Command[] = [
  ...inserting.map((command) => ({ ...command, enabled: () => LESSON.mode === 'prep' })),
  ...objectCommands,
  ...pictureCommands,
  ...textCommands,
  ...looks,
  ...shapeCommands,
]
