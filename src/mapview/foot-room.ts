import { operation } from '../core/operation'

/**
 * Pixels that the lower edge of a map of this height leaves free, for what the page writes there. What
 * floats over the map stands above.
 */
export const footRoom = operation((_height: number) => 0)
