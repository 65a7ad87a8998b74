import { putSettings } from '../../core/input/panels'
import { pickFields } from '../../core/state/layer-fields'
import { terrainId } from '../../core/state/layers'
import {
  isMadeOf,
  otherSettings,
  type SharedSettings,
  settingsWith,
} from '../../core/state/settings'
import { type Layer, S, type ViewName, whileSet } from '../../core/state/state'
import { switchView } from '../../mapview/hand/tools'
import type { Step } from '../../mapview/undo/history'
import { beginStepsApart, endStepsApart } from '../../mapview/undo/steps-apart'
import { snapView } from '../../mapview/view/ground'
import { type Computed, putComputed, type TerrainArrival } from '../../terrain/layer/pipeline'
import { LESSON, slideOf } from '../records/state'
import { ITSELF, type Looks, layerLookOf, lookOf, putLooks, takeLooks } from './page-looks'
import { lessonCaptureState, showAnew } from './page-state'

/*
 * What a teacher looks at in class returns when the class ends, and what a teacher puts there stays. So
 * how the lesson was prepared is kept while a class lasts; projects that are saved meanwhile have that, too.
 * After a class that put nothing there, `project/workspace/class-edits.ts` counts none of its edits, and undo
 * leaves out how things were looked at in it (`mapview/undo/steps-apart.ts`).
 */

interface Prepared extends Looks {
  /** What the layers showed. */
  computed: Map<Layer, Computed>
  /** Settings of the whole lesson, but for what is typed into its maps. */
  settings: Partial<SharedSettings>
  /** The view and the camera of the stage. */
  stage: { shown: ViewName; cam3d: typeof S.cam3d }
}

let prepared: Prepared | undefined

const SHARED = [...settingsWith('project', 'returns'), ...settingsWith('program', 'returns')]

const COMPUTED = ['work', 'contours', 'baseCanvas', 'viewshed'] as const

/** Keeps how the lesson is prepared: a class begins. */
export function keepPrepared() {
  lessonCaptureState()
  const settings = pickFields(S.settings, SHARED)
  const looks = takeLooks()
  const computed = new Map(
    [...looks.layers.keys()].map((layer) => [layer, pickFields(layer, COMPUTED)]),
  )
  prepared = { ...looks, computed, settings, stage: { shown: S.shown, cam3d: { ...S.cam3d } } }
  beginStepsApart()
}

/** Runs `act` as if no class had changed how the lesson is looked at. It must not draw. */
export function asPrepared<R>(act: () => R): R {
  if (!prepared) return act()
  const now = takeLooks()
  const settings = { ...S.settings, ...prepared.settings }
  const { cam3d } = S
  S.cam3d = prepared.stage.cam3d
  putLooks(prepared)
  try {
    return whileSet(settings, act)
  } finally {
    putLooks(now)
    S.cam3d = cam3d
  }
}

/**
 * The step after terrain was computed: what comes in class is prepared from then on, with what was
 * chosen for it, and its page with the place that shows it.
 */
export function prepareTerrain(layer: Layer, { fit }: TerrainArrival) {
  const looks = slideOf() && prepared?.pages.get(slideOf()!)
  if (!prepared || !looks || prepared.layers.get(layer)?.terrain === terrainId(layer)) return
  const id = LESSON.sub?.id ?? ITSELF
  const look = looks.get(id) ?? lookOf({})
  const arrived = layerLookOf(layer)
  arrived.fields.settings = {
    ...layer.settings,
    ...prepared.layers.get(look.current!)?.fields.settings,
    ...pickFields(layer.settings, settingsWith('chosen')),
  }
  prepared.layers.set(layer, arrived)
  if (!fit) return
  const fields = {
    ...look.fields,
    // A finished map is fitted into its frame when it is shown.
    view: S.mapMode === !!look.fields.finished ? { ...S.view } : undefined,
    cam3d: S.view3d ? { ...S.cam3d } : undefined,
  }
  looks.set(id, { fields, ground: snapView(S.view).cells ?? null, current: layer })
}

/** Brings back how layers were looked at, and what was computed of them for that. */
function returnLooks({ computed, ...looks }: Prepared) {
  const shown = new Map([...looks.layers.keys()].map((layer) => [layer, layer.settings]))
  putLooks(looks)
  for (const [layer, settings] of shown) {
    const changed = otherSettings(settings, layer.settings)
    const isOther = isMadeOf(changed, 'lines', 'ground', 'sight')
    if (layer.dem && isOther) putComputed(layer, computed.get(layer))
  }
}

/** Takes out of an undo step how the class looked at things when it was taken. */
function settleStep({ map }: Step, looks: Prepared) {
  const all = [...looks.pages.values()].flatMap((page) => [...page.values()])
  const look = all.find(({ current }) => current && map.list.includes(current))
  if (look?.fields.view) {
    map.view = { view: look.fields.view, cells: look.ground ?? undefined }
    map.isFinished = !!look.fields.finished
  }
  map.settings = { ...map.settings, ...looks.settings }
  map.own = looks.layers.get(map.current!)?.fields.settings ?? map.own
  for (const [layer, fields] of map.looks) {
    const kept = looks.layers.get(layer)?.fields
    const names = Object.keys(fields) as (keyof Layer)[]
    if (kept) map.looks.set(layer, pickFields({ ...fields, ...kept } as Layer, names))
  }
}

/** Brings back how the lesson was prepared: the class is over. Other pages follow when they are shown. */
export function returnPrepared() {
  if (!prepared) return
  lessonCaptureState()
  const looks = prepared
  const { settings, stage } = looks
  prepared = undefined
  returnLooks(looks)
  putSettings(settings)
  showAnew()
  if (!S.view3d) S.cam3d = stage.cam3d
  if (stage.shown === 'atlas' && S.shown !== 'atlas') switchView('atlas')
  endStepsApart((step) => settleStep(step, looks))
}
