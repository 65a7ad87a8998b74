import { S } from '../src/core/state'
import { lessonEnterPrep } from '../src/lesson/modes'
import { newObjectId } from '../src/lesson/objects'
import { addSlide } from '../src/lesson/pages'
import { LESSON } from '../src/lesson/state'
import { pushUndo } from '../src/mapview/history'
import { projAutosave } from '../src/project/autosave'
import { b64F32, f32B64 } from '../src/project/grid-pool'
import { putProject } from '../src/project/library-store'
import { projRestore } from '../src/project/restore'
import { projSnapshot, takeWorkspace } from '../src/project/snapshot'
import { longestBlock, time } from '../tools/bench-page'
import { hills, openWith } from './support/workbench'

const SIDE = 2048
const PAGES = 10
const PHOTO = 2_000_000

await openWith(hills(SIDE), { ctInterval: '50' })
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
