import { on } from '../../core/joints/announce'
import { redraw } from '../../core/joints/redraw'
import { settingsNow } from '../../core/state/layers'
import { S } from '../../core/state/state'
import { activePage, LESSON, type PageState } from './state'

/** Whether a page shows its map or is a blank sheet, such as one with a model in place of the map. */
export function slideBgOf(page?: PageState & { type?: string }): 'blank' | 'map' {
  return page?.bg === 'blank' || page?.type === 'model' ? 'blank' : 'map'
}

/** Whether the workbench has a map to show: a basemap, or something on a layer. */
export function hasMapContent(): boolean {
  if (settingsNow().bmStyle !== 'none') return true
  return S.layers.some((layer) => layer.work || layer.annotations.length || layer.symbols.length)
}

/**
 * Shows or hides the map, as the page being edited has it; the next frame draws it. A page with a map
 * to show is a map page, unless the teacher made it a blank one.
 */
export function applySlideBg() {
  const page = activePage()
  if (page?.bg === 'blank' && !page.bgManual && hasMapContent()) page.bg = 'map'
  S.mapHidden = !!LESSON.mode && slideBgOf(page) === 'blank'
  document.body.classList.toggle('page-blank', S.mapHidden)
}

/** Content that arrives on a page that had none brings its map into view. */
function followContent() {
  const wasHidden = S.mapHidden
  applySlideBg()
  if (wasHidden && !S.mapHidden) redraw()
}

export function startBackgrounds() {
  for (const fact of ['basemap', 'layers', 'terrain'] as const) on(fact, followContent)
}
