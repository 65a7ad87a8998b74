/*
 * Builds the list of commands for objects on a page, from their labels and icons to what they run.
 * Small makers fill in what related commands share, and one table of alignments yields both the
 * commands that line objects up with each other and those that line them up with the page. The
 * selection is looked up when a command runs, not when the list is built. At the end each of the
 * two lists gets its own test of when its commands are enabled.
 */
import middleYSvg from 'lucide-static/icons/align-center-horizontal.svg?raw'
import middleXSvg from 'lucide-static/icons/align-center-vertical.svg?raw'
import bottomEdgeSvg from 'lucide-static/icons/align-end-horizontal.svg?raw'
import rightEdgeSvg from 'lucide-static/icons/align-end-vertical.svg?raw'
import spreadXSvg from 'lucide-static/icons/align-horizontal-space-between.svg?raw'
import topEdgeSvg from 'lucide-static/icons/align-start-horizontal.svg?raw'
import leftEdgeSvg from 'lucide-static/icons/align-start-vertical.svg?raw'
import spreadYSvg from 'lucide-static/icons/align-vertical-space-between.svg?raw'
import topSvg from 'lucide-static/icons/bring-to-front.svg?raw'
import noneSvg from 'lucide-static/icons/circle-x.svg?raw'
import copySvg from 'lucide-static/icons/copy-plus.svg?raw'
import moreSvg from 'lucide-static/icons/ellipsis.svg?raw'
import hideSvg from 'lucide-static/icons/eye-off.svg?raw'
import flipXSvg from 'lucide-static/icons/flip-horizontal.svg?raw'
import flipYSvg from 'lucide-static/icons/flip-vertical.svg?raw'
import groupSvg from 'lucide-static/icons/group.svg?raw'
import downSvg from 'lucide-static/icons/layers-arrow-down.svg?raw'
import upSvg from 'lucide-static/icons/layers-arrow-up.svg?raw'
import listSvg from 'lucide-static/icons/list.svg?raw'
import lockSvg from 'lucide-static/icons/lock.svg?raw'
import styleSvg from 'lucide-static/icons/palette.svg?raw'
import leftSvg from 'lucide-static/icons/rotate-ccw.svg?raw'
import rightSvg from 'lucide-static/icons/rotate-cw.svg?raw'
import bottomSvg from 'lucide-static/icons/send-to-back.svg?raw'
import deleteSvg from 'lucide-static/icons/trash-2.svg?raw'
import ungroupSvg from 'lucide-static/icons/ungroup.svg?raw'
import type { Command } from '../core/joints/commands'
import {
  duplicateObjects,
  type Level,
  moveObjectsTo,
  removeObjects,
} from '../lesson/page/edit-objects'
import { lessonSel, selectedObjects, selectObjects } from '../lesson/page/selection'
import type { PageObject } from '../lesson/records/objects'
import { LESSON } from '../lesson/records/state'
import { menuCommand } from '../workbench/menu-command'
import { type Alignment, alignSelected, alignToPage, type Edge } from './align'
import { changeSelected, fieldCommand } from './fields/fields'
import { turnBy, turnTo } from './fields/place'
import { openLook, openMore } from './fields/properties'
import { groupSelected, ungroupSelected } from './group'
import { toggleList } from './object-list'
import { switchInClass, switchLock } from './whole'

/**
 * A function, because the mode changes while the list of commands stays the same.
 */
const isPreparing = () => LESSON.mode === 'prep'
const hasObject = () => isPreparing() && !!lessonSel()

type Named = Pick<Command, 'act' | 'label' | 'icon'>

/**
 * Menus find a command by its `act`: objAlign below lists `align-left` and others, so a name
 * changed here has to be changed there too.
 */
const named = (act: string, label: string, icon: string): Named => ({ act, label, icon })

const layer = (name: Named, level: Level): Command => ({
  ...name,
  // Hands over the whole selection in one call, so that moveObjectsTo can treat the objects
  // together.
  run: () => moveObjectsTo(level, selectedObjects()),
})

const turn = (name: Named, change: (object: PageObject) => void): Command => ({
  ...name,
  repeats: true,
  // changeSelected is called once with the loop inside, not once for each object. `change` alters
  // an object in place, and whatever changeSelected returns is dropped.
  run: () => void changeSelected((objects) => objects.forEach(change)),
})

/** Icon and label of every way in which things are lined up. */
const ways: Record<Alignment, [label: string, icon: string]> = {
  left: ['左对齐', leftEdgeSvg],
  hcenter: ['水平居中', middleXSvg],
  right: ['右对齐', rightEdgeSvg],
  top: ['顶端对齐', topEdgeSvg],
  vcenter: ['垂直居中', middleYSvg],
  bottom: ['底端对齐', bottomEdgeSvg],
  hdist: ['水平分布', spreadXSvg],
  vdist: ['垂直分布', spreadYSvg],
}

/**
 * The key gives the `act` and the pair gives label and icon: `left` becomes `align-left` with 左对齐.
 * Object.entries types its keys as plain strings, hence the cast when the command runs. Icon files
 * for edges and middles are named the other way round: `hcenter` takes align-center-vertical.
 */
const toEachOther = Object.entries(ways).map(
  ([way, name]): Command => ({
    ...named(`align-${way}`, ...name),
    run: () => alignSelected(way as Alignment),
  }),
)

/** To an edge or the middle of the page: `page-left` and so on. */
const toPage = Object.entries(ways)
  .filter(([way]) => !way.endsWith('dist'))
  .map(
    ([way, name]): Command => ({
      ...named(`page-${way}`, ...name),
      title: `${name[0]}（相对页面）`,
      // The cast relies on the filter above: with `hdist` and `vdist` gone, six ways remain, and
      // `page-left` is one of them. A new way that spreads objects has to end in `dist` too, or it
      // would get a command here.
      run: () => void alignToPage(way as Edge),
    }),
  )

/**
 * The leading object alone decides what is shown as on, although the command switches the whole
 * selection. With an unlocked leader and a locked second object it shows as off.
 */
const isLocked = () => !!lessonSel()?.locked

/**
 * What can be done with selected objects of every type. What is done to them as a whole takes all of a
 * group, what changes their looks or content the pressed member.
 */
const forObjects: Command[] = [
  layer(named('objTop', '置顶', topSvg), 'top'),
  { ...layer(named('objUp', '上移一层', upSvg), 'up'), repeats: true },
  { ...layer(named('objDown', '下移一层', downSvg), 'down'), repeats: true },
  layer(named('objBottom', '置底', bottomSvg), 'bottom'),
  { ...named('objCopy', '复制一份', copySvg), run: () => duplicateObjects(selectedObjects()) },
  { ...named('objDel', '删除', deleteSvg), run: () => removeObjects(selectedObjects()) },
  {
    ...named('objLock', '锁定', lockSvg),
    title: '锁定 / 解锁（锁定后画布上点不中、拖不动）',
    // Gets the selected objects and no wanted state, so switchLock has to work out whether to lock
    // or unlock them.
    run: () => switchLock(selectedObjects()),
    on: isLocked,
  },
  {
    ...named('objHide', '上课时隐藏', hideSvg),
    run: () => switchInClass(selectedObjects()),
    // Without a leading object this is false, not undefined.
    on: () => !!lessonSel()?.hideInTeach,
  },
  turn(named('turnLeft', '向左旋转 90°', leftSvg), (object) => turnBy(object, -90)),
  turn(named('turnRight', '向右旋转 90°', rightSvg), (object) => turnBy(object, 90)),
  turn(named('turnBack', '角度归零', noneSvg), (object) => turnTo(object, 0)),
  fieldCommand({ name: 'flipX', value: true, off: false }, named('flipX', '水平翻转', flipXSvg)),
  fieldCommand({ name: 'flipY', value: true, off: false }, named('flipY', '垂直翻转', flipYSvg)),
  ...toPage,
  { ...named('objStyle', '样式面板…', styleSvg), run: openLook },
  {
    ...named('objMore', '更多', moreSvg),
    title: '更多：在右栏显示全部属性',
    run: openMore,
    writesOn: true,
  },
  { ...named('allNone', '取消选择', noneSvg), run: () => selectObjects([]) },
]

/**
 * Nothing here counts the selected objects: these commands are enabled even with none, which the
 * list of objects needs. Aligning and grouping are called without objects and find the selection
 * themselves. The keys named in `hint` are handled in keys.ts, which calls groupSelected and
 * ungroupSelected directly, so a change of keys has to be made in both places.
 */
const forSeveral: Command[] = [
  ...toEachOther,
  menuCommand({
    ...named('objAlign', '对齐', leftEdgeSvg),
    title: '把选中的两个以上对象对齐或均匀分布',
    menu: [
      ['align-left', 'align-hcenter', 'align-right', 'align-top', 'align-vcenter', 'align-bottom'],
      ['align-hdist', 'align-vdist'],
      ['objGroup', 'objUngroup'],
    ],
  }),
  { ...named('objGroup', '组合', groupSvg), hint: 'Ctrl+G', run: groupSelected },
  { ...named('objUngroup', '取消组合', ungroupSvg), hint: 'Ctrl+Shift+G', run: ungroupSelected },
  {
    ...named('objList', '对象', listSvg),
    title: '显示 / 隐藏右侧「对象」列表（列出本页所有文字、图片、表格、形状）',
    run: toggleList,
  },
]

/**
 * `enabled` comes after the spread, so it replaces one that a command brought along. While
 * preparing with nothing selected, `objTop` is disabled and `objList` enabled; in other modes both
 * are disabled.
 */
export const objectCommands: Command[] = [
  ...forObjects.map((command) => ({ ...command, enabled: hasObject })),
  ...forSeveral.map((command) => ({ ...command, enabled: isPreparing })),
]
