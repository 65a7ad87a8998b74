/*
 * Shows the current layer in a box, flat or in 3D, and lets the pointer move it. Each window has a
 * page of its own that holds a copy of the layer; an update renews the copy if its source changed,
 * shows the page and turns it to the view that the box keeps. Moves go the other way, from the
 * page back into the box. Both directions set `looked`, which tells the next update whether the
 * view has to be applied again.
 */
import { on } from '../../core/joints/announce'
import { h, setText } from '../../core/markup/element'
import { curLayer } from '../../core/state/layers'
import { tip } from '../../core/windows/messages'
import { redrawObjects } from '../../lesson/page/draw-objects'
import { boxOf } from '../../lesson/page/object-box'
import { fittedWidth } from '../../lesson/page/page-map'
import { LESSON, type PageState } from '../../lesson/records/state'
import { terrainName } from '../../mapview/view/map-name'
import { mapContent } from '../inner/map-content'
import { enterWindow, isEntered } from '../windows/entered'
import type { Content } from '../windows/windows'
import { copyCurrent, type Source, sourceNow } from './current-copy'
import { blockOf, cameraOf, DEFAULT_BLOCK, lookAt, placeNow, placeOf } from './live-view'
import { isBackground, type LiveBox } from './record'

const HINTS = {
  '2d': '拖动平移 · 滚轮缩放 · Esc 退出',
  '3d': '拖动旋转 · 滚轮缩放 · Esc 退出',
}

const ADVICE = {
  '2d': '导入地形后这里会显示分层设色图',
  '3d': '导入地形后这里会显示可旋转的三维地形',
}

/** Lets the pointer move what a box shows, until Escape or a press beside it. */
export function enterBox(box: LiveBox) {
  enterWindow(box)
  const does = box.kind === '3d' ? '框内拖动旋转、滚轮缩放' : '框内可以拖动平移、滚轮缩放'
  tip(`${does}；Esc 或点空白处退出`, 3200)
}

/**
 * A box without a kind counts as flat, so the result can always index HINTS and ADVICE.
 */
export const kindOfBox = ({ kind }: LiveBox) => (kind === '3d' ? '3d' : '2d')

function tagOf(box: LiveBox): string {
  const dem = curLayer()?.dem
  const name = dem && terrainName(dem.name)
  if (kindOfBox(box) === '3d') return name ? `三维地形 · ${name}` : '三维地形'
  return name ? `DEM 图 · ${name}` : '底图'
}

export function liveWindow(first: LiveBox): Content<LiveBox> {
  const content = mapContent()
  const tag = h('span', { class: 'live-tag' })
  const advice = h('span')
  const note = h(
    'div',
    { class: 'map-advice window-advice' },
    h('b', {}, '还没有 DEM 数据'),
    advice,
  )
  const hint = h('span', { class: 'live-hint' })
  const element = h('div', { class: 'live-box' }, content.element, tag, note, hint)
  const page: PageState = { title: '', deco: [], bg: 'map' }
  let box = first
  let source: Source | undefined
  /** What the box says of its view, as far as the page has it. */
  let looked: string | undefined

  /** Page pixels that the page of the map takes in the box. */
  const width = () => {
    const { w, h } = boxOf(box)
    return fittedWidth(w, h)
  }
  // The width is part of it because the map's scale is worked out from it: a resized box needs a
  // new look even with the same view.
  const lookOf = () => JSON.stringify([box.view, kindOfBox(box), width()])
  function look() {
    const extent = curLayer()?.dem?.geoInfo()
    // The box's view may be partial, so it is laid over the defaults: with only z: 6 it keeps the
    // middle of the terrain and takes zoom 6.
    if (page.view3d) page.cam3d = cameraOf({ ...DEFAULT_BLOCK, ...box.view })
    else content.moveMap(() => lookAt({ ...placeOf(extent), ...box.view }, width()))
    looked = lookOf()
  }
  /** Keeps with the box how its map is looked at now. */
  function keepLook() {
    const view = page.cam3d && page.view3d ? blockOf(page.cam3d) : placeHere()
    // Fields of the other kind stay: turning a 3D box leaves a stored lon, lat and z alone.
    if (view) box.view = { ...box.view, ...view }
    // Marks the move as applied, or the next update would set the view once more.
    looked = lookOf()
  }
  function placeHere() {
    let place: ReturnType<typeof placeNow>
    // S.view stands for this box only while moveMap runs, so the place is read inside and carried
    // out in a variable.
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
      page.view3d = kindOfBox(box) === '3d'
      // Gives back the same object while nothing has changed, so comparing identity is enough.
      const now = sourceNow(source)
      if (now !== source || !page.env) {
        page.env = copyCurrent(page.env)
        // Another source can have another extent, so the look is worked out anew.
        looked = undefined
      }
      source = now
      // Must come before the look, since the content ignores moves until it has a page and a size.
      content.show(page, W, H)
      if (looked !== lookOf()) {
        look()
        content.redraw()
      }
      setText(tag, tagOf(box))
      setText(hint, HINTS[kindOfBox(box)])
      setText(advice, ADVICE[kindOfBox(box)])
      note.hidden = !!curLayer()?.dem
    },
    get moveMap() {
      // Undefined means that the pointer can't move the map: outside teaching, only an entered box
      // or a background moves.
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
  for (const fact of ['terrain', 'layers'] as const) on(fact, redrawObjects)
}
