import './live.css'
import { on } from '../../core/announce'
import { h, setText } from '../../core/element'
import { curLayer } from '../../core/layers'
import { tip } from '../../core/messages'
import type { Layer } from '../../core/state'
import { copyOf } from '../../lesson/copies'
import { boxOf } from '../../lesson/deco-box'
import { decoRedraw } from '../../lesson/deco-layer'
import { envClone, liveEnv } from '../../lesson/environments'
import { fittedWidth } from '../../lesson/page-map'
import { type Env, LESSON, type PageState } from '../../lesson/state'
import { mapContent } from '../inner/map-content'
import { enterWindow, isEntered } from '../windows/entered'
import type { Content } from '../windows/windows'
import { blockOf, cameraOf, DEFAULT_BLOCK, lookAt, placeNow, placeOf } from './live-view'
import { isBackground, type LiveBox } from './record'

const HINTS = {
  '2d': '拖动平移 · 滚轮缩放 · Esc 退出',
  '3d': '拖动旋转 · 滚轮缩放 · Esc 退出',
}

const NOTES = {
  '2d': ['还没有 DEM 数据', '导入地形后这里会显示分层设色图'],
  '3d': ['还没有 DEM 数据', '导入地形后这里会显示可旋转的三维地形'],
}

/** Lets the pointer move what a box shows, until Escape or a press beside it. */
export function enterBox(box: LiveBox) {
  enterWindow(box)
  const does = box.kind === '3d' ? '框内拖动旋转、滚轮缩放' : '框内可以拖动平移、滚轮缩放'
  tip(`${does}；Esc 或点空白处退出`, 3200)
}

export const kindOfBox = ({ kind }: LiveBox) => (kind === '3d' ? '3d' : '2d')

/** What a copy of a layer was made from. */
interface Source {
  /** Replaced whole when they change. */
  heavy: unknown[]
  drawn: unknown
}

/** The source of a copy of the current layer: the one before as long as nothing has changed. */
function sourceNow(before?: Source): Source {
  const { id, dem, contours, baseCanvas, ...layer } = curLayer() ?? {}
  const { opacity, sub, annotations, symbols, elevMarks, routes } = layer as Partial<Layer>
  const heavy = [id, dem, contours, baseCanvas]
  const drawn = copyOf([opacity, sub, annotations, symbols, elevMarks, routes], before?.drawn)
  const isSame = drawn === before?.drawn && heavy.every((part, n) => part === before?.heavy[n])
  return before && isSame ? before : { heavy, drawn }
}

/**
 * A copy of the current layer. It follows the panels, as that does. It takes the place of the copy
 * before, so that what is drawn of that stays as far as it is the same.
 */
function copyCurrent(before?: Env): Env {
  const layer = curLayer()
  const env = envClone({ layers: layer ? [layer] : [], cur: 0, ground: liveEnv().ground })
  env.layers = env.layers.map((copy) => {
    const { id, ...fields } = { ...copy, visible: true, ui: undefined }
    return Object.assign(before?.layers[0] ?? copy, fields)
  })
  return env
}

function tagOf(box: LiveBox): string {
  const dem = curLayer()?.dem
  if (kindOfBox(box) === '3d') return dem ? `三维地形 · ${dem.name || 'DEM'}` : '三维地形'
  return dem ? `DEM 图 · ${dem.name || '地形'}` : '底图'
}

export function liveWindow(first: LiveBox): Content<LiveBox> {
  const kind = kindOfBox(first)
  const content = mapContent()
  const tag = h('span', { class: 'live-tag' })
  const [said, advice] = NOTES[kind]
  const note = h('div', { class: 'map-advice window-advice' }, h('b', {}, said), advice)
  const hint = h('span', { class: 'live-hint' }, HINTS[kind])
  const element = h('div', { class: 'live-box' }, content.element, tag, note, hint)
  const page: PageState = { title: '', deco: [], bg: 'map', view3d: kind === '3d' }
  page.params = { bmStyle: 'street' }
  let box = first
  let source: Source | undefined
  /** What the box says of its view, as far as the page has it. */
  let looked: string | undefined

  /** Page pixels that the page of the map takes in the box. */
  const width = () => {
    const { w, h } = boxOf(box)
    return fittedWidth(w, h)
  }
  const lookOf = () => JSON.stringify([box.view, width()])
  function look() {
    const extent = curLayer()?.dem?.geoInfo()
    if (kind === '3d') page.cam3d = cameraOf({ ...DEFAULT_BLOCK, ...box.view })
    else content.moveMap(() => lookAt({ ...placeOf(extent), ...box.view }, width()))
    looked = lookOf()
  }
  /** Keeps with the box how its map is looked at now. */
  function keepLook() {
    const view = page.cam3d && kind === '3d' ? blockOf(page.cam3d) : placeHere()
    if (view) box.view = { ...box.view, ...view }
    looked = lookOf()
  }
  function placeHere() {
    let place: ReturnType<typeof placeNow>
    content.moveMap(() => {
      place = placeNow(width())
    })
    return place
  }

  return {
    element,
    picture: content.picture,
    comes: content.comes,
    close: content.close,
    update(object, W, H) {
      box = object
      const now = sourceNow(source)
      if (now !== source || !page.env) {
        page.env = copyCurrent(page.env)
        looked = undefined
      }
      source = now
      content.show(page, W, H)
      if (looked !== lookOf()) {
        look()
        content.redraw()
      }
      setText(tag, tagOf(box))
      note.hidden = !!curLayer()?.dem
    },
    get moveMap() {
      if (LESSON.mode !== 'teach' && !isEntered(box) && !isBackground(box)) return undefined
      return (move: () => void) => {
        content.moveMap(move)
        keepLook()
      }
    },
  }
}

/** Boxes show another terrain as soon as the page has it. */
export function startLiveBoxes() {
  for (const fact of ['terrain', 'layers'] as const) on(fact, decoRedraw)
}
