/*
 * Joins the parts of films and sounds into one object kind and offers the commands that insert
 * them. While preparing, opening a card only shows a hint; a press in class starts the player.
 */
import filmSvg from 'lucide-static/icons/film.svg?raw'
import soundSvg from 'lucide-static/icons/music.svg?raw'
import mediaSvg from 'lucide-static/icons/square-play.svg?raw'
import type { Command } from '../../core/joints/commands'
import { tip } from '../../core/windows/messages'
import type { ObjectKind } from '../../lesson/records/objects'
import { LESSON } from '../../lesson/records/state'
import { menuCommand } from '../../workbench/menu-command'
import { drawMedia } from './card'
import { chooseMedia } from './media-files'
import { openPlayer } from './player'
import { kindNames, type MediaObject, presets, readMedia } from './record'

export const mediaKind: ObjectKind<MediaObject> = {
  name: ({ kind = presets.kind, name }) =>
    name ? `${kindNames[kind]}「${name}」` : kindNames[kind],
  icon: mediaSvg,
  draw: drawMedia,
  presets,
  read: readMedia,
  open: () => tip('授课时点它才会播放；备课里可以拖动、缩放、右键删除', 3000),
  pressInClass: openPlayer,
}

/**
 * The numbers repeat MOST_MB and MOST_INSIDE of media-files.ts and have to change together with
 * them.
 */
const LIMITS = '上限 40 MB；超过 8 MB 的视频建议压缩后再插入，否则保存会明显变慢'

const isPreparing = () => LESSON.mode === 'prep'

/**
 * The menu of the first command names the other two by their act, so these strings must stay
 * equal.
 */
export const mediaCommands: Command[] = [
  menuCommand({
    act: 'prepAddMedia',
    label: '媒体',
    title: '插入本地视频 / 音频（授课时点一下全屏播放）',
    icon: mediaSvg,
    menu: [['addVideo', 'addAudio']],
    enabled: isPreparing,
  }),
  {
    act: 'addVideo',
    label: '视频',
    note: LIMITS,
    icon: filmSvg,
    // This only opens the file chooser; the listener set by startMediaFiles does the inserting.
    run: () => chooseMedia('video'),
    enabled: isPreparing,
  },
  {
    act: 'addAudio',
    label: '音频',
    icon: soundSvg,
    run: () => chooseMedia('audio'),
    enabled: isPreparing,
  },
]
