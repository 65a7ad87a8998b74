import { $ } from '../core/element'
import { makeLayer, S } from '../core/state'
import { openDeck } from '../lesson/pages'
import { resetMapView } from '../mapview/basemap'
import { setView } from '../mapview/tools'
import { updatePageTags } from '../workbench/canvas-pages'
import { markOnly } from './changes'
import { setProject } from './current'

const emptyView = () => ({ x: 0, y: 0, k: 1 })

/** Street map with all its switches on, and no words around the map. */
function putBasemap() {
  $<HTMLSelectElement>('bmStyle').value = 'street'
  for (const id of ['bmLabelOn', 'bmRoadOn', 'bmFix']) $<HTMLInputElement>(id).checked = true
  for (const id of ['mapTitle', 'mapAuthor']) if ($(id)) $<HTMLInputElement>(id).value = ''
  resetMapView()
}

/** Puts an empty project in place of the workspace: one page on the street map. */
export function projWipeAll() {
  if (S.view3d || S.mapMode) setView('2d')
  S.pages = [{ name: '页面 1' }]
  S.pageCur = [null, null, null, null]
  S.curPage = 0
  S.views = S.pageCur.map(emptyView)
  S.mapFx = S.symArea = undefined
  putBasemap()
  openDeck([], 0, { layers: [makeLayer(undefined, '图层 1')], cur: 0 })
  updatePageTags()
  setProject({})
  markOnly('autosave', 'project')
}
