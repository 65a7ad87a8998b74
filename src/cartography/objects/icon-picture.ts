import { mk } from '../../core/markup/element'
import { redrawLater } from '../../core/state/easel'
import { request3d } from '../../mapview/view/frame'
import { symDrawing, symGet, symRecolour } from '../symbols/symbol-library'

/** The pictures of symbols by type and colour. They outlive the frame, or none would be ready in time. */
const pictures = new Map<string, HTMLImageElement>()

/** Side of the pictures: larger than any symbol, since they are only scaled down. */
const SIDE = 128

function makePicture(sym: string, color: string): HTMLImageElement | undefined {
  const item = symGet(sym)
  if (!item) return undefined
  const drawing = symDrawing(item)
  if (!item.area) symRecolour(drawing, color)
  const root = mk('svg', { viewBox: '0 0 24 24', width: SIDE, height: SIDE })
  root.append(drawing)
  const text = new XMLSerializer().serializeToString(root)
  const picture = new Image()
  picture.src = `data:image/svg+xml;charset=utf-8,${encodeURIComponent(text)}`
  return picture
}

/** The picture of a symbol. While it is being read there is none: the map is drawn again then. */
export function symbolPicture(sym: string, color: string): HTMLImageElement | undefined {
  const key = `${sym}|${color}`
  const picture = pictures.get(key) ?? makePicture(sym, color)
  if (!picture) return undefined
  pictures.set(key, picture)
  if (picture.complete && picture.naturalWidth) return picture
  picture.addEventListener('load', redrawLater(request3d), { once: true })
  return undefined
}
