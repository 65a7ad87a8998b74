import { $ } from '../core/element'
import { restoreLayerUI, snapshotLayerUI } from '../core/layer-ui'
import { curLayer } from '../core/layers'
import { operation } from '../core/operation'
import { recompute } from '../core/pipeline'
import { S } from '../core/state'
import { chinaViewObj } from '../mapview/basemap'
import { mapModeOn } from '../mapview/view'
import { applySlideBg } from './backgrounds'
import { applyPageEnv, envClone } from './environments'
import { newId } from './objects'
import { LESSON, type Page, type PageState } from './state'

/** The page whose layers, view and panel values the workbench holds. */
let shown: PageState | undefined

export function shownPage(): PageState | undefined {
  return shown
}

/** Controls whose values belong to a page. */
const PARAMS = [
  ...['ctInterval', 'ctBase', 'ctTop', 'workRes', 'ctSmooth', 'ctWidth', 'ctColor', 'ctIndex'],
  ...['ctFill', 'ctLabels', 'baseMode', 'baseOpacity', 'bmStyle', 'bmLabelOn', 'bmRoadOn'],
]

export function lessonParamsNow(): Record<string, string | boolean> {
  const values: Record<string, string | boolean> = {}
  for (const id of PARAMS) {
    const control = $<HTMLInputElement>(id)
    if (control) values[id] = control.type === 'checkbox' ? control.checked : control.value
  }
  return values
}

function lessonParamsRestore(params: Record<string, string | boolean>) {
  for (const id of PARAMS) {
    const control = $<HTMLInputElement>(id)
    const value = params[id]
    if (!control || value === undefined) continue
    if (control.type === 'checkbox') control.checked = value === true
    else control.value = String(value)
  }
}

/** Writes what the workbench shows into the page shown. Cheap: no picture is taken. */
export const lessonCaptureState = operation(() => {
  if (!shown) return
  snapshotLayerUI(curLayer())
  shown.view = { ...S.view }
  shown.view3d = S.view3d
  shown.cam3d = { ...S.cam3d }
  shown.params = lessonParamsNow()
  shown.env = { layers: S.layers, cur: S.cur }
})

/** Puts a page on the stage, without drawing it. */
export function applyPageState(page: PageState) {
  if (shown === page) return
  applyPageEnv(page)
  shown = page
  restoreLayerUI(curLayer())
  if (page.params) lessonParamsRestore(page.params)
  if (page.view) S.view = { ...S.view, ...page.view }
  applySlideBg()
  const layer = curLayer()
  if (layer?.dem && !layer.contours) recompute(false)
}

/** A new page, not yet in the deck, with copies of the layers shown. */
export function newSlideObj(title = `第 ${LESSON.slides.length + 1} 页`): Page {
  return {
    id: newId('s'),
    title,
    deco: [],
    bg: 'blank',
    view: mapModeOn() ? chinaViewObj() : { ...S.view },
    view3d: S.view3d,
    cam3d: { ...S.cam3d },
    params: lessonParamsNow(),
    env: envClone(),
  }
}
