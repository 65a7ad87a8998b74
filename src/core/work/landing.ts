import { operation } from '../joints/operation'
import { drawOn, outOfSight } from '../state/easel'
import { pageCurLayer } from '../state/layers'
import { type Layer, S } from '../state/state'
import { toast } from '../windows/messages'

/*
 * What comes late, such as a file that is read or the answer of a service, lands where it was asked for.
 * Take `askingPage()` when the work begins, and put the result in by `landOn`: that runs your ordinary code
 * as if the page were on the stage, while another one is shown. Edits, undo steps and messages are those of
 * that page.
 */

/**
 * The page that asked for something which comes late: the lesson page, or the page inside one, that
 * has this list of layers, and the canvas page.
 */
export interface AskingPage {
  layers: Layer[]
  canvas: number
}

/** The page being edited. Remember it when work begins whose result belongs there. */
export const askingPage = (): AskingPage => ({ layers: S.layers, canvas: S.curPage })

/** Acts on another canvas page than the one shown. */
function onCanvas(page: number, act: () => void) {
  const layer = pageCurLayer(page)
  const cur = layer ? S.layers.indexOf(layer) : -1
  const { name } = S.pages[page]
  drawOn(outOfSight(name), { curPage: page, cur }, act)
}

/**
 * Runs `act` as if this page were on the stage, which goes on showing what it shows. False when the
 * page is gone: then nothing happens.
 */
export const actOn = operation(({ layers, canvas }: AskingPage, act: () => void): boolean => {
  if (layers !== S.layers || !S.pages[canvas]) return false
  if (canvas === S.curPage) act()
  else onCanvas(canvas, act)
  return true
})

/**
 * Lets `put` add what came late to the page that asked for it. When that is gone, the user is told
 * that this one, `what`, was not put in.
 */
export function landOn(page: AskingPage, what: string, put: () => void): boolean {
  const isThere = actOn(page, put)
  if (!isThere) toast(`${what}没有放进去：要放它的页面已经不在了`, 5000, true)
  return isThere
}
