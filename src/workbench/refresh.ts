import { curLayer } from '../core/layers'
import { toast } from '../core/messages'
import { redraw } from '../core/redraw'
import { buildVectorAnno } from '../mapview/annotations'
import { dropBasemap } from '../mapview/basemap'
import { buildVectorContours } from '../mapview/contour-lines'
import { gestureClear } from '../mapview/gesture'

/** Draws everything anew, for a display that has got stuck. Restarts and changes nothing. */
export function refreshDisplay() {
  gestureClear()
  dropBasemap()
  const layer = curLayer()
  if (layer) {
    layer._labSig = ''
    buildVectorContours(layer)
    buildVectorAnno(layer)
  }
  redraw()
  toast('已刷新显示', 1500)
}
