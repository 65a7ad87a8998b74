import { fmt, fmtInt } from './core/numbers'
import { S } from './core/state'

/**
 * The names that stand on `window`: for the host's self-test, the start script of an exported
 * courseware and whoever measures the program from outside. The program itself imports.
 */
export function publish() {
  Object.assign(window, { S, fmt, fmtInt })
}
