import { deb } from '../../core/basics/timing'
import { on } from '../../core/joints/announce'
import { operation } from '../../core/joints/operation'
import { redraw } from '../../core/joints/redraw'
import { $ } from '../../core/markup/element'
import { elsewhere, onStage } from '../../core/state/easel'
import { syncLayerDom } from '../../core/state/layers'
import { S } from '../../core/state/state'
import { gestureApply, gestureClear, gestureOrigin } from './gesture'
import { fitViewToFrame } from './view'

/*
 * The map draws what the state says: change data, then call `redraw`, or `request2d` for changes that come
 * many a second. While the user pans or zooms, the finished picture moves (`gesture.ts`). The view is in
 * the cells of `viewLayer()`; `viewAffine` brings another layer there, `lonLatToView` a place on the globe.
 */

/** What a frame of the map is drawn for. */
export interface Frame {
  /** Size of the map in stage pixels. */
  W: number
  H: number
  /** A step of a pan or zoom: nothing but the view has changed since the last exact frame. */
  isMoving?: boolean
}

export interface FramePainter {
  name: string
  paint(frame: Frame): void
  /** Has nothing to do on a blank lesson page. */
  ofMap?: boolean
  /** Waits while a freehand stroke is being drawn. */
  rests?: boolean
  /** Also runs on every step of a pan or zoom, when nothing else is drawn. */
  moves?: boolean
  /** Draws what only the stage has; maps in windows go without. */
  ofStage?: boolean
}

/** What draws an exact frame, in this order. `start.ts` fills it. */
export const framePainters: FramePainter[] = []

/** Draws one part; when that fails the others are drawn all the same. */
export function attempt(name: string, draw: () => void) {
  try {
    draw()
  } catch (error) {
    console.error(`"${name}" was not drawn`, error)
  }
}

/** Draws the parts of a frame that are asked for. */
export function paintAll(
  frame: Frame,
  isAsked: (painter: FramePainter) => boolean | undefined = () => true,
) {
  for (const painter of framePainters) {
    if ((painter.ofMap && S.mapHidden) || (painter.ofStage && !onStage())) continue
    if (isAsked(painter)) attempt(painter.name, () => painter.paint(frame))
  }
}

/** Device pixels that drawings have for each logical one. */
export function pixelRatio(): number {
  return Math.min(2, window.devicePixelRatio || 1)
}

/** Gives a raster surface the pixels of its size on screen. Sizing it anew empties it. */
export function sizeSurface(surface: HTMLCanvasElement, W: number, H: number) {
  const width = Math.round(W * pixelRatio())
  const height = Math.round(H * pixelRatio())
  if (surface.width !== width) surface.width = width
  if (surface.height !== height) surface.height = height
}

/**
 * A drag that pauses is drawn exactly, so that nobody waits for the release to see new ground. A
 * wheel that rests has drawn by then.
 */
const drawPausedDrag = deb(() => {
  if (S.fastPan && !S.view3d) drawExactly()
}, 200)

/**
 * Draws the map: at once, exactly and from the current state. While the user pans or zooms it only
 * moves the last picture, and in the 3D view it asks for a frame of that.
 */
export const draw2d = operation(() => {
  if (S.view3d) return request3d()
  if (!S.fastPan || !gestureApply()) return drawExactly()
  drawPausedDrag()
  paintAll({ W: S._W, H: S._H, isMoving: true }, (painter) => painter.moves)
})

/** Every exact frame, also of the 3D view, tells how large the page frame is now. */
export const takeFrameSize = operation((W: number, H: number) => {
  S._W = W
  S._H = H
  fitViewToFrame(W)
})

function drawExactly() {
  const surface = $<HTMLCanvasElement>('cv2d')
  const { clientWidth: W, clientHeight: H } = surface
  if (!W || !H) return
  gestureClear()
  sizeSurface(surface, W, H)
  takeFrameSize(W, H)
  syncLayerDom()
  paintAll({ W, H }, (painter) => !(painter.rests && S.fastDraw))
  gestureOrigin()
}

/** Draws one frame of the 3D view, which puts its own drawing on this. */
export const draw3d = operation(() => {})

/** Merges all calls before the next display frame into one. */
export function onNextFrame(draw: () => void): () => void {
  let pending = 0
  const askOnce = () => {
    if (pending) return
    pending = requestAnimationFrame(() => {
      pending = 0
      draw()
    })
  }
  return askOnce
}

/** Asks for one frame of the map on the next display frame, however often it is called. */
export const request2d = elsewhere(onNextFrame(draw2d))

/** The same for the 3D view. */
export const request3d = elsewhere(onNextFrame(draw3d))

/** Asks for one frame of the view that is shown. */
export function requestView() {
  if (S.view3d) request3d()
  else request2d()
}

export function startFrames() {
  on('frame size', redraw)
  // What is drawn on the map stands above them.
  on('bars', redraw)
  redraw()
}
