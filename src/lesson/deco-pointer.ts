import { on } from '../core/announce'
import { $ } from '../core/element'
import type { KeyLayer, PointerLayer } from '../core/input'
import { clamp } from '../core/numbers'
import type { MapSnapshot } from '../mapview/undo-map'
import { commitTextInput } from '../mapview/text-input'
import { commitGesture, takeGesture } from './deck-history'
import { boxOf, type Corner, decoHandleAt, decoHit, type ObjectBox, putBox } from './deco-box'
import { selectDeco } from './deco-edit'
import { decoRedraw } from './deco-layer'
import { setGuides } from './deco-marks'
import { openDecoMenu } from './deco-menu'
import { resizeBox, snap } from './deco-moves'
import { editDecoText } from './deco-text-editor'
import type { PageObject } from './objects'
import { PAGE_H, PAGE_W, pageScale, screenToPage } from './page-scale'
import { LESSON } from './state'

/** An object that the pointer moves, or resizes by a corner. */
interface Drag {
  object: PageObject
  corner?: Corner
  /** The press in page pixels, and the object then. */
  px: number
  py: number
  start: Pick<PageObject, 'x' | 'y' | 'w' | 'h'>
  box: ObjectBox
  keepsRatio: boolean
  /** The state before the first change; a press that changes nothing has none. */
  before?: MapSnapshot
}

let drag: Drag | undefined

/** Whether an object is being moved or resized. What is heavy waits until then. */
export const isDecoDragged = () => !!drag?.before
