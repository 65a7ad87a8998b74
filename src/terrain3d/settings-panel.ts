import { $ } from '../core/markup/element'
import { curLayer } from '../core/state/layers'
import { type Layer, S, type ViewName } from '../core/state/state'
import { toast } from '../core/windows/messages'
import { dropRefused } from '../mapview/undo/history'
import { request3d } from '../mapview/view/frame'
import { syncParamLabels } from '../terrain/contours/layer-ui'
import { reset3dCam } from './camera'
import { whyNoSatellite } from './satellite'

const CONTROLS = 'input:not(#d3Sat), select'

function followControls() {
  syncParamLabels()
  request3d()
}

async function switchSatellite() {
  const box = $<HTMLInputElement>('d3Sat')
  request3d()
  const whyNot = box.checked && (await whyNoSatellite())
  if (!whyNot || !box.checked) return
  box.checked = false
  dropRefused()
  toast(whyNot, 3600, true)
}

function turnBack() {
  reset3dCam(true)
  request3d()
}

/** Entering the 3D view begins with the whole terrain from the usual side. */
export const startFromFront = (below: (view: ViewName) => void) => (view: ViewName) => {
  // A tool only had the page flat for a while.
  if (view === '3d' && S.shown !== 'flat') reset3dCam(true)
  below(view)
}

/** The step after a terrain was computed: the camera frames it anew. */
export function frameTerrain(layer: Layer) {
  if (S.view3d && layer === curLayer()) reset3dCam(true)
}

export function startSettings3d() {
  for (const control of $('sec3d').querySelectorAll<HTMLElement>(CONTROLS)) {
    control.addEventListener('change', followControls)
    control.addEventListener('input', followControls)
  }
  $('d3Sat').addEventListener('change', switchSatellite)
  $('d3Reset').addEventListener('click', turnBack)
}
