/** What the built document publishes on `window`, as far as the self-test uses it. */

export interface Grid {
  cols: number
  rows: number
  geo?: unknown
}

interface Affine {
  ox: number
  sx: number
}

export interface Layer {
  id: number
  page?: number
  opacity: number
  dem?: Grid
  work?: Grid
  contours?: { count: number }
}

/**
 * Extends Layer because the exercises read dem and work straight from the state as those of the
 * current layer: S.dem is expected to be empty right after a layer is added.
 */
interface State extends Layer {
  layers: Layer[]
  cur: number
  curPage: number
  pages: unknown[]
  view: { x: number; y: number; k: number }
  profile?: { ax: number; ay: number; bx: number; by: number }
  profileResult?: { dist: number }
  /**
   * The visible part of the profile as shares of its length: 0 and 1 show all of it.
   */
  pfX0: number
  pfX1: number
  pfYExag: number
  pfHover?: object
  losLine?: object
  los?: { blocked: boolean }
  /**
   * Has to be set before setDEM, so that the terrain goes into a layer of its own.
   */
  nextLoadNewLayer: boolean
}

interface Published {
  S: State
  DEM: new (cols: number, rows: number, data: Float32Array, options: object) => { valid: number }
  IDENT_AFF: Affine
  affineBetween(layer: object, base: object): Affine | undefined
  layerAffine(layer: Layer): Affine | undefined
  layerG(layer: Layer, part: string): Element
  geoLayerCount(): number
  wgs84ToGcj(lon: number, lat: number): [number, number]
  gcj02ToWgs84(lon: number, lat: number): [number, number]
  setTool(tool: string): void
  setCurLayer(index: number): void
  setDEM(dem: object): unknown
  recompute(isQuiet: boolean): Promise<unknown>
  /** Has the current layer take what was written into the panels. */
  snapshotLayerUI(): void
  refreshProfile(isFast: boolean): void
  drawPfChart(): void
  pfZoomAt(at: number, factor: number): void
  pfYScale(factor: number): void
  pfViewReset(): void
  toggleSide(side: string): void
  scaleStrokesForExport(root: Element, factor: number): number
  renderLayerPanel(): void
  draw2d(): void
  exportPNG(): void
}

/**
 * The cast checks nothing at run time: a name the document doesn't publish shows up only when it
 * is used.
 */
export const doc = window as unknown as Published

/**
 * The cast hides a null for a missing element, so callers that test for presence still have to use
 * ?. or !!.
 */
export const byId = <E extends HTMLElement = HTMLElement>(id: string) =>
  document.getElementById(id) as E

export const wait = (ms: number) => new Promise<void>((resolve) => setTimeout(resolve, ms))

/**
 * Gives a number again, not a text, so that a result can be compared with ===: 0.4004 at two
 * digits is 0.4.
 */
export const round = (value: number, digits: number) => Number(value.toFixed(digits))

/**
 * The listeners run before dispatchEvent returns, so what they change at once can be read on the
 * next line. A missing target throws, which ends the exercise instead of passing unnoticed.
 */
export function press(target: string | Element | null | undefined) {
  const element = typeof target === 'string' ? byId(target) : target
  if (!element) throw new Error(`Nothing to press: ${target}`)
  element.dispatchEvent(new MouseEvent('click', { bubbles: true, cancelable: true }))
}

/** Presses at the first place, moves to the second and releases there. */
export function drag(target: Element, [x0, y0]: number[], [x1, y1]: number[]) {
  // Coordinates are those of the viewport, as getBoundingClientRect gives them.
  const send = (type: string, clientX: number, clientY: number, buttons: number) =>
    target.dispatchEvent(
      new PointerEvent(type, {
        bubbles: true,
        cancelable: true,
        clientX,
        clientY,
        buttons,
        pointerId: 1,
        pointerType: 'mouse',
        isPrimary: true,
      }),
    )
  send('pointerdown', x0, y0, 1)
  // A stop halfway gives the handlers two moves: from 0 to 100 they see 50, then 100.
  send('pointermove', (x0 + x1) / 2, (y0 + y1) / 2, 1)
  send('pointermove', x1, y1, 1)
  send('pointerup', x1, y1, 0)
}
