/*
 * Gives both canvases of the 3D view the same CSS size, hands the current scene to a renderer kept
 * between frames, and lets its answer decide whether the upper canvas gets the overlay or the
 * refusal text.
 */
import { $ } from '../core/markup/element'
import { pixelRatio, request3d, sizeSurface, takeFrameSize } from '../mapview/view/frame'
import { d3DrawOverlay, type Pen, write } from './overlay'
import { makeRenderer, type Renderer } from './renderer'
import { sceneNow } from './scene'
import { lookNow } from './settings'

export const NO_WEBGL = '此设备未能启用 WebGL，三维视图暂不可用'

let renderer: Renderer | undefined

function writeRefusal(pen: Pen, W: number, H: number, isLight: boolean) {
  const color = isLight ? '#4a5768' : 'rgba(255,255,255,.86)'
  write(pen, NO_WEBGL, [W / 2, H / 2], { size: 13, weight: 500, color })
}

/** Draws one frame of the 3D view: the terrain, and on a surface above it all that lies over it. */
export function drawTerrain() {
  const surface = $<HTMLCanvasElement>('cv3d')
  const top = $<HTMLCanvasElement>('cv3dTop')
  const { clientWidth: W, clientHeight: H } = surface
  // A surface that isn't laid out measures 0; the frame ends before any size changes or a renderer
  // is made.
  if (!W || !H) return
  takeFrameSize(W, H)
  sizeSurface(surface, W, H)
  sizeSurface(top, W, H)
  const pen = top.getContext('2d')!
  // Comes after the sizing, because setting a canvas's width or height resets its transform.
  pen.setTransform(pixelRatio(), 0, 0, pixelRatio(), 0, 0)
  pen.clearRect(0, 0, W, H)
  const { isLight } = lookNow()
  $('d3bg').classList.toggle('light', isLight)
  const scene = sceneNow(W, H)
  renderer ??= makeRenderer(surface, request3d)
  const isDrawn = renderer(scene)
  surface.classList.toggle('off', !isDrawn)
  // With no scene the upper surface stays cleared.
  if (!isDrawn) writeRefusal(pen, W, H, isLight)
  else if (scene) d3DrawOverlay(pen, scene, true)
}
