import { on } from '../../core/joints/announce'
import type { DEM } from '../../core/state/dem'
import { type Layer, S } from '../../core/state/state'
import { HIST, lastingSteps, type Step } from './history'
import { historyParts } from './undo-map'

/** So many bytes of terrain may be there for undo steps alone. */
const MOST = 256 * 2 ** 20

type Samples = DEM['data']

const samplesOf = (layers: Layer[]): Samples[] =>
  layers.flatMap(({ dem, _original }) => (dem && _original ? [dem.data, _original.data] : []))

function heldBy({ content, map }: Step): Samples[] {
  const beside = [...map.parts].flatMap(([part, value]) => part.layers?.(value) ?? [])
  return [
    ...content.flatMap(({ dem }) => dem?.data ?? []),
    ...samplesOf([...map.layers, ...beside]),
  ]
}

/** Terrain that is still on a page. */
const inUse = () =>
  samplesOf([...S.layers, ...historyParts.flatMap((part) => part.layers?.() ?? [])])

/**
 * Drops steps while they keep too much terrain that was cut off or deleted: first those farthest ahead,
 * then the oldest. The next one either way stays.
 */
function dropHeavySteps() {
  const used = new Set(inUse())
  const weight = () => {
    const held = new Set(lastingSteps().flatMap(heldBy))
    return [...held].reduce((sum, data) => sum + (used.has(data) ? 0 : data.byteLength), 0)
  }
  const dispensable = () => [HIST.r, HIST.u].find((steps) => steps.length > 1)
  while (dispensable() && weight() > MOST) dispensable()!.shift()
}

export function startHistoryMemory() {
  on('terrain', dropHeavySteps)
  on('layers', dropHeavySteps)
}
