import body from 'virtual:document-body'
import appStyle from '../src/app/app.css?inline'
import { DEM } from '../src/core/dem'
import { $, h } from '../src/core/element'
import { layerValues } from '../src/core/layer-ui'
import { curLayer } from '../src/core/layers'
import { parseHtml } from '../src/core/markup'
import { computeTerrain } from '../src/core/pipeline'
import { S } from '../src/core/state'
import { lessonEnterPrep } from '../src/lesson/modes'
import { newObjectId } from '../src/lesson/objects'
import { addSlide, lessonApply } from '../src/lesson/pages'
import { LESSON } from '../src/lesson/state'
import { lessonCaptureThumb } from '../src/lesson/thumbs'
import { fitView } from '../src/mapview/fits'
import { draw2d } from '../src/mapview/frame'
import { pushUndo } from '../src/mapview/history'
import stageStyle from '../src/mapview/stage.css?inline'
import { start } from '../src/start'
import { compare, longestBlock, memory, time } from '../tools/bench-page'

const SIDE = 2048
const PAGES = 10

/** Hills of two sizes: a map with some thousand contour lines. */
function hills(): DEM {
  const data = new Float32Array(SIDE * SIDE)
  for (let y = 0, n = 0; y < SIDE; y++) {
    for (let x = 0; x < SIDE; x++, n++) {
      const wide = Math.sin(x / 190) * Math.cos(y / 230)
      data[n] = 1200 + 700 * wide + 90 * Math.sin(x / 23 + y / 61) * Math.sin(y / 29)
    }
  }
  const extent = { xll: 102, yll: 30, xur: 102.6, yur: 30.5 }
  return new DEM(SIDE, SIDE, data, { cellSize: 30, name: '丘陵', source: '', ...extent })
}

/** Until the display has the frame. */
const shown = () => new Promise((resolve) => requestAnimationFrame(() => setTimeout(resolve, 0)))

const addPages = () => {
  while (LESSON.slides.length < PAGES) addSlide()
}

document.head.append(h('style', {}, `${appStyle}${stageStyle}#stage{position:fixed;inset:0}`))
document.body.replaceChildren(parseHtml(body))
$<HTMLSelectElement>('bmStyle').value = 'none'
start()
$('home')?.remove()
const layer = curLayer()!
layer.dem = hills()
await computeTerrain(layer, { ...layerValues(layer), workRes: String(SIDE), ctInterval: '50' })
lessonEnterPrep()
fitView()
const { count } = S.contours!
await memory(`${PAGES - 1} more pages of ${SIDE}² cells and ${count} segments`, addPages, 100)

let page = 0
const turn = async () => {
  page = (page + 1) % PAGES
  lessonApply(page)
  await shown()
}

/** As after a zoom: all lines and numbers are made for the new scale. */
let grown = false
const drawAnew = async () => {
  grown = !grown
  S.view.k *= grown ? 1.8 : 1 / 1.8
  draw2d()
  await shown()
}

for (let n = 0; n < PAGES; n++) await turn()
await time('a page turn', turn, 33)
await longestBlock('a picture of a page', lessonCaptureThumb, 50)
await compare('a page turn against drawing the page', turn, drawAnew, 1, 15)

const photo = 'x'.repeat(2_000_000)
for (const slide of LESSON.slides) {
  for (let n = 0; n < 200; n++) {
    const frame = { id: newObjectId(), x: 0.1, y: 0.1, w: 0.2, h: 0.2, rot: 0, hidden: false }
    slide.deco.push({ ...frame, type: 'img', src: photo, alpha: 1, radius: 4, borderWidth: 1 })
  }
}
await time(`an undo step with ${PAGES * 200} pictures on the pages`, pushUndo, 10)
await memory('40 more steps', () => Array.from({ length: 40 }, () => pushUndo()), 20)
