import type { Wrapper } from '../core/joints/operation'
import { redraw } from '../core/joints/redraw'
import { $, setText } from '../core/markup/element'
import { pageCurLayer, pageLayers } from '../core/state/layers'
import { S, type ViewName } from '../core/state/state'
import { tip, toast } from '../core/windows/messages'
import { setCurLayer } from '../mapview/hand/current-layer'
import { renderLayerPanel } from './layer-panel'

/**
 * Canvas pages are sets of layers with a map view each. Projects may hold several, while the
 * workbench shows one; the few controls for more are hidden, and only the self-test presses them.
 */
const MOST = 4

/** Shows the name of the page that is current, and marks the stage with its number. */
export function updatePageTags() {
  const { classList } = $('stage')
  for (let page = 0; page < MOST; page++) classList.toggle(`pageAt${page}`, page === S.curPage)
  setText($('mainTag').querySelector('b')!, S.pages[S.curPage]?.name ?? '第 1 页')
}

/** Makes a page current, with the layer that was current there. */
function setCurPage(page: number) {
  if (!S.pages[page] || page === S.curPage) return
  S.curPage = page
  const layer = pageCurLayer(page)
  if (layer) setCurLayer(S.layers.indexOf(layer))
  updatePageTags()
  renderLayerPanel()
  redraw()
  const { name } = S.pages[page]
  if (page) tip(`已激活「${name}」：现在导入的数据、图层操作都只作用于这一页`, 3000)
}

function addPage() {
  if (S.pages.length >= MOST) return toast(`最多支持 ${MOST} 块幕布`, 2200, true)
  S.pages.push({ name: `第 ${S.pages.length + 1} 页` })
  S.views[S.pages.length - 1] ??= { x: 0, y: 0, k: 1, init: false }
  setCurPage(S.pages.length - 1)
}

const hasTerrain = (page: number) => pageLayers(page).some(({ work }) => work)

/** The cartography view works on the first page, unless only the current one has terrain. */
export const firstPageForMap: Wrapper<[ViewName], void> = (below) => (view) => {
  if (view === 'map' && (hasTerrain(0) || !hasTerrain(S.curPage))) setCurPage(0)
  below(view)
}

export function startCanvasPages() {
  $('pageAdd').addEventListener('click', addPage)
  for (const [page, letter] of ['A', 'B', 'C', 'D'].entries()) {
    $(`cv2d${letter}`).addEventListener('pointerdown', () => setCurPage(page))
  }
  updatePageTags()
}
