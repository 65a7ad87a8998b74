import { clamp } from '../core/basics/numbers'
import { redraw } from '../core/joints/redraw'
import { askJson } from '../core/outside/net'
import { serviceAddress } from '../core/outside/services'
import { S } from '../core/state/state'
import { toast } from '../core/windows/messages'
import { setView } from '../mapview/hand/tools'
import { pinStrength } from '../mapview/screen/find-pin'
import { lonLatToView, viewLayer } from '../mapview/view/view'
import { disc, type OverlayPainter, write } from '../terrain3d/overlay'

/** GeoJSON as the service sends it. */
export interface PlaceAnswer {
  features?: {
    geometry?: { coordinates?: [lon: number, lat: number] }
    properties?: Partial<Record<'name' | 'street' | 'city' | 'county' | 'district', string>>
  }[]
}

/**
 * Places of this name, six at most. The service has no Chinese of its own, and takes the next wish
 * when there are several: asked for Chinese alone it answers the local names.
 */
export function placeQuery(text: string): Promise<PlaceAnswer> {
  const address = `${serviceAddress('places')}/api/?limit=6&q=${encodeURIComponent(text)}`
  return askJson(address, { headers: { 'Accept-Language': 'zh-CN' } })
}

/** Metres of ground that a pixel shows of a place just found, and the same on the plain basemap. */
const METRES = 12
const STREETS = (256 * 2 ** 15) / 40_075_016.68557849

/** Milliseconds that the pin stays. */
const STAYS = 3800

let timer: ReturnType<typeof setTimeout> | undefined

function showPin(lon: number, lat: number, name: string) {
  S.findPin = { lon, lat, name, t: performance.now() }
  clearTimeout(timer)
  timer = setTimeout(() => {
    S.findPin = undefined
    redraw()
  }, STAYS)
}

/** Moves the map to a place and marks it for a moment. */
export function placeJump(lon: number, lat: number, name = '') {
  if (S.view3d || S.shown === 'atlas') setView('2d')
  const place = lonLatToView(lon, lat)
  if (!place) return toast('这份地形没有经纬度，没法在上面定位地点', 3600, true)
  const work = viewLayer()?.work
  const k = work ? clamp(work.cellSize / METRES, 0.02, 200) : STREETS
  S.view = { ...S.view, x: place[0], y: place[1], k }
  showPin(lon, lat, name)
  redraw()
  const [x, y] = place
  const isOutside = work && (x < 0 || y < 0 || x > work.cols || y > work.rows)
  if (isOutside) toast('这个点已经跳到当前 DEM 范围之外，底图可能没有瓦片', 3600)
  else toast(`已定位：${name || `${lon.toFixed(3)}, ${lat.toFixed(3)}`}`)
}

/** The place just found, on the terrain. */
export const findPin3d: OverlayPainter = {
  name: 'found place',
  isTool: true,
  paint({ pen, at, live }) {
    const pin = live && S.findPin
    const place = pin && lonLatToView(pin.lon, pin.lat)
    const strength = pinStrength(pin)
    if (!place || !strength) return
    const [x, y] = at(...place)
    const color = '#e0553c'
    pen.globalAlpha = 0.55 * strength
    disc(pen, [x, y], 15, 'transparent', { color, width: 2 })
    pen.globalAlpha = strength
    disc(pen, [x, y], 4.6, color, { color: '#fff', width: 2 })
    const text = pin.name || `${pin.lon.toFixed(4)}, ${pin.lat.toFixed(4)}`
    write(pen, text, [x + 16, y - 14], { size: 13, color: '#23364d', halo: 3.4, align: 'left' })
  },
}
