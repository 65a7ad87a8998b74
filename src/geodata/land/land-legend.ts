/*
 * Builds legend rows from the land use classes that have parcels. A hidden class keeps its row,
 * marked as off, so that it can be shown again from there.
 */
import { isAnyIn } from '../../cartography/legend/in-sight'
import type { LegendRow } from '../../cartography/legend/parts'
import { S } from '../../core/state/state'
import { classOf, parcelsOf, turnClass } from './land'
import { ringOnStage } from './parcels'

/** The classes that have parcels. */
export const landLegendRows = () =>
  S.land.types
    .map(({ id, color, name, on }) => ({ id, color, name, on, count: parcelsOf(id).length }))
    .filter(({ count }) => count)

export const landLegend = () =>
  landLegendRows().map(
    ({ id, color, name, on, count }): LegendRow => ({
      key: `land:${id}`,
      name,
      sample: { type: 'area', fill: color, stroke: color },
      count,
      isOff: !on,
      // Looked up at the press: turning a class replaces its object, and a captured one would
      // still tell the old `on`.
      toggle: () => turnClass(classOf(id)!),
      onMap: on ? `land:${id}` : undefined,
      isIn: (area) => parcelsOf(id).some(({ p }) => isAnyIn(ringOnStage(p), area)),
    }),
  )
