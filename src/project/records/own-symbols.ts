import type { SymbolCategory } from '../../cartography/symbols/item'
import { importedSymbols } from '../../cartography/symbols/symbol-library'
import type { LayerRecord, Snapshot } from './records'

/** The layers of a project on all its pages. */
function layersOf({ layers, lesson }: Snapshot): LayerRecord[] {
  const pages = lesson?.slides ?? []
  const maps = pages.flatMap(({ env, decoEnv = [] }) => [env, ...decoEnv.map((page) => page.env)])
  return [...layers, ...maps.flatMap((map) => map?.layers ?? [])]
}

/** The imported symbols that a project uses. */
export function ownSymbols(project: Snapshot): SymbolCategory[] {
  const placed = layersOf(project).flatMap(({ symbols = [] }) => symbols)
  return importedSymbols(new Set(placed.map(({ sym }) => sym)))
}
