import { on } from '../../core/joints/announce'
import { $ } from '../../core/markup/element'
import { serviceAddress } from '../../core/outside/services'
import { toast } from '../../core/windows/messages'

/**
 * A school may have an atlas page of its own, which then takes the place of the built-in map on the
 * page frame. It is asked for once in a run.
 */
let state: 'not asked' | 'loading' | 'loaded' | 'failed' = 'not asked'

/** The size that the page is laid out in, whatever size it is shown at. */
const WIDTH = 1280
const HEIGHT = 720

const LOAD_TIME = 2500

/** Whether there is such a page, as far as is known. */
export const hasCompanionPage = () => !!serviceAddress('atlasPage') && state !== 'failed'

function fitFrame() {
  const { clientWidth, clientHeight } = $('pageWrap')
  const scale = Math.min(clientWidth / WIDTH, clientHeight / HEIGHT)
  $('atlasFrame').style.transform = `scale(${scale.toFixed(4)})`
}

/** Shows the page. Where it can't be loaded, `failed` is called, once. */
export function showCompanionPage(failed: () => void) {
  $('atlasPage').hidden = false
  fitFrame()
  if (state !== 'not asked') return
  state = 'loading'
  const giveUp = () => {
    if (state !== 'loading') return
    state = 'failed'
    toast('没找到专题地图文件，已切回内置专题视图', 3200)
    failed()
  }
  // Unlike a frame, an object tells a page from the browser's own words about a missing one.
  const frame = $<HTMLObjectElement>('atlasFrame')
  frame.addEventListener('load', () => {
    if (state === 'loading') state = 'loaded'
  })
  frame.addEventListener('error', giveUp)
  frame.data = serviceAddress('atlasPage')
  setTimeout(giveUp, LOAD_TIME)
}

export function startCompanionPage() {
  on('frame size', fitFrame)
}
