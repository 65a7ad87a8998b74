import type { MapSymbol } from '../../core/state/records'
import { symGet } from '../symbols/symbol-library'

/** The name of a pin that nobody has named yet. */
export const NEW_PIN = '新地标'

/** Gives a symbol another type. It keeps only a name that somebody has typed. */
export function nameAfter({ sym, name }: MapSymbol, type: string): string {
  const isGiven = name && name !== NEW_PIN && name !== symGet(sym)?.name
  return isGiven ? name : (symGet(type)?.name ?? name)
}
