/*
 * Sets up the whole workbench in a bench page and supplies an artificial terrain for it.
 * `openWith` puts styles and markup in place, starts the program, gives the current layer the
 * terrain and computes it with the wanted settings. It returns that layer, so a bench can compute
 * it again with others.
 */
import body from 'virtual:document-body'
import appStyle from '../../src/app/app.css?inline'
import { putSettings } from '../../src/core/input/panels'
import { $, h } from '../../src/core/markup/element'
import { parseHtml } from '../../src/core/markup/markup'
import { DEM } from '../../src/core/state/dem'
import { curLayer } from '../../src/core/state/layers'
import type { Settings } from '../../src/core/state/settings'
import type { Layer } from '../../src/core/state/state'
import stageStyle from '../../src/mapview/view/stage.css?inline'
import { start } from '../../src/start'
import { computeTerrain } from '../../src/terrain/layer/pipeline'

/** Opens the workbench with a terrain, computed with these settings. The map fills the window. */
export async function openWith(dem: DEM, settings: Partial<Settings> = {}): Promise<Layer> {
  document.head.append(h('style', {}, `${appStyle}${stageStyle}#stage{position:fixed;inset:0}`))
  // The markup replaces whatever the page had, and must be there before `start()` looks for its
  // elements.
  document.body.replaceChildren(parseHtml(body))
  start()
  $('home').classList.remove('show')
  const layer = curLayer()!
  layer.dem = dem
  // `bmStyle` comes last, so it wins over a value from the caller. The settings are put before the
  // terrain is computed from them.
  putSettings({ ...settings, bmStyle: 'none' })
  await computeTerrain(layer)
  return layer
}

/** Hills of two sizes, of `side` x `side` cells: a map with some thousand contour lines. */
export function hills(side: number): DEM {
  const data = new Float32Array(side * side)
  for (let y = 0, n = 0; y < side; y++) {
    for (let x = 0; x < side; x++, n++) {
      const wide = Math.sin(x / 190) * Math.cos(y / 230)
      // Heights stay between 410 and 1990. The large waves are about 1190 cells long across, the
      // small ones about 145, so a small grid shows just part of a large hill.
      data[n] = 1200 + 700 * wide + 90 * Math.sin(x / 23 + y / 61) * Math.sin(y / 29)
    }
  }
  const extent = { xll: 102, yll: 30, xur: 102.6, yur: 30.5 }
  return new DEM(side, side, data, { cellSize: 30, name: '丘陵', source: '', ...extent })
}
