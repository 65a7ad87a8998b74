/*
 * Works the layer list and the canvas pages through their real controls, then reads the outcome
 * from both the state and the page. The functions share one live document and build on each other:
 * the first leaves a second, empty layer behind, the reordering needs it and deletes it, and a
 * generated terrain later takes its place. Whatever a function switches off or fades it also puts
 * back, since the next one starts from there. Only the alignment check works on made-up layers and
 * leaves the document alone.
 */
import { byId, doc, type Layer, press, round, wait } from './document'

/** Layers and canvas pages. Each answers its findings by name. */

const rows = () => byId('lyrList').querySelectorAll<HTMLElement>('.lyr-item')
const badge = () => byId('lyrBadge').textContent?.trim()
const groupOf = (layer: Layer) => byId(`lg_${layer.id}`) as Element
const displayOf = (element: Element) => (element as SVGElement).style.display

function inRow(row: number, selector: string): HTMLInputElement {
  // An index of -1 from rowOf finds no row either and ends in the same error.
  const found = rows()[row]?.querySelector<HTMLInputElement>(selector)
  if (!found) throw new Error(`Layer row ${row} has no ${selector}`)
  return found
}

/** Hidden by its style or by an attribute. */
const isHidden = (element: Element) =>
  displayOf(element) === 'none' || element.getAttribute('display') === 'none'

export function layerList() {
  const { S } = doc
  const before = { lyrBadge0: badge(), lyrRows0: rows().length }
  press('lyrAdd')
  const added = { lyrBadge1: badge(), lyrRows1: rows().length, lyrCurEmpty: !S.dem }
  // Back to the first layer, with the added one kept for order().
  doc.setCurLayer(0)
  const group = groupOf(S.layers[0])
  return {
    ...before,
    ...added,
    lyrBack: !!S.dem,
    lyrCurMarked: byId('lyrList').querySelector<HTMLElement>('.lyr-item.on')?.dataset.i === '0',
    lyrGroupExists: !!group,
    lyrCtKids: group?.querySelector('.lg-ct')?.children.length ?? 0,
  }
}

export async function subLayers() {
  const layer = doc.S.layers[0]
  const group = groupOf(layer)
  const lines = group.querySelector('.lg-ct')!
  const tick = (isOn: boolean) => {
    // Looked up afresh for each change, so a list that was rebuilt in between does no harm.
    const box = inRow(rowOf(0), '[data-sub="ct"]')
    box.checked = isOn
    // Setting checked from a script fires no event, so the document would not notice without this
    // one.
    box.dispatchEvent(new Event('change', { bubbles: true }))
  }
  const fade = (value: string) => {
    const slider = inRow(rowOf(0), '[data-op]')
    slider.value = value
    slider.dispatchEvent(new Event('input', { bubbles: true }))
  }
  tick(false)
  const subCtOff = isHidden(lines)
  tick(true)
  const subCtOn = !isHidden(lines)
  fade('0.4')
  await wait(80)
  // The slider's text goes through a number, hence the tolerance in place of an exact comparison.
  const lyrOpacity = Math.abs(layer.opacity - 0.4) < 1e-6
  const lyrOpacityDom = round(Number(group.getAttribute('opacity')), 2) === 0.4
  fade('1')
  return { subCtOff, subCtOn, lyrOpacity, lyrOpacityDom }
}

/** The list may stand upside down: the row that shows the layer with this index. */
function rowOf(index: number): number {
  return [...rows()].findIndex((row) => row.dataset.i === String(index))
}

export function order() {
  const { S } = doc
  // Held by reference, so the swap is recognised by identity whatever the layers contain.
  const [first] = S.layers
  // Up raises the index: the layer goes from 0 to 1, and the current index has to follow it. The
  // second press therefore looks for index 1.
  press(inRow(rowOf(0), '[data-row="up"]'))
  const swapped = { lyrSwap: S.layers[1] === first, lyrSwapCur: S.cur === 1 }
  press(inRow(rowOf(1), '[data-row="dn"]'))
  const lyrSwapBack = S.layers[0] === first && S.cur === 0
  // Removes the empty layer; one layer at index 0 should be left.
  doc.setCurLayer(1)
  press('lyrDel')
  return { ...swapped, lyrSwapBack, lyrDelCount: S.layers.length, lyrDelCur: S.cur }
}

export function affines() {
  const grid = { cols: 100, rows: 100 }
  // Each box is one degree wide and holds 100 columns, so a cell is 0.01 degrees. East starts one
  // degree further on, which makes a shift of 100 cells at a scale of 1.
  const place = (xll: number) => ({ xll, yll: 31, xur: xll + 1, yur: 32 })
  const west = { work: { ...grid, geo: place(118) } }
  const east = { work: { ...grid, geo: place(119) } }
  const plain = { work: grid }
  const shift = doc.affineBetween(east, west)
  return {
    affShift: Math.round(shift?.ox ?? 0),
    affScale: round(shift?.sx ?? 0, 2),
    affIdent: doc.affineBetween(west, west) === doc.IDENT_AFF,
    affBothNoGeo: doc.affineBetween(plain, { work: grid }) === doc.IDENT_AFF,
    affMixedNull: !doc.affineBetween(west, plain),
  }
}

export function fits() {
  press('lyrFit')
  const fitAllK = doc.S.view.k
  press('lyrCurFit')
  return { fitAllK, fitCurK: doc.S.view.k }
}

function secondTerrain() {
  const [cols, rowCount] = [180, 150]
  const data = new Float32Array(cols * rowCount)
  for (let j = 0; j < rowCount; j++) {
    for (let i = 0; i < cols; i++) {
      const ridge = 210 * Math.sin(i / 15) + 120 * Math.cos(j / 12)
      // The three waves add up to at most 375 around 320, so heights stay between -55 and 695 and
      // the contours have plenty to cross.
      data[j * cols + i] = 320 + ridge + 45 * Math.sin((i + j) / 9)
    }
  }
  // 1.8 by 1.5 degrees over 180 by 150 cells gives square cells of 0.01 degrees.
  const place = { xll: 119.3, yll: 31.2, xur: 121.1, yur: 32.7 }
  const options = { ...place, cellSize: 1000, name: '自检图层B', source: 'selftest' }
  return new doc.DEM(cols, rowCount, data, options)
}

export async function secondLayer() {
  const { S } = doc
  await wait(420)
  const count = S.layers.length
  const dem = secondTerrain()
  // One more layer is expected afterwards, so the flag must be up before the terrain is handed
  // over.
  S.nextLoadNewLayer = true
  doc.setDEM(dem)
  // The result of setDEM isn't awaited; this pause gives the contours time to be drawn before they
  // are counted.
  await wait(900)
  const added = S.layers.at(-1)!
  const geo = added.work?.geo as { xll: number; xur: number } | undefined
  const affine = doc.layerAffine(S.layers[0])
  const transform = (layer: Layer) => groupOf(layer).getAttribute('transform')
  return {
    demoBValid: dem.valid > 0,
    lyrAdded: S.layers.length === count + 1,
    lyrCountB: S.layers.length,
    lyrBWork: !!added.work,
    lyrBGeoCells: geo && round(geo.xur - geo.xll, 3),
    lyrBCt: added.contours?.count ?? 0,
    lyrBCtPaths: doc.layerG(added, 'ct')?.children.length ?? 0,
    lyrBBadge: badge(),
    geoCountNow: doc.geoLayerCount(),
    vecPathsAll: byId('vecLayer').querySelectorAll('[vector-effect]').length,
    trDiff: transform(S.layers[0]) !== transform(added),
    affANotIdent: !!affine && affine !== doc.IDENT_AFF,
    affAScale: affine && round(affine.sx, 3),
  }
}

export function mixedPlaces() {
  const layer = doc.S.layers[0]
  const work = layer.work!
  const { geo } = work
  const show = () => {
    doc.draw2d()
    doc.renderLayerPanel()
  }
  // Takes the first layer's place away while the other terrain keeps its own. The two can't be
  // laid over each other then, so the layer should be hidden and a warning shown. The same geo
  // object goes back in afterwards.
  work.geo = undefined
  show()
  const mixedHidden = isHidden(groupOf(layer))
  const mixedWarn = !!byId('lyrList').querySelector('.lyr-warn')
  work.geo = geo
  show()
  return { mixedHidden, mixedWarn, mixedRestored: !isHidden(groupOf(layer)) }
}

export function canvasPages() {
  const { S } = doc
  const stage = byId('stage').classList
  press('pageAdd')
  const second = {
    pagesNow: S.pages.length,
    activePage: S.curPage,
    pageAt: stage.contains('pageAt1'),
    mainTagAfter: !!byId('mainTag').querySelector('b')?.textContent?.includes('2'),
    page2Empty: !S.layers.some((layer) => layer.page === 1),
  }
  // Pointing at the first canvas and choosing the single layout should lead back to page 0, which
  // is read again below.
  byId('cv2dA').dispatchEvent(new PointerEvent('pointerdown', { bubbles: true }))
  press(byId('layoutSwitch').querySelector('[data-layout="1"]'))
  return { ...second, backPage: S.curPage, backPageAt: stage.contains('pageAt0') }
}
