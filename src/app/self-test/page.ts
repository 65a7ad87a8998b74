/*
 * Holds what the host calls inside the document: load an example, tell whether it has been drawn,
 * run the exercise, time the drawing, start an export. Results are plain values, because they
 * travel back to the host process. The exercise gathers the findings of its stages into one
 * record, and the stages share the document, so each finds it as the one before left it.
 */
import { byId, doc, press, round, wait } from './document'
import * as layers from './exercise-layers'
import * as map from './exercise-map'

/** The part of the self-test that runs inside the document. The host calls these by name. */

const FUNCTIONS = [
  'computeContours',
  'computeShade',
  'exportPNG',
  'draw3d',
  'fetchChinaDEM',
  'cropToSelection',
  'demToGeoTIFF',
  'demToASCBlob',
  'splinePath',
  'buildVectorAnno',
]

const own = window as unknown as Record<string, unknown>

/** Loads the example terrain, unless there is terrain already. */
export function startExample() {
  // The optional step covers a call before the document has set up its state; the example is then
  // requested as well.
  if (!doc.S?.layers.some((layer) => layer.work))
    press(document.querySelector('.preset[data-preset="mountain"]'))
}

export function readiness() {
  try {
    const paths = byId('gLayers').querySelectorAll('path')
    return {
      paths: paths.length,
      strokeEff: paths[0]?.getAttribute('vector-effect') ?? null,
      title: document.querySelector('h1')?.textContent?.trim() ?? '',
      rows: doc.S.dem?.rows ?? 0,
      cols: doc.S.dem?.cols ?? 0,
      fns: FUNCTIONS.filter((name) => typeof own[name] === 'function').length,
      cv3d: !!byId('cv3d'),
      stage: !!byId('stage'),
      loadingHidden: !byId('loading')?.classList.contains('show'),
    }
  } catch (error) {
    // Handed back as data, so the host can tell an error in the document from a call that failed.
    return { probeError: String(error) }
  }
}

/** Works through the main interactions, as a user would, and tells what came of each. */
export async function exercise(): Promise<Record<string, unknown>> {
  // The order matters: layerList leaves the second layer that order deletes, and secondLayer adds
  // the terrain that mixedPlaces compares with.
  const stages = [
    map.home,
    map.datum,
    map.profile,
    map.profileZoom,
    map.profileWindow,
    map.sight,
    map.sides,
    map.exportStrokes,
    layers.layerList,
    layers.subLayers,
    layers.order,
    layers.affines,
    layers.fits,
    layers.secondLayer,
    layers.mixedPlaces,
    layers.canvasPages,
  ]
  const findings: Record<string, unknown> = {}
  for (const stage of stages) {
    try {
      // Stages may be plain or async; await takes both. Names must differ between stages, or a
      // later finding would replace an earlier one.
      Object.assign(findings, await stage())
    } catch (error) {
      // The first error ends the run, and the findings so far are left out of the answer.
      return { exerciseError: `${stage.name}: ${error instanceof Error ? error.message : error}` }
    }
  }
  return findings
}

const FRAMES = 60

/** Draws one frame an animation frame while the view moves, and times each. */
async function timeFrames(mode: string) {
  const { view, work } = doc.S
  const { x, y } = view
  const times: number[] = []
  for (let i = 0; i < FRAMES; i++) {
    // The promise hands its resolve straight to requestAnimationFrame, so the loop goes on at the
    // next frame.
    await new Promise(requestAnimationFrame)
    // Small jumps that repeat only after 35 frames: frame 8 stands 3.1 to the right and 6.9 down
    // from the start.
    view.x = x + (i % 7) * 3.1
    view.y = y + (i % 5) * 2.3
    const start = performance.now()
    doc.draw2d()
    times.push(performance.now() - start)
  }
  Object.assign(view, { x, y })
  doc.draw2d()
  times.sort((a, b) => a - b)
  return {
    mode,
    frames: FRAMES,
    p50: round(times[30], 2),
    p90: round(times[54], 2),
    max: round(times[FRAMES - 1], 2),
    grid: work ? `${work.cols}x${work.rows}` : '?',
    basemapNodes: byId('bmLayer').querySelectorAll('img, image').length,
  }
}

/** Frame times with dense contours, without and with a basemap. */
export async function measureFrames() {
  const style = byId<HTMLSelectElement>('bmStyle')
  const kept = style?.value
  if (style) style.value = 'none'
  byId<HTMLInputElement>('ctInterval').value = '10'
  // Not awaited, and a rejection is dropped; the pause below gives it time.
  doc.recompute(true).catch(() => {})
  doc.draw2d()
  await wait(60)
  const bare = await timeFrames('no-basemap')
  if (style) style.value = 'street'
  doc.snapshotLayerUI()
  doc.draw2d()
  // Leaves time for the basemap's pictures to arrive, so that they are part of what is timed.
  await wait(1400)
  const mapped = await timeFrames('with-basemap')
  if (style) style.value = kept
  doc.snapshotLayerUI()
  return [bare, mapped]
}

export function exportPicture() {
  doc.exportPNG()
}
