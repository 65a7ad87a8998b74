import { clamp } from '../../core/basics/numbers'
import { yieldFrame } from '../../core/basics/timing'
import { readSetting, readSettings } from '../../core/input/read-settings'
import { isStudentEdition } from '../../core/outside/edition'
import type { DEM } from '../../core/state/dem'
import { pickFields } from '../../core/state/layer-fields'
import { OF_LAYER, PRESETS, settingsWith } from '../../core/state/settings'
import { type Layer, makeLayer } from '../../core/state/state'
import type { PageObject } from '../../lesson/records/objects'
import type { Env, Page } from '../../lesson/records/state'
import { chooseExaggeration } from '../../terrain/contours/auto-params'
import { buildBase } from '../../terrain/ground/base-raster'
import { computeTerrain, updateViewshed } from '../../terrain/layer/pipeline'
import { fromFileCells } from '../records/file-cells'
import { readGrids } from '../records/grid-pool'
import { buildEnv, innerPages, pageFromSnap, type Sources } from '../records/lesson-record'
import type { LayerRecord, Snapshot } from '../records/records'

/** A project that was read whole and is ready to be shown. Nothing of it is on the screen yet. */
export interface Workspace {
  snapshot: Snapshot
  slides: Page[]
  /** Index of the page that comes first. */
  cur: number
  /** What the map shows: the layers of that page. */
  env: Env
  /** What is missing in the project, in words. */
  lacking: string[]
}

/** The layers of all pages, and of the pages inside them. */
function allLayers({ layers, lesson }: Snapshot): LayerRecord[] {
  const inner = (lesson?.slides ?? []).flatMap(({ decoEnv = [] }) => decoEnv.map(({ env }) => env))
  const envs = [...(lesson?.slides ?? []).map(({ env }) => env), ...inner]
  return [...layers, ...envs.flatMap((env) => env?.layers ?? [])]
}

/** Puts features in place wherever a layer only names them. */
function shareFeatures(layers: LayerRecord[]) {
  const known = new Map(layers.map(({ feat }) => [feat?.key, feat]))
  for (const layer of layers) {
    if (layer.feat?.sameAs) layer.feat = known.get(layer.feat.sameAs) ?? layer.feat
  }
}

/** Layers whose terrain or features the project doesn't hold. */
function lackingLayers(snapshot: Snapshot, grids: Grids): string[] {
  const isLacking = ({ demKey, feat }: LayerRecord) =>
    (demKey !== undefined && !grids.has(demKey)) || (!!feat && !feat.items)
  const names = allLayers(snapshot).filter(isLacking)
  return [...new Set(names.map(({ name }) => `图层「${name}」的数据`))]
}

const lacksSource = (object: PageObject) => 'src' in object && !object.src

/** Pages with pictures or films of which only the place is left. */
function lackingPictures(slides: Page[]): string[] {
  const isLacking = (page: Page) =>
    [page, ...innerPages(page.deco)].some(({ deco = [] }) => deco.some(lacksSource))
  const numbers = slides.flatMap((page, n) => (isLacking(page) ? [n + 1] : []))
  return numbers.length ? [`第 ${numbers.join('、')} 页的图片或影片`] : []
}

function isSameList(some: LayerRecord[], others: LayerRecord[]): boolean {
  const isSame = ({ id }: LayerRecord, i: number) => id !== undefined && id === others[i]?.id
  return some.length === others.length && some.every(isSame)
}

/**
 * The layers of the page that comes first. An old project may have newer ones for the map than for
 * the page, unless they are those of a page inside it, which was open when it was saved.
 */
function firstEnv(
  { layers, lesson, cur }: Snapshot,
  at: number,
  slides: Page[],
  sources: Sources,
): Env {
  const saved = lesson?.slides[at]
  const known = [saved?.env, ...(saved?.decoEnv ?? []).map(({ env }) => env)]
  const isKnown = known.some((env) => env && isSameList(env.layers, layers))
  const own = slides[at]?.env
  if (own && (isKnown || !layers.length)) return own
  const env = buildEnv({ layers, cur }, sources, saved?.params)
  const empty = () => Object.assign(makeLayer(undefined, '图层 1'), { settings: sources.preset })
  return env ?? { layers: [empty()], cur: 0 }
}

const hasTerrain = (env?: Env) => !!env?.layers.some(({ dem }) => dem)

/**
 * The page that comes first: the one that was open when the project was saved. Pupils see nothing but its
 * map, so theirs has terrain if any has.
 */
function firstPage(snapshot: Snapshot, slides: Page[], sources: Sources): [cur: number, env: Env] {
  const saved = clamp(snapshot.lesson?.cur ?? 0, 0, Math.max(0, slides.length - 1))
  const env = firstEnv(snapshot, saved, slides, sources)
  if (!isStudentEdition() || hasTerrain(env)) return [saved, env]
  const other = slides.findIndex((page) => hasTerrain(page.env))
  return other < 0 ? [saved, env] : [other, slides[other].env!]
}

type Grids = Map<string, DEM>

/** Hears how far the reading is, and may end it by a failure. */
export type Step = (progress: string) => void

/** What terrain is computed with. */
const COMPUTED_WITH = [...settingsWith('lines'), ...settingsWith('ground'), 'ctIndex'] as const

/** Computes the terrain of all layers; those that look alike share it, as pages do. */
async function computeLayers(layers: Layer[], step: Step) {
  const done = new Map<string, Layer>()
  const terrain = layers.filter(({ dem }) => dem)
  for (const [n, layer] of terrain.entries()) {
    step(`地形 ${n + 1} / ${terrain.length}`)
    const look = COMPUTED_WITH.map((id) => layer.settings[id])
    const key = JSON.stringify([layer.dem!.revision, ...look])
    const twin = done.get(key)
    if (!twin) await computeTerrain(layer)
    const { work, contours, baseCanvas } = twin ?? layer
    Object.assign(layer, { work, contours, baseCanvas })
    done.set(key, layer)
  }
}

/** Tints the ground that observers see, who stand in the cells of the map by now. */
async function lookAround(layers: Layer[]) {
  for (const layer of layers.filter(({ observer }) => observer)) {
    await yieldFrame()
    updateViewshed(layer)
    buildBase(layer)
  }
}

/**
 * Old projects have one 3D exaggeration for all of their layers. It suits the terrain that was shown
 * when they were saved.
 */
function chooseExaggerations(layers: Layer[], shown: DEM | undefined, { ui }: Snapshot) {
  for (const layer of layers) {
    const { work, dem, needAutoExag, settings } = layer
    if (!work || !needAutoExag) continue
    layer.needAutoExag = false
    const isSaved = dem === shown && ui?.d3Exag !== undefined
    const d3Exag = isSaved ? readSetting('d3Exag', ui.d3Exag) : chooseExaggeration(work)
    layer.settings = { ...settings, d3Exag }
  }
}

/** Ms after which the page draws and answers, in work that has many pieces. */
const BLINK = 50

/** Makes the pages of a lesson. Those with many photos and marks take long together. */
async function readPages({ lesson }: Snapshot, sources: Sources, step: Step): Promise<Page[]> {
  const saved = lesson?.slides ?? []
  const pages: Page[] = []
  let last = 0
  for (const page of saved) {
    if (performance.now() - last > BLINK) {
      step(`第 ${pages.length + 1} / ${saved.length} 页`)
      await yieldFrame()
      last = performance.now()
    }
    pages.push(pageFromSnap(page, sources))
  }
  return pages
}

/** Reads a project whole and computes its terrain. Fails without having changed anything. */
export async function readWorkspace(snapshot: Snapshot, step: Step = () => {}): Promise<Workspace> {
  const { lesson, demPool, ui } = snapshot
  const preset = { ...PRESETS, ...readSettings(settingsWith('layer', 'saved'), ui) }
  const grids = await readGrids({ ...lesson?.demPool, ...demPool })
  const sources = { grids, preset: pickFields(preset, OF_LAYER) }
  shareFeatures(allLayers(snapshot))
  const slides = await readPages(snapshot, sources, step)
  const [cur, env] = firstPage(snapshot, slides, sources)
  const pages = slides.flatMap((page) => [page, ...innerPages(page.deco)])
  const envs = new Set([env, ...pages.flatMap((page) => page.env ?? [])])
  const layers = [...envs].flatMap((page) => page.layers)
  await computeLayers(layers, step)
  chooseExaggerations(layers, env.layers[env.cur]?.dem, snapshot)
  for (const page of envs) fromFileCells(page)
  await lookAround(layers)
  const lacking = [...lackingLayers(snapshot, grids), ...lackingPictures(slides)]
  return { snapshot, slides, cur, env, lacking }
}
