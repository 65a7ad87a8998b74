import { operation } from '../../core/joints/operation'

/**
 * Pixels that the lower edge of a map of this height leaves free, for what lies there between `left` and
 * `right`. What floats over the map stands above.
 */
export const footRoom = operation((_height: number, _left: number, _right: number) => 0)
