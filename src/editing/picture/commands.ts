/*
 * Declares the commands for pictures, each with its name, label, icon and the function that does
 * the work. The work itself is in the functions for editing, compressing and styling, which look
 * up the selected pictures when they run, so a command passes no picture along. The ready looks
 * are turned into commands from their table, so a new look there needs no entry here.
 */
import replaceSvg from 'lucide-static/icons/arrow-right-left.svg?raw'
import cropSvg from 'lucide-static/icons/crop.svg?raw'
import addSvg from 'lucide-static/icons/image-plus.svg?raw'
import naturalSvg from 'lucide-static/icons/image-upscale.svg?raw'
import infoSvg from 'lucide-static/icons/info.svg?raw'
import fillSvg from 'lucide-static/icons/maximize.svg?raw'
import lookSvg from 'lucide-static/icons/palette.svg?raw'
import backSvg from 'lucide-static/icons/rotate-ccw.svg?raw'
import compressSvg from 'lucide-static/icons/shrink.svg?raw'
import solidSvg from 'lucide-static/icons/square.svg?raw'
import dashedSvg from 'lucide-static/icons/square-dashed.svg?raw'
import type { Command } from '../../core/joints/commands'
import { toast } from '../../core/windows/messages'
import { LESSON } from '../../lesson/records/state'
import { addPicture } from '../../objects/picture/picture-files'
import { openStyle } from '../fields/properties'
import { compressPictures } from './compress'
import {
  makeBackground,
  replacePictures,
  resetSize,
  restoreShapes,
  selectedImages,
  tellSize,
  uncrop,
} from './edit'
import { drawBorder, dress, LOOKS } from './styles'

const command = (act: string, label: string, icon: string, run: () => void, title?: string) => {
  // A function, so that the answer follows the selection each time it is asked for.
  const enabled = () => selectedImages().length > 0
  return { act, label, icon, title, run, enabled }
}

/**
 * The key in LOOKS becomes the name of the command. So imGray is labelled 黑白 and sets fGray alone,
 * leaving brightness, borders and the rest of the picture as they were.
 */
const looks = Object.entries(LOOKS).map(([act, [label, look]]) =>
  command(act, label, lookSvg, () => dress(look)),
)

/** Pictures are cut in their tab. */
function showCrop() {
  openStyle()
  toast('在「图片工具 → 裁剪」里调四边', 2600)
}

/** What is done with pictures alone. */
export const pictureCommands: Command[] = [
  {
    ...command('imAdd', '添加图片', addSvg, addPicture, '从本机选一张图片，插入到当前这一页'),
    // This must stand after the spread to replace the enabled that command() made: adding a
    // picture needs the prep mode, but no selected picture.
    enabled: () => LESSON.mode === 'prep',
  },
  command('imReplace', '更换图片', replaceSvg, replacePictures, '换一张图，位置和宽度不变'),
  command('imShowCrop', '裁剪…', cropSvg, showCrop, '在「图片工具 → 裁剪」里调四边'),
  command('imUncrop', '恢复整张图', backSvg, uncrop),
  command('imResetSize', '重置大小', backSvg, resetSize, '还原成插入时的大小'),
  command('imNatural', '等比缩放', naturalSvg, restoreShapes, '按图片原始比例重算高度'),
  command(
    ...(['imFill', '铺满整页', fillSvg, makeBackground] as const),
    '把这张图铺满整页并放到最底层（当页面背景用，可撤销）',
  ),
  command(
    ...(['imCompress', '图片压缩', compressSvg, compressPictures] as const),
    '按最长边 1600px 重新编码，减小课件体积',
  ),
  command('imInfo', '查看设置', infoSvg, tellSize, '看原始像素尺寸、体积与当前显示尺寸'),
  command('imSolid', '实线边框', solidSvg, () => drawBorder('solid')),
  command('imDashed', '虚线边框', dashedSvg, () => drawBorder('dashed')),
  ...looks,
]
