import { computeContours } from './core/contours'
import { cropToSelection } from './core/crop'
import { tolConfirm, tolPrompt } from './core/dialogs'
import { gcj02ToWgs84, wgs84ToGcj } from './core/geodesy'
import { fmt, fmtInt } from './core/numbers'
import { fetchChinaDEM } from './core/online-dem'
import { computeShade } from './core/shade'
import { toggleSide } from './core/sides'
import { S } from './core/state'
import { shellHooks } from './shell/hooks'
import { showHome } from './workbench/home'

/**
 * The names that stand on `window`: for the host's self-test, the start script of an exported
 * courseware and whoever measures the program from outside. The program itself imports.
 */
export function publish() {
  Object.assign(window, { S, fmt, fmtInt })
  Object.assign(window, { fetchChinaDEM, gcj02ToWgs84, wgs84ToGcj })
  Object.assign(window, { computeContours, computeShade, cropToSelection })
  Object.assign(window, { showHome, tolConfirm, tolPrompt, toggleSide, ...shellHooks })
}
