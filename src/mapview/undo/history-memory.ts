import { on } from '../../core/joints/announce'
import { operation, type Wrapper } from '../../core/joints/operation'
import type { DEM } from '../../core/state/dem'
import { type Layer, S } from '../../core/state/state'
import { tolConfirm } from '../../core/windows/dialogs'
import { reason, toast } from '../../core/windows/messages'
import { hideLoading, showLoading } from '../../core/work/busy'
import {
  canRedo,
  canUndo,
  HIST,
  isLasting,
  lastingSteps,
  redoStep,
  type Step,
  undoStep,
} from './history'
import { historyParts } from './undo-map'

/*
 * Undo steps keep terrain that was deleted, cut off or replaced. What is too much for the memory lies in a
 * storage meanwhile, and comes back before the step that needs it.
 */

/** So many bytes of terrain may be in the memory for undo steps alone. */
const MOST = 256 * 2 ** 20

type Samples = DEM['data']
type FetchSamples = () => Promise<Samples>

/** Keeps samples outside the memory and answers the way back. Fails where there is no room for them. */
export const storeSamples = operation(
  async (samples: Samples): Promise<FetchSamples> =>
    async () =>
      samples,
)

/** Samples that are in the storage, too. */
const stored = new WeakMap<Samples, FetchSamples>()

/** Terrain without its samples, which are in the storage alone. */
const away = new WeakMap<DEM, FetchSamples>()

/** Samples never change; only here they are taken out, and put back before anybody asks for them. */
const setSamples = (dem: { data: Samples }, samples: Samples) => {
  dem.data = samples
}

const terrainOf = (layers: Layer[]): DEM[] =>
  layers.flatMap(({ dem, _original }) => [dem, _original].filter((one) => !!one))

const samplesOf = (layers: Layer[]) => new Set(terrainOf(layers).map(({ data }) => data))

/** The layers of all pages, and of what can be pasted. */
export const layersInUse = operation((): Layer[] => [
  ...S.layers,
  ...historyParts.flatMap((part) => part.layers?.() ?? []),
])

const layersIn = ({ map }: Step): Layer[] => [
  ...map.layers,
  ...[...map.parts].flatMap(([part, value]) => part.layers?.(value) ?? []),
]

const terrainIn = (step: Step): DEM[] => [
  ...step.content.flatMap(({ dem }) => dem ?? []),
  ...terrainOf(layersIn(step)),
]

/** What is in the memory for undo steps alone, first what is needed last. */
function onlyInSteps(): Samples[] {
  const used = samplesOf(layersInUse())
  const nearestFirst = [...HIST.r, ...HIST.u].reverse().filter(isLasting)
  const held = new Set(nearestFirst.flatMap(terrainIn).map(({ data }) => data))
  return [...held].filter((data) => data.length && !used.has(data)).reverse()
}

/** What has to leave the memory when steps are to keep these samples, too. */
function surplus(coming: Samples[] = []): Samples[] {
  const all = [...onlyInSteps(), ...coming]
  let weight = all.reduce((sum, data) => sum + data.byteLength, 0)
  return all.filter((data) => {
    const isTooMuch = weight > MOST
    if (isTooMuch) weight -= data.byteLength
    return isTooMuch
  })
}

/** Gives the memory of stored samples back, unless a page shows them again. */
function release(samples: Samples) {
  if (samplesOf(layersInUse()).has(samples)) return
  for (const dem of lastingSteps().flatMap(terrainIn)) {
    if (dem.data !== samples) continue
    away.set(dem, stored.get(samples)!)
    setSamples(dem, new Float32Array())
  }
}

/** Stores what is too much for the memory. */
async function putAway(coming?: Samples[]) {
  for (const samples of surplus(coming)) {
    if (!stored.has(samples)) stored.set(samples, await storeSamples(samples))
    release(samples)
  }
}

/** Drops steps where nothing can be stored: those farthest ahead, then the oldest. The next one stays. */
function dropHeavySteps(error: unknown) {
  console.error('Deleted terrain was not stored', error)
  const dispensable = () => [HIST.r, HIST.u].find((steps) => steps.length > 1)
  if (dispensable()) toast(`较早的步骤不能再撤销：${reason(error)}`, 5000, true)
  while (dispensable() && surplus().length) dispensable()!.shift()
}

let isStoring = false

async function keepLight() {
  if (isStoring) return
  isStoring = true
  try {
    // More may come while it is stored.
    while (surplus().length) await putAway()
  } catch (error) {
    dropHeavySteps(error)
  }
  isStoring = false
}

const question = (error: unknown) =>
  `要删除的地形太大，内存里留不下，本机存储也写不进去（${reason(error)}）。继续删除，之前的步骤就不能再撤销了。`

/**
 * Removes layers, or pages with them, once there is room for all terrain that undo may bring back. Where there
 * is none, the user is asked before.
 */
export async function removeHeavy(layers: Layer[], remove: () => void) {
  const others = samplesOf(layersInUse().filter((layer) => !layers.includes(layer)))
  const coming = [...samplesOf(layers)].filter((data) => !others.has(data))
  if (!surplus(coming).length) return remove()
  const work = showLoading('正在保存要删除的地形，以便撤销…')
  const refusal = await putAway(coming)
    .then(() => undefined, question)
    .finally(() => hideLoading(work))
  if (!refusal || (await tolConfirm(refusal, '删除'))) remove()
}

async function bringBack(terrain: DEM[], goOn: () => void) {
  const work = showLoading('正在取回地形…')
  try {
    for (const dem of terrain) {
      const fetchSamples = away.get(dem)
      if (!fetchSamples) continue
      const samples = await fetchSamples()
      stored.set(samples, fetchSamples)
      for (const other of terrain) {
        if (away.get(other) !== fetchSamples) continue
        setSamples(other, samples)
        away.delete(other)
      }
    }
    goOn()
  } catch (error) {
    console.error('Deleted terrain did not come back', error)
    toast(`没能取回地形：${reason(error)}`, 5000, true)
  } finally {
    hideLoading(work)
  }
}

/** The wrapper by which undo and redo wait for the terrain of their step: they begin `again` when it is there. */
const afterTerrain =
  (next: () => Step | undefined, again: () => void): Wrapper<[], boolean> =>
  (below) =>
  () => {
    const step = next()
    const missing = step ? terrainIn(step).filter((dem) => away.has(dem)) : []
    if (!missing.length) return below()
    bringBack(missing, again)
    return false
  }

const lastOf = (list: 'u' | 'r') => HIST[list].filter(isLasting).at(-1)
export const undoAfterTerrain = afterTerrain(() => (canUndo() ? lastOf('u') : undefined), undoStep)
export const redoAfterTerrain = afterTerrain(() => (canRedo() ? lastOf('r') : undefined), redoStep)

export function startHistoryMemory() {
  on('terrain', keepLight)
  on('layers', keepLight)
}
