import { DEM } from '../src/core/state/dem'
import { demToScreen } from '../src/mapview/view/view'
import { recompute } from '../src/terrain/layer/pipeline'
import { setDEM } from '../src/terrain/layer/set-dem'

/**
 * Flat land at 100 m with a ridge across it from north to south: its top, 300 m high, reaches from
 * column 95 to 105, its slopes rise 20 m a cell. A cell is 100 m wide.
 */
export function ridge(name = '山脊'): DEM {
  const [cols, rows] = [201, 101]
  const data = Float32Array.from({ length: cols * rows }, (_, n) => {
    const away = Math.abs((n % cols) - 100) - 5
    return 300 - 20 * Math.min(10, Math.max(0, away))
  })
  const extent = { xll: 119, yll: 31, xur: 119.2, yur: 31.1 }
  return new DEM(cols, rows, data, { cellSize: 100, name, source: '测试数据', ...extent })
}

/** Loads terrain and waits until the map shows it. */
export async function load(dem: DEM) {
  setDEM(dem)
  await recompute(true)
}

/** Where a cell of the current layer lies on the screen. */
export function cell(x: number, y: number): { x: number; y: number } {
  const [sx, sy] = demToScreen(x, y)
  const map = document.getElementById('cv2d')!.getBoundingClientRect()
  return { x: map.x + sx, y: map.y + sy }
}
