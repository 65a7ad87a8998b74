import { curLayer } from '../../core/state/layers'
import type { Layer } from '../../core/state/state'
import { copyOf } from '../../lesson/records/copies'
import { envClone, liveEnv } from '../../lesson/records/environments'
import type { Env } from '../../lesson/records/state'

/** What a copy of a layer was made from. */
export interface Source {
  /** Replaced whole when they change. */
  heavy: unknown[]
  drawn: unknown
}

/** The source of a copy of the current layer: the one before as long as nothing has changed. */
export function sourceNow(before?: Source): Source {
  const { id, dem, contours, baseCanvas, ...layer } = curLayer() ?? {}
  const { opacity, sub, annotations, symbols, elevMarks, routes } = layer as Partial<Layer>
  const heavy = [id, dem, contours, baseCanvas]
  const drawn = copyOf([opacity, sub, annotations, symbols, elevMarks, routes], before?.drawn)
  const isSame = drawn === before?.drawn && heavy.every((part, n) => part === before?.heavy[n])
  return before && isSame ? before : { heavy, drawn }
}

/** Has a copy follow the settings of its layer, over the street map. */
function followSettings(copy: Layer, layer: Layer) {
  const get = () => ({ ...layer.settings, bmStyle: 'street' })
  Object.defineProperty(copy, 'settings', { get, enumerable: true, configurable: true })
}

/**
 * A copy of the current layer. It takes the place of the copy before, so that what is drawn of that stays as
 * far as it is the same.
 */
export function copyCurrent(before?: Env): Env {
  const layer = curLayer()
  const env = envClone({ layers: layer ? [layer] : [], cur: 0, ground: liveEnv().ground })
  env.layers = env.layers.map((copy) => {
    const { id, settings, ...fields } = { ...copy, visible: true }
    const kept = Object.assign(before?.layers[0] ?? copy, fields)
    followSettings(kept, layer!)
    return kept
  })
  return env
}
