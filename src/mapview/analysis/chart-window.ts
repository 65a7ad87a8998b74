import { announce, on } from '../../core/joints/announce'
import { redraw } from '../../core/joints/redraw'
import { curLayer } from '../../core/state/layers'
import { isInClass } from '../../core/state/mode'
import { type Layer, S, type Tool } from '../../core/state/state'
import { tip } from '../../core/windows/messages'
import { type FloatingWindow, floatingWindow } from '../../core/windows/windows'
import { endTools } from '../hand/tools'

interface Chart<Result extends object> {
  name: string
  /** What draws the line. */
  tool: Tool
  /** Where a layer has the line, and where it keeps that its chart was closed. */
  line: 'profile' | 'losLine'
  closed: 'pfClosed' | 'losClosed'
  /** What there is to show of a layer. */
  resultOf(layer: Layer): Result | undefined
  /** Writes it into the window, and into panels that tell of the line while that is closed. */
  write(result: Result | undefined): void
}

export interface ChartWindow extends FloatingWindow {
  /** Shows what there is now, or goes. */
  follow(): void
}

/**
 * The window with the chart of a line on the current layer. It comes and goes with the line, and stays
 * closed where somebody has closed it, until somebody opens it: a question isn't answered by its page.
 */
export function chartWindow<Result extends object>(
  panel: HTMLElement,
  { name, tool, line, closed, resultOf, write }: Chart<Result>,
): ChartWindow {
  /** What is told now: a result, or else a line that has none. */
  let told: object | undefined
  const window = floatingWindow(panel, {
    name,
    isChart: true,
    closed() {
      keep(true)
      endTools(tool)
    },
  })
  const follow = () => {
    const layer = curLayer()
    const result = layer && resultOf(layer)
    const isShown = !!result && !layer[closed]
    if (!isShown && window.isOpen()) window.close()
    if (isShown && !window.isOpen()) window.open()
    const news = result ?? layer?.[line]
    if (news !== told) write(result)
    told = news
  }
  /** Projects hold it; what is closed in class is open again afterwards, and the other way round. */
  const keep = (isClosed: boolean) => {
    if (!curLayer() || !!S[closed] === isClosed) return
    S[closed] = isClosed
    redraw()
    if (isInClass()) return
    announce('edit')
    if (isClosed && S[line]) tip('点一下图上的这条线，图表会再打开', 2800)
  }
  for (const fact of ['layers', 'terrain', 'edit'] as const) on(fact, follow)
  return {
    ...window,
    follow,
    open() {
      keep(false)
      follow()
      if (window.isOpen()) window.open()
    },
    close() {
      window.close()
      keep(true)
    },
  }
}
