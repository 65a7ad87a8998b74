/*
 * Measures saving and opening a project of ten pages, each with a photo of its own: the grid as
 * text, the state, autosaves, saves into the library, and restoring a snapshot. A second part cuts
 * the lesson to two pages with large grids of their own and measures first saves against later
 * ones. Order counts throughout. The snapshot is taken while there are ten pages, and a first save
 * must meet grids that haven't been stored, so these are made anew before each such run.
 */
import { h } from '../src/core/markup/element'
import { readDataUrl } from '../src/core/markup/pictures'
import { DEM } from '../src/core/state/dem'
import { makeLayer, S } from '../src/core/state/state'
import { lessonEnterPrep } from '../src/lesson/deck/modes'
import { addSlide, lessonApply } from '../src/lesson/deck/pages'
import { putEnv } from '../src/lesson/records/environments'
import { newObjectId } from '../src/lesson/records/objects'
import { LESSON } from '../src/lesson/records/state'
import { pushUndo } from '../src/mapview/undo/history'
import { fileText } from '../src/project/files/file-text'
import { copyWorkspace, keepProject } from '../src/project/files/save-in-place'
import { b64F32, f32B64 } from '../src/project/records/samples-text'
import { projAutosave } from '../src/project/stores/autosave'
import { projRestore } from '../src/project/workspace/restore'
import { projSnapshot, takeWorkspace } from '../src/project/workspace/snapshot'
import { longestBlock, once, report, time } from '../tools/bench-page'
import { hills, openWith } from './support/workbench'

const SIDE = 2048
const PAGES = 10

/** As the camera of a phone would give it: 2 MB that no program makes smaller. */
function photo(): Promise<string> {
  const surface = h('canvas', { width: 1600, height: 1200 })
  const pen = surface.getContext('2d')!
  const picture = pen.createImageData(surface.width, surface.height)
  const pixels = new Uint32Array(picture.data.buffer)
  // Random colours leave JPEG almost nothing to shrink. The top byte makes each pixel opaque, and
  // the random part stays within the other three.
  for (let n = 0; n < pixels.length; n++) pixels[n] = 0xff000000 | (Math.random() * 0xffffff)
  pen.putImageData(picture, 0, 0)
  return new Promise((resolve, reject) => {
    // `toBlob` gives null when it can't make a picture. The promise then fails and stops the
    // bench, so no page goes on without its photo.
    const take = (file: Blob | null) => (file ? readDataUrl(file).then(resolve) : reject())
    surface.toBlob(take, 'image/jpeg', 0.85)
  })
}

await openWith(hills(SIDE), { ctInterval: 50 })
lessonEnterPrep()
while (LESSON.slides.length < PAGES) addSlide()
for (const page of LESSON.slides) {
  // Made anew for each page, so no two pages share a text that could be stored once.
  const src = await photo()
  page.deco.push({ id: newObjectId(), type: 'img', src, x: 0.1, y: 0.1, w: 0.3, h: 0.3 })
}

// The photo on the stage is drawn, and the picture of its page taken, first.
pushUndo()
await new Promise((resolve) => setTimeout(resolve, 3000))
const samples = S.dem!.data
const text = f32B64(samples)
await time(`a grid of ${SIDE}² as text`, () => f32B64(samples), 40)
await time('and back', () => b64F32(text), 60)
await time(`the state of ${PAGES} pages with a photo each`, () => takeWorkspace(), 10)

/**
 * An undo step comes before each save, as after an edit, and its time is counted too.
 */
const autosave = async () => {
  pushUndo()
  await projAutosave()
}
// The title holds for the first call alone, so nothing before this line may autosave. The next
// measurement relies on this one having run.
await longestBlock('the first autosave', autosave, 150)
await longestBlock('an autosave later on', autosave, 50)

const snapshot = await projSnapshot()
const save = async () => keepProject(await copyWorkspace('丘陵', 'p1'))
await time('saving into the library', save, 400, 3)
await longestBlock('the same, behind the busy overlay', save, 250)
// The text comes in pieces, and spreading them into a list asks for each one, so the whole text is
// made within the measured time.
await time('the text of its file', () => [...fileText(takeWorkspace())], 200, 3)
const open = async () => {
  // A restore that answers false would look like a very quick one. The error stops the bench
  // instead.
  if (!(await projRestore(snapshot, true))) throw new Error('The project was not restored')
}
await time(`opening ${PAGES} pages on one terrain`, open, 2500, 3)
await longestBlock('the same, behind the busy overlay', open)

// Two pages with terrain of their own, as large as online tiles.
const TILE = 3601
/**
 * A grid of 3601² has about 13 million samples, or 52 MB as floats. It is computed once, and the
 * pages get copies.
 */
const ground = hills(TILE)

/** Shows tiles that the database doesn't know, and lets the page draw them first: only the save counts. */
async function showTiles() {
  // Later calls find these two pages again and just give them new terrain.
  LESSON.slides.length = 2
  lessonApply(0)
  for (const [n, page] of LESSON.slides.entries()) {
    // `slice` copies the samples, so neither the two pages nor two runs share a buffer. With a
    // shared one, a grid could count as already known.
    const dem = new DEM(TILE, TILE, ground.data.slice(), { name: `${n}`, ...ground.geoInfo() })
    page.env = { layers: [makeLayer(dem)], cur: 0 }
  }
  // The stage still has the environment from `lessonApply`, so the new one of the first page has
  // to be put there by hand.
  putEnv(LESSON.slides[0].env!)
  await new Promise((resolve) => setTimeout(resolve, 1000))
}

/**
 * Takes three first saves. Each run stores the grids, so new ones are shown before the next.
 * `once` wraps the work alone, which keeps making them out of the times.
 */
async function firstSave(title: string, work: () => Promise<unknown>) {
  const times: number[] = []
  for (let n = 0; n < 3; n++) {
    await showTiles()
    times.push(await once(work))
  }
  report(title, times, 300)
}
await firstSave(`the first autosave of two grids of ${TILE}²`, autosave)
await firstSave('the first save of them into the library', save)
// The last run above has stored its grids, so this first save needs new ones as well.
await showTiles()
await longestBlock('the same', save, 100)
// From here the grids on the pages have been saved once, so these two show what a save costs when
// no terrain has changed.
await time('an autosave after a small edit', autosave, 30)
await time('a save into the library after one', save, 30)
