import { redraw } from '../core/joints/redraw'
import { S } from '../core/state/state'
import { toast } from '../core/windows/messages'
import { fitAllLayers, fitView } from '../mapview/hand/fits'
import { reset3dCam } from '../terrain3d/camera'

function fitTerrain3d() {
  reset3dCam(false)
  redraw()
}

/** Shows the whole terrain of the current layer, in whichever view is shown. */
export function fitCurrentLayer() {
  if (S.view3d) fitTerrain3d()
  else fitView()
}

/** Shows all visible layers together; the 3D view shows one. */
export function fitLayers() {
  if (S.view3d) fitTerrain3d()
  else fitAllLayers()
  toast('已缩放到全部图层范围', 1800)
}
