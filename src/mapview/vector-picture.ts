import { $, setAttr } from '../core/element'
import { stageSize } from './view'

/**
 * Widens the lines that keep their width on screen, for a picture with more pixels than the screen.
 * Lines in units of the map grow with it by themselves. Answers how many there are.
 */
export function scaleStrokesForExport(root: Element, scale: number): number {
  let scaled = 0
  for (const line of root.querySelectorAll('[vector-effect][stroke-width]')) {
    const width = Number.parseFloat(line.getAttribute('stroke-width') ?? '')
    if (Number.isNaN(width)) continue
    line.setAttribute('stroke-width', String(width * scale))
    scaled++
  }
  return scaled
}

/** Marks that only serve editing, such as selection frames. */
function dropHandles(root: Element) {
  for (const mark of root.querySelectorAll('[data-ui]')) mark.remove()
}

/**
 * A picture of a vector layer as the stage shows it, `width` by `height` pixels. The layer of the
 * contours brings the marks along that lie above it.
 */
export async function svgToImage(
  svg: Element,
  width: number,
  height: number,
  scale: number,
): Promise<HTMLImageElement> {
  const copy = svg.cloneNode(true) as SVGSVGElement
  if (svg === ($('vecLayer') as Element)) copy.append($('gScreen').cloneNode(true))
  dropHandles(copy)
  setAttr(copy, 'width', width)
  setAttr(copy, 'height', height)
  if (!copy.hasAttribute('viewBox')) setAttr(copy, 'viewBox', `0 0 ${stageSize().join(' ')}`)
  copy.removeAttribute('style')
  scaleStrokesForExport(copy, scale)
  const text = new XMLSerializer().serializeToString(copy)
  const picture = new Image()
  picture.src = `data:image/svg+xml;charset=utf-8,${encodeURIComponent(text)}`
  await picture.decode().catch((error) => {
    throw new Error('矢量层栅格化失败', { cause: error })
  })
  return picture
}
