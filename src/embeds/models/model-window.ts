import boxSvg from 'lucide-static/icons/box.svg?raw'
import enterSvg from 'lucide-static/icons/mouse-pointer-click.svg?raw'
import { record, text } from '../../core/basics/read-value'
import { h, mk } from '../../core/markup/element'
import { onStage } from '../../core/state/easel'
import { redrawObjects } from '../../lesson/page/draw-objects'
import { boxOf } from '../../lesson/page/object-box'
import type { DrawObject, ObjectBase, ObjectKind } from '../../lesson/records/objects'
import { PAGE_H } from '../../lesson/records/page-scale'
import { drawVectors } from '../../mapview/pictures/vector-picture'
import { pushUndo } from '../../mapview/undo/history'
import { drawBorder, drawLabel } from '../inner/frame'
import { enterWindow, leaveWindow } from '../windows/entered'
import type { Content } from '../windows/windows'
import { takeKeysBack } from './keys'
import { type Model, nameOfModel } from './model'
import { modelBox } from './model-box'
import { drawModelCard } from './model-card'

/** A model in a window on the page. */
export interface ModelObject extends ObjectBase, Model {
  type: 'model'
  /** Its picture and its other path, as the platform's list has them. */
  cover?: string
  landing?: string
}

declare module '../../lesson/records/objects' {
  interface ObjectTypes {
    model: ModelObject
  }
}

const NOTE = '授课时可交互'

/** Page pixels at the lower edge that the bar of a class can cover. */
const BAR = 76

/** The frame of the window. Where no window can be, on cards, a card stands in it. */
const drawFrame: DrawObject<ModelObject> = (group, object, W, H) => {
  const box = boxOf(object, W, H)
  const card = mk('g', { class: 'instead-of-window model-card-drawing', 'data-ui': 1 }, group)
  drawModelCard(card, object, NOTE, box)
  drawBorder(group, box)
  // In class it would hide a part of the model.
  drawLabel(mk('g', { class: 'window-advice' }, group), nameOfModel(object), box)
}

export const modelKind: ObjectKind<ModelObject> = {
  name: nameOfModel,
  icon: boxSvg,
  draw: drawFrame,
  read: record(
    {},
    { name: text, url: text, slug: text, modelId: text, cover: text, landing: text },
  ),
  open: enterWindow,
  menu: (object) => [{ label: '进入交互', icon: enterSvg, run: () => enterWindow(object) }],
}

function exit() {
  leaveWindow()
  takeKeysBack()
}

/** While preparing, a window is moved as all objects are, until it is entered. */
export function modelWindow(first: ModelObject): Content<ModelObject> {
  const button = h('button', { type: 'button', class: 'btn model-exit', onclick: exit }, '退出交互')
  const element = h('div', { class: 'model-window' }, button)
  let object = first
  let shown = ''
  const nameOwn = (id: string) => {
    pushUndo()
    object.modelId = id
    redrawObjects()
  }
  return {
    element,
    update(now) {
      object = now
      const { y, h: height } = boxOf(now)
      element.classList.toggle('low', y + height > PAGE_H - BAR)
      const { url, modelId } = now
      const wanted = JSON.stringify([url, modelId])
      // Whatever isn't on the stage is only pictured, with a card.
      if (wanted === shown || !onStage()) return
      shown = wanted
      element.replaceChildren(modelBox(now, nameOwn), button)
    },
    async picture(pen, scale) {
      const { w, h: height } = boxOf(object)
      const card = mk('svg', { viewBox: `0 0 ${w} ${height}` })
      drawModelCard(card, object, NOTE, { x: 0, y: 0, w, h: height })
      await drawVectors(pen, card, scale)
    },
  }
}
