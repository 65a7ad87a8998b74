/*
 * Shows a notice when the 3D view has no terrain in any layer, and looks again whenever a fact it
 * depends on is announced.
 */
import { on } from '../core/joints/announce'
import { $ } from '../core/markup/element'
import { isInClass } from '../core/state/mode'
import { S } from '../core/state/state'
import { onNextFrame } from '../mapview/view/frame'

/** Offers terrain where the 3D view has none to show. */
function offerTerrain() {
  const isEmpty = S.view3d && !S.mapHidden && !S.layers.some((layer) => layer.work)
  // In class the notice stays hidden even when the view is empty.
  const isHidden = !isEmpty || isInClass()
  // Writes only on a change, so repeated looks leave the document alone.
  if ($('noTerrain').hidden !== isHidden) $('noTerrain').hidden = isHidden
}

export function startNoTerrain() {
  const look = onNextFrame(offerTerrain)
  for (const fact of ['view', 'layers', 'terrain', 'mode', 'page', 'edit'] as const) on(fact, look)
}
