import { meanOf } from '../../core/basics/corners'
import { clearEl, mk } from '../../core/markup/element'
import { part } from '../../core/state/easel'
import type { Parcel } from '../../core/state/records'
import { S } from '../../core/state/state'
import { growth } from '../../mapview/contours/contour-labels'
import { cornerPath } from '../../mapview/marks/path-text'
import { markText } from '../../mapview/screen/screen-marks'
import type { FramePainter } from '../../mapview/view/frame'
import { shownParcels } from './land'
import { ringOnStage } from './parcels'

const ringPath = ({ p }: Parcel) => `${cornerPath(ringOnStage(p))}Z`

function writeName(group: SVGGElement, { p, name }: Parcel) {
  const corners = ringOnStage(p)
  if (!name || !corners.length) return
  const [x, y] = meanOf(corners)
  const size = 12.5 * growth()
  const letters = { size, edge: 0.24 * size, anchor: 'middle' as const }
  markText(group, x, y + 0.35 * size, name, '#20301a', letters)
}

/** Sets a parcel off from terrain in its own colour. */
const CASING = { stroke: 'rgba(255,255,255,.7)' }

/**
 * Parcels in the colours of their classes. They are few, and drawn anew in stage pixels: so they are
 * exact at every scale, and lie right on whatever the map shows.
 */
export const landUse: FramePainter = {
  name: 'land use',
  ofMap: true,
  paint() {
    const group = part<SVGGElement>('landG')
    clearEl(group)
    const parcels = shownParcels()
    const width = 1.7 * growth()
    for (const { id, color } of S.land.types) {
      const d = parcels.filter(({ t }) => t === id).map(ringPath)
      if (!d.length) continue
      const joins = { d: d.join(''), 'stroke-linejoin': 'round' }
      mk(
        'path',
        { ...joins, fill: color, 'fill-opacity': 0.34, ...CASING, 'stroke-width': 2 * width },
        group,
      )
      mk('path', { ...joins, fill: 'none', stroke: color, 'stroke-width': width }, group)
    }
    const selected = parcels.find((parcel) => parcel === S.selObj?.ref)
    if (selected) {
      const line = { stroke: '#1a6fd4', 'stroke-width': 3.2, 'stroke-dasharray': '9 5' }
      mk('path', { d: ringPath(selected), fill: 'none', ...line, 'data-ui': 1 }, group)
    }
    for (const parcel of parcels) writeName(group, parcel)
  },
}
