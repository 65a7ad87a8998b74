import { h, setText } from '../../core/markup/element'
import { S } from '../../core/state/state'
import { slideBgOf } from '../../lesson/records/backgrounds'
import { layersFor } from '../../lesson/records/environments'
import type { PageState, SubPage } from '../../lesson/records/state'
import type { Content } from '../windows/windows'
import { mapContent } from './map-content'

const EMPTY = ['这一小页还没有内容', '双击进入，导入地形或贴图片']
const FLAT = ['这一小页还没有 DEM 数据', '双击进去导入地形，这里会实时显示三维']

/** What to tell of a page that shows nothing, if it does. */
function adviceFor(page: PageState): string[] | undefined {
  const { env, deco, view3d } = page
  const isMap = slideBgOf(page) === 'map'
  const isDrawn = env?.layers.some((layer) => layer.annotations.length || layer.symbols.length)
  const hasTerrain = env?.layers.some(({ dem, feat }) => dem || feat)
  if (hasTerrain && isMap) return undefined
  if (isMap && view3d) return FLAT
  const hasBasemap = env?.layers[env.cur]?.settings.bmStyle !== 'none'
  return deco.length || (isMap && (isDrawn || hasBasemap)) ? undefined : EMPTY
}

/**
 * Pages of old projects have no layers until they are opened: then they get those of the page around
 * them. Until then this stands in for one, with the same layers, and the page stays as it was.
 */
function lendLayers(page: SubPage): PageState {
  const { view, cam3d } = page
  return Object.assign(Object.create(page), { env: layersFor(page), view, cam3d })
}

/** The window of a page inside the page. */
export function innerWindow(): Content<SubPage> {
  const content = mapContent()
  const [said, advice] = [h('b'), h('span')]
  const note = h('div', { class: 'map-advice window-advice' }, said, advice)
  let page: SubPage
  let lent: { to: SubPage; from: unknown[]; page: PageState } | undefined

  function borrow(): PageState {
    const from = S.layers.map(({ contours }) => contours)
    const isSame = lent?.to === page && from.length === lent.from.length
    if (!lent || !isSame || from.some((contours, n) => contours !== lent?.from[n])) {
      lent = { to: page, from, page: lendLayers(page) }
    }
    return lent.page
  }
  /** Moves the map. A page that has only borrowed it remembers how it was looked at. */
  const moveMap = (move: () => void) => {
    content.moveMap(move)
    if (page.env || !lent) return
    const { view, cam3d } = lent.page
    Object.assign(page, { view, cam3d })
  }
  return {
    ...content,
    element: h('div', {}, content.element, note),
    get moveMap() {
      return content.hasMap() ? moveMap : undefined
    },
    update(now, W, H) {
      page = now
      const shown = page.env ? page : borrow()
      content.show(shown, W, H)
      const told = adviceFor(shown)
      note.hidden = !told
      setText(said, told?.[0] ?? '')
      setText(advice, told?.[1] ?? '')
    },
  }
}
