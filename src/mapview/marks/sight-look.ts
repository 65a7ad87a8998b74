import type { Layer } from '../../core/state/state'
import { BLOCKED, CLEAR, TOOL_BLUE } from './style'

/**
 * How the map and its legend show the line of sight of a layer. What was found is told only beside its
 * chart: whoever closes that leaves a question open.
 */
export function sightLook({ losLine, losClosed }: Layer) {
  if (!losLine || losClosed) return { name: '通视线', color: TOOL_BLUE }
  const { blocked, worst } = losLine
  return blocked
    ? { name: '通视线（不通视）', color: BLOCKED, worst }
    : { name: '通视线（通视）', color: CLEAR, worst }
}
