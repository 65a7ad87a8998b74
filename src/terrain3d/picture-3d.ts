import { h } from '../core/markup/element'
import { NO_WEBGL } from './frame-3d'
import { d3DrawOverlay, type Pen } from './overlay'
import { makeRenderer, type Renderer } from './renderer'
import { sceneNow } from './scene'

/** The colours behind the terrain from the middle outwards, as the style sheet has them. */
const BACKGROUNDS: Record<'light' | 'dark', [at: number, color: string][]> = {
  light: [
    [0, '#ffffff'],
    [0.55, '#f2f6fa'],
    [1, '#e6ecf2'],
  ],
  dark: [
    [0, '#1d3040'],
    [0.46, '#141f2b'],
    [1, '#0a1118'],
  ],
}

function fillBackground(pen: Pen, width: number, height: number, isLight: boolean) {
  const middle = [width / 2, 0.44 * height] as const
  const gradient = pen.createRadialGradient(...middle, 0.1 * width, ...middle, 0.75 * width)
  for (const [at, color] of BACKGROUNDS[isLight ? 'light' : 'dark'])
    gradient.addColorStop(at, color)
  pen.fillStyle = gradient
  pen.fillRect(0, 0, width, height)
}

/** A surface of its own, so that the frame on screen stays. */
let studio: { surface: HTMLCanvasElement; render: Renderer } | undefined

function openStudio() {
  const surface = h('canvas')
  return { surface, render: makeRenderer(surface) }
}

/** Whether this device draws 3D. */
export function has3d(): boolean {
  studio ??= openStudio()
  return studio.render(undefined)
}

/**
 * Draws the 3D view as it would show in W x H CSS pixels, with `scale` pixels for each, without the
 * marks of the tools. Fails where WebGL can't be had; without terrain nothing is drawn. `isForFile`
 * says that no other picture will follow soon.
 */
export function drawPicture(pen: Pen, W: number, H: number, scale: number, isForFile: boolean) {
  const scene = sceneNow(W, H)
  if (!scene) return
  studio ??= openStudio()
  const { surface, render } = studio
  const width = Math.max(1, Math.round(W * scale))
  const height = Math.max(1, Math.round(H * scale))
  if (surface.width !== width) surface.width = width
  if (surface.height !== height) surface.height = height
  if (!render(scene)) throw new Error(NO_WEBGL)
  pen.save()
  pen.resetTransform()
  fillBackground(pen, width, height, scene.look.isLight)
  pen.drawImage(surface, 0, 0)
  // A large surface holds some hundred megabytes of the graphics card.
  if (isForFile) surface.width = surface.height = 1
  pen.scale(scale, scale)
  d3DrawOverlay(pen, scene, false)
  pen.restore()
}
