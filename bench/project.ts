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
import { addSlide } from '../src/lesson/pages'
import { LESSON } from '../src/lesson/state'
import { pushUndo } from '../src/mapview/history'
import stageStyle from '../src/mapview/stage.css?inline'
import { projAutosave } from '../src/project/autosave'
import { b64F32, f32B64 } from '../src/project/grid-pool'
import { putProject } from '../src/project/library-store'
import { projRestore } from '../src/project/restore'
import { projSnapshot, takeWorkspace } from '../src/project/snapshot'
import { start } from '../src/start'
import { longestBlock, time } from '../tools/bench-page'

const SIDE = 2048
const PAGES = 10
const PHOTO = 2_000_000

function hills(): DEM {
  const data = new Float32Array(SIDE * SIDE)
  for (let y = 0, n = 0; y < SIDE; y++) {
    for (let x = 0; x < SIDE; x++, n++) {
      data[n] = 1200 + 700 * Math.sin(x / 190) * Math.cos(y / 230) + 90 * Math.sin(x / 23 + y / 61)
    }
  }
  return new DEM(SIDE, SIDE, data, { name: '丘陵', xll: 102, yll: 30, xur: 102.6, yur: 30.5 })
}

document.head.append(h('style', {}, `${appStyle}${stageStyle}#stage{position:fixed;inset:0}`))
document.body.replaceChildren(parseHtml(body))
$<HTMLSelectElement>('bmStyle').value = 'none'
start()
$('home')?.remove()
const layer = curLayer()!
layer.dem = hills()
await computeTerrain(layer, { ...layerValues(layer), ctInterval: '50' })
lessonEnterPrep()
while (LESSON.slides.length < PAGES) addSlide()
for (const [n, page] of LESSON.slides.entries()) {
  const photo = String.fromCharCode(97 + n).repeat(PHOTO)
  page.deco.push({ id: newObjectId(), type: 'img', src: photo, x: 0.1, y: 0.1, w: 0.3, h: 0.3 })
}

// The pictures of the pages are taken first.
await new Promise((resolve) => setTimeout(resolve, 3000))
const samples = S.dem!.data
const text = f32B64(samples)
await time(`a grid of ${SIDE}² as text`, () => f32B64(samples), 40)
await time('and back', () => b64F32(text), 60)
await time(`the state of ${PAGES} pages with a photo each`, () => takeWorkspace(), 10)

const autosave = async () => {
  pushUndo()
  await projAutosave()
}
await longestBlock('the first autosave', autosave, 150)
await longestBlock('an autosave later on', autosave, 50)

const snapshot = await projSnapshot()
const save = async () => putProject({ ...(await projSnapshot()), id: 'p1' })
await time('saving into the library', save, 400, 3)
await longestBlock('the same, behind the busy overlay', save, 250)
await time('the text of its file', () => JSON.stringify(snapshot), 200, 3)
const open = async () => {
  if (!(await projRestore(snapshot, true))) throw new Error('The project was not restored')
}
await time(`opening ${PAGES} pages on one terrain`, open, 2500, 3)
await longestBlock('the same, behind the busy overlay', open)
