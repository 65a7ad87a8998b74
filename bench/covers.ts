/*
 * Measures a wall of 200 covers while a replaced `fetch` answers each request after 200 ms with
 * the same JPEG. The first measurement runs from building a wall until the five pictures of its
 * first row have loaded. The second one builds another wall and takes the time between frames
 * while it scrolls. `fetch` is replaced before the first wall is built, and the counter `walls`
 * gives each wall fresh addresses.
 */
import { showCover } from '../src/cloud/panels/covers'
import { h } from '../src/core/markup/element'
import { report, time } from '../tools/bench-page'

const WORKS = 200
const ANSWER_MS = 200
const FRAMES = 60

/** A picture as works have it, from a server that takes its time. */
async function slowServer() {
  const canvas = h('canvas', { width: 1280, height: 720 })
  const pen = canvas.getContext('2d')!
  for (let n = 0; n < 3000; n++) {
    pen.fillStyle = `hsl(${(n * 37) % 360} 60% 60%)`
    pen.fillRect((n * 61) % 1280, (n * 97) % 720, 40, 30)
  }
  const picture = await new Promise<Blob | null>((resolve) => canvas.toBlob(resolve, 'image/jpeg'))
  window.fetch = async () => {
    await new Promise((resolve) => setTimeout(resolve, ANSWER_MS))
    // The body of a response can be read just once, so each request gets a new one around the
    // shared blob.
    return new Response(picture)
  }
}

/** Each wall has works of its own: none of its pictures is known yet. */
let walls = 0

function openWall(): HTMLElement {
  const look =
    'position:fixed;inset:0;overflow:auto;display:grid;grid-template-columns:repeat(5,1fr)'
  const wall = h('div', { style: look })
  const works = Array.from({ length: WORKS }, () =>
    h('img', { style: 'width:100%;aspect-ratio:16/9' }),
  )
  wall.append(...works)
  document.body.replaceChildren(wall)
  walls++
  // The first wall asks for covers 200 to 399, the second for 400 to 599, so no address comes
  // twice.
  for (const [n, work] of works.entries()) showCover(work, `/contents/${walls * WORKS + n}/cover`)
  return wall
}

/**
 * The listener is in time although `showCover` ran before: `firstRow` doesn't pause in between,
 * and load events wait until running code is done. A picture that fails to load leaves the promise
 * open.
 */
const comes = (picture: HTMLImageElement) =>
  new Promise((resolve) => picture.addEventListener('load', resolve, { once: true }))

async function firstRow() {
  const row = [...openWall().querySelectorAll('img')].slice(0, 5)
  await Promise.all(row.map(comes))
}

await slowServer()
await time(`first row of ${WORKS} covers, ${ANSWER_MS} ms a request`, firstRow, 1000, 3)

const wall = openWall()
const frames: number[] = []
// `last` passes from one round to the next, so an entry covers scrolling and waiting together.
// Sixty rounds scroll by up to 3600 pixels.
for (let n = 0, last = performance.now(); n < FRAMES; n++) {
  wall.scrollTop += 60
  await new Promise(requestAnimationFrame)
  const now = performance.now()
  frames.push(now - last)
  last = now
}
report('a frame while the wall scrolls', frames, 17)
