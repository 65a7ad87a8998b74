/*
 * Describes live boxes to the lesson's object system and gives scripts the means to insert, list,
 * enter and leave them. A new box gets its first view here; the map inside it is drawn by its
 * window, found through contentOf, not by the object's own drawing.
 */
import liveSvg from 'lucide-static/icons/map.svg?raw'
import { curLayer } from '../../core/state/layers'
import { toast } from '../../core/windows/messages'
import { renderObjects } from '../../lesson/page/draw-objects'
import { addObject } from '../../lesson/page/edit-objects'
import { boxOf } from '../../lesson/page/object-box'
import { newObjectId, type ObjectKind } from '../../lesson/records/objects'
import { pageScale } from '../../lesson/records/page-scale'
import { LESSON, slideObjects } from '../../lesson/records/state'
import { drawBorder } from '../inner/frame'
import { isEntered, leaveWindow } from '../windows/entered'
import { pressInside } from '../windows/inside'
import { contentOf } from '../windows/windows'
import { DEFAULT_BLOCK, placeOf } from './live-view'
import { enterBox, kindOfBox } from './live-window'
import { make3d } from './make-3d'
import { isBackground, type LiveBox, readLive } from './record'

export const liveKind: ObjectKind<LiveBox> = {
  name: (box) => (kindOfBox(box) === '3d' ? '三维地形框' : '地图框'),
  icon: liveSvg,
  // Only the border belongs to the drawn object.
  draw: (group, box, W, H) => drawBorder(group, boxOf(box, W, H)),
  read: readLive,
  press: pressInside,
  // Opening a box that is already entered leaves it.
  open: (box) => (isEntered(box) ? leaveWindow() : enterBox(box)),
  keepsRatio: () => true,
  isBackground,
}

/** Adds a box that shows the current layer: a map, or the terrain in 3D. */
function insertLive(kind?: string) {
  if (LESSON.mode !== 'prep') {
    toast('先进入「教师备课」再插入交互框', 2600)
    return
  }
  const dem = curLayer()?.dem
  const is3d = kind === '3d'
  // Any kind but '3d' gives a flat box. The two start side by side: the 3D one ends at 0.05 + 0.33
  // = 0.38, the flat one begins at 0.62. The default view is copied, so that no box shares it.
  const own = is3d
    ? { kind: '3d' as const, x: 0.05, view: { ...DEFAULT_BLOCK } }
    : { kind: '2d' as const, x: 0.62, view: placeOf(dem?.geoInfo()) }
  addObject({ id: newObjectId(), type: 'live', y: 0.56, w: 0.33, h: 0.36, ...own })
  const does = is3d
    ? '三维框已插入：双击框内进入交互（拖动旋转'
    : 'DEM 框已插入：双击框内进入交互（拖动平移'
  toast(`${does}、滚轮缩放）`, 3600)
  if (!dem) {
    toast('还没导入 DEM —— 框里现在只有底图，导入地形后会自动变成 DEM 图', 4200)
  }
}

const liveBoxes = () =>
  slideObjects().filter(
    (object): object is LiveBox => object.type === 'live' && !!contentOf(object),
  )

/** Live boxes as they stand on `window`: no control of the program inserts one. */
export const tolLive = {
  insert: insertLive,
  sync: renderObjects,
  make3d,
  // Lists only boxes that have a window. While teaching, all of them count as active.
  boxes: () =>
    liveBoxes().map((box) => ({
      id: box.id,
      kind: kindOfBox(box),
      view: box.view,
      w: boxOf(box).w * pageScale(),
      h: boxOf(box).h * pageScale(),
      active: LESSON.mode === 'teach' || isEntered(box),
    })),
  // False when no box with this id has a window.
  enter(id: string) {
    const box = liveBoxes().find((other) => other.id === id)
    if (box) enterBox(box)
    return !!box
  },
  exit: leaveWindow,
}
