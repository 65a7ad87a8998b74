/*
 * Sets the page zoom from buttons, slider, keys and the kept value. Changes by the user go through
 * `setPageZoom`, which limits the zoom, resizes the page, updates the display and keeps the value.
 * The zoom itself lives in `page-frame`.
 */
import { keep, kept } from '../core/basics/keep'
import { clamp } from '../core/basics/numbers'
import { holdsCtrl, type KeyHandler } from '../core/input/input'
import { $, setText } from '../core/markup/element'
import { pageZoom, scalePage } from './page-frame'

const KEY = 'tolvane.ppt.zoom'
const LOWEST = 0.4
const HIGHEST = 2.2
const STEP = 0.16

function render() {
  const percent = Math.round(pageZoom() * 100)
  setText($('pgZoomVal'), `${percent}%`)
  $<HTMLInputElement>('pgZoomRange').value = String(percent)
}

/** Shows the page larger or smaller on the stage; 1 fits it in. Remembered for the next start. */
export function setPageZoom(wanted: number) {
  const zoom = clamp(wanted, LOWEST, HIGHEST)
  // At a limit nothing happens: from 2.2 a further step gives 2.36, which is cut to 2.2 again. The
  // tolerance covers rounding in sums of 0.16.
  if (Math.abs(zoom - pageZoom()) < 0.001) return
  scalePage(zoom)
  render()
  keep(KEY, String(zoom))
}

/** Ctrl with 0, + and -, outside text fields. */
export const pageZoomKeys: KeyHandler = {
  key(event) {
    if (!holdsCtrl(event)) return false
    if (event.key === '0') setPageZoom(1)
    else if (event.key === '+' || event.key === '=') setPageZoom(pageZoom() + STEP)
    else if (event.key === '-') setPageZoom(pageZoom() - STEP)
    else return false
    return true
  },
}

export function startPageZoom() {
  // Text that isn't a number becomes NaN and fails the check, so the zoom stays as it was.
  const stored = Number(kept(KEY) ?? 1)
  if (stored > 0 && Number.isFinite(stored)) scalePage(clamp(stored, LOWEST, HIGHEST))
  render()
  $('pgOut').addEventListener('click', () => setPageZoom(pageZoom() - STEP))
  $('pgIn').addEventListener('click', () => setPageZoom(pageZoom() + STEP))
  $('pgZoomVal').addEventListener('dblclick', () => setPageZoom(1))
  $('pgZoomRange').addEventListener('input', (event) =>
    setPageZoom(Number((event.target as HTMLInputElement).value) / 100),
  )
}
