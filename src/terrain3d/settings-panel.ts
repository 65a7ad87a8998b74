import { putSettings } from '../core/input/panels'
import { on } from '../core/joints/announce'
import { $ } from '../core/markup/element'
import { curLayer } from '../core/state/layers'
import { isMadeOf } from '../core/state/settings'
import { type Layer, S, type ViewName } from '../core/state/state'
import { toast } from '../core/windows/messages'
import { setView } from '../mapview/hand/tools'
import { dropRefused } from '../mapview/undo/history'
import { request3d } from '../mapview/view/frame'
import { reset3dCam } from './camera'
import { whyNoSatellite } from './satellite'

async function switchSatellite() {
  const whyNot = S.settings.d3Sat && (await whyNoSatellite())
  if (!whyNot || !S.settings.d3Sat) return
  putSettings({ d3Sat: false })
  dropRefused()
  toast(whyNot, 3600, true)
}

function turnBack() {
  if (!S.view3d) return setView('3d')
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
  on('settings', (ids, isMade) => {
    if (isMadeOf(ids, 'relief')) request3d()
    if (isMade && ids.includes('d3Sat')) switchSatellite()
  })
  $('d3Reset').addEventListener('click', turnBack)
}
