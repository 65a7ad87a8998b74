/*
 * Computes a mountain grid from noise and loads it as if it were a file. A click asks for the
 * page, runs the generation under a busy message, and lands the finished terrain through the same
 * setDEM call that files go through.
 */
import { DEM, M_PER_DEG } from '../../core/state/dem'
import { toast } from '../../core/windows/messages'
import { runBusy } from '../../core/work/busy'
import { askingPage, landOn } from '../../core/work/landing'
import { setDEM } from '../layer/set-dem'
import { fbm, ridged } from './noise'

/** Centre of the sample terrain in degrees. */
const CENTRE = { longitude: 119.42, latitude: 30.96 }
const CELL_SIZE = 30

function mountainHeight(x: number, y: number, seed: number): number {
  // Shifts the point by up to about a tenth of the area if the noise runs from 0 to 1. Its seeds
  // are fixed, so `seed` changes the relief but not this warp.
  const wx = x + 0.22 * (fbm(3.1 * x, 3.1 * y, 4, 91) - 0.5)
  const wy = y + 0.22 * (fbm(3.1 * x + 5.2, 3.1 * y + 1.7, 4, 173) - 0.5)
  const rough =
    0.66 * ridged(2.6 * wx, 2.6 * wy, 7, seed) + 0.34 * fbm(3.4 * wx, 3.4 * wy, 7, seed + 9)
  // Lowers the land away from the middle: the factor is 1 at the centre, 0.45 halfway along an
  // edge and about 0.22 in a corner.
  const bowl = 1 - 0.55 * 2 * Math.hypot(x - 0.5, y - 0.5)
  // The clamp keeps heights between 180 and 180 + 1720 × 1.12 = 2106.4.
  return 180 + 1720 * Math.min(1.12, Math.max(0, rough * 1.12 * bowl))
}

/** A made-up mountain area of `size` x `size` cells, the same for the same seed. */
export function genTerrain(_kind: 'mountain', size = 512, seed = 7): DEM {
  const data = new Float32Array(size * size)
  for (let j = 0; j < size; j++) {
    for (let i = 0; i < size; i++) data[j * size + i] = mountainHeight(i / size, j / size, seed)
  }
  const half = (size * CELL_SIZE) / 2 / M_PER_DEG
  // A degree of longitude is shorter by the cosine of the latitude, so the extent needs more of
  // them to span the same metres east to west as north to south.
  const halfLongitude = half / Math.cos((CENTRE.latitude * Math.PI) / 180)
  return new DEM(size, size, data, {
    cellSize: CELL_SIZE,
    name: '示例地形 · 山地',
    source: '程序化生成',
    xll: CENTRE.longitude - halfLongitude,
    xur: CENTRE.longitude + halfLongitude,
    yll: CENTRE.latitude - half,
    yur: CENTRE.latitude + half,
  })
}

function loadSample(kind: 'mountain') {
  const page = askingPage()
  const load = () => {
    const dem = genTerrain(kind)
    landOn(page, '示例地形', () => {
      setDEM(dem)
      toast(`已载入示例：${dem.name}`)
    })
  }
  runBusy('生成示例地形…', load, '生成失败')
}

/** Lets every button of class `preset` load the sample that it names. */
export function startSampleTerrain() {
  for (const button of document.querySelectorAll<HTMLElement>('.preset[data-preset]')) {
    button.addEventListener('click', () => loadSample(button.dataset.preset as 'mountain'))
  }
}
