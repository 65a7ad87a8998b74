import { $ } from './element'

/** Hears what is pressed on the stage. Answers true when it took the press: nobody else acts then. */
export interface PointerLayer {
  name: string
  press?(event: PointerEvent): boolean
  double?(event: MouseEvent): boolean
  menu?(event: MouseEvent): boolean
}

/** Hears keys. Answers true when it took the key. */
export interface KeyLayer {
  name: string
  /** Also hears keys typed into a text field or a list. */
  inFields?: boolean
  key(event: KeyboardEvent): boolean
}

/** Who hears presses and keys, in order. `start.ts` fills both. */
export const pointerLayers: PointerLayer[] = []
export const keyLayers: KeyLayer[] = []

const FIELDS = 'input:not([type=button]):not([type=checkbox]):not([type=radio]), textarea, select'

/** Whether keys that go to this element edit it. */
export function isField(target: EventTarget | null): boolean {
  return target instanceof HTMLElement && (target.matches(FIELDS) || target.isContentEditable)
}

function take(event: Event, taken: boolean) {
  if (!taken) return
  event.preventDefault()
  event.stopImmediatePropagation()
}

export function startInput() {
  const stage = $('stage')
  const route = (
    type: 'pointerdown' | 'dblclick' | 'contextmenu',
    part: 'press' | 'double' | 'menu',
  ) =>
    stage.addEventListener(
      type,
      (event) =>
        take(
          event,
          pointerLayers.some((layer) => layer[part]?.(event as PointerEvent)),
        ),
      true,
    )
  route('pointerdown', 'press')
  route('dblclick', 'double')
  route('contextmenu', 'menu')

  window.addEventListener('keydown', (event) => {
    if (event.isComposing || event.keyCode === 229) return
    const typing = isField(event.target)
    take(
      event,
      keyLayers.some((layer) => (layer.inFields || !typing) && layer.key(event)),
    )
  })
}
