/*
 * Runs films through the real interface: put in by the file input, played in class, saved and
 * restored. Two short films are recorded once, before the tests, and a slide is added before each
 * test, so media() begins with an empty list. After teach(), presses go to places given in page
 * fractions, and player() tells whether a film is open. Keys belong to an open film while it can
 * play; the tests compare player() and LESSON.cur to see who got a key.
 */
import { beforeAll, beforeEach, expect, test } from 'vitest'
import { $, h } from '../src/core/markup/element'
import { lessonEndTeach, lessonStartTeach } from '../src/lesson/deck/modes'
import { addSlide, lessonApply } from '../src/lesson/deck/pages'
import { renderObjects } from '../src/lesson/page/draw-objects'
import { addObject } from '../src/lesson/page/edit-objects'
import { newObjectId, type PageObject } from '../src/lesson/records/objects'
import { pageToScreen } from '../src/lesson/records/page-scale'
import { LESSON, slideObjects } from '../src/lesson/records/state'
import { setTool } from '../src/mapview/hand/tools'
import { shortName } from '../src/objects/media/card'
import { type MediaObject, mediaLeftOut } from '../src/objects/media/record'
import { projRestore } from '../src/project/workspace/restore'
import { projSnapshot } from '../src/project/workspace/snapshot'
import { drag, key, openWorkbench, press } from './workbench'

/** Films changing colours, without sound: browsers play such films without a press. */
async function record(width: number, height: number, type: string): Promise<Blob> {
  const canvas = h('canvas', { width, height })
  const pen = canvas.getContext('2d')!
  const recorder = new MediaRecorder(canvas.captureStream(25), { mimeType: type })
  const pieces: Blob[] = []
  // Set before the start, so that no piece is lost.
  recorder.ondataavailable = ({ data }) => pieces.push(data)
  const ended = new Promise((resolve) => {
    recorder.onstop = resolve
  })
  // The 200 ms slices let pieces arrive while recording. Without them the first would come after
  // stop(), and the loop below, which waits for a piece with bytes, would never end.
  recorder.start(200)
  // A busy computer begins late.
  for (let step = 0; step < 15 || !pieces.some(({ size }) => size); step++) {
    pen.fillStyle = `hsl(${step * 20} 60% 50%)`
    pen.fillRect(0, 0, width, height)
    await new Promise((resolve) => setTimeout(resolve, 40))
  }
  recorder.stop()
  // The last piece is handed over before the stop event, so the Blob is complete from here on.
  await ended
  return new Blob(pieces, { type })
}

function choose(kind: 'video' | 'audio', ...file: ConstructorParameters<typeof File>) {
  // A script can't build a FileList, so a DataTransfer supplies one. Setting files fires no event
  // either, hence the change event by hand.
  const input = $<HTMLInputElement>(`${kind}Input`)
  const chosen = new DataTransfer()
  chosen.items.add(new File(...file))
  input.files = chosen.files
  input.dispatchEvent(new Event('change'))
}

const media = () => slideObjects() as MediaObject[]
const player = () => document.querySelector<HTMLVideoElement>('#player video')

/** A place of the page, in page fractions. */
function at(x: number, y: number) {
  // Depends on where the page lies now, so work a place out after teach(), not before. The middle,
  // 0.5 and 0.5, is 480 and 270 in page units.
  const [left, top] = pageToScreen(x * 960, y * 540)
  return { x: left, y: top }
}

async function teach() {
  lessonStartTeach()
  await new Promise(requestAnimationFrame)
}

let wide: Blob
let upright: Blob

beforeAll(async () => {
  await openWorkbench()
  wide = await record(320, 180, 'video/mp4')
  upright = await record(180, 320, 'video/webm')
})
beforeEach(() => addSlide())

test('a film of a phone is kept with the project and plays in class, where it has the keys', async () => {
  // The bytes are MP4; just the name and the type are those of a .mov.
  choose('video', [wide], '梯田.mov', { type: 'video/quicktime' })
  await expect.poll(() => media().length).toBe(1)
  expect(media()[0]).toMatchObject({ kind: 'video', name: '梯田.mov', w: 420 / 960 })
  expect(media()[0].h).toBeCloseTo(420 * (9 / 16) * (1 / 540), 2)

  // Through JSON and back, so that only what a project file can hold survives.
  const saved = JSON.parse(JSON.stringify(await projSnapshot()))
  expect(await projRestore(saved)).toBe(true)
  await teach()
  press(at(0.5, 0.5))
  // It must not be over before the keys were tried.
  const shown = player()!
  shown.loop = true
  await expect.poll(() => player()!.currentTime, { timeout: 5000 }).toBeGreaterThan(0)
  const page = LESSON.cur
  // The film may be playing or not; the space key has to turn over whichever it was.
  const { paused } = player()!
  key(' ')
  expect(player()!.paused).toBe(!paused)
  // A running film would move currentTime by itself and spoil the signs below.
  shown.pause()
  // Each key starts from 0.2 s and half volume, with room both ways. ArrowLeft gives [-1, 0]:
  // earlier, equally loud.
  const after = ['ArrowLeft', 'ArrowRight', 'ArrowDown', 'ArrowUp'].map((name) => {
    Object.assign(shown, { currentTime: 0.2, volume: 0.5 })
    key(name)
    return [Math.sign(shown.currentTime - 0.2), Math.sign(shown.volume - 0.5)]
  })
  expect(after).toEqual([[-1, 0], [1, 0], [0, -1], [0, 1]]) // biome-ignore format: ways
  key('PageUp')
  expect([player(), LESSON.cur]).toEqual([shown, page])
  // Escape closes the film alone; the class goes on.
  key('Escape')
  expect([player(), LESSON.mode]).toEqual([null, 'teach'])
  shown.loop = false
  lessonEndTeach()
})

test('when nothing is left to play, the keys turn pages again', async () => {
  choose('video', [wide], '梯田.mp4', { type: 'video/mp4' })
  await expect.poll(() => media().length).toBe(1)
  const [film] = media()
  const page = LESSON.cur
  await teach()
  press(at(0.5, 0.5))
  await expect.poll(() => player()!.currentTime, { timeout: 5000 }).toBeGreaterThan(0)
  player()!.currentTime = player()!.duration
  await expect.poll(() => player()!.ended).toBe(true)
  // The same key that an open film kept from the pages now closes the player and goes back one
  // page.
  key('PageUp')
  expect([player(), LESSON.cur]).toEqual([null, page - 1])

  film.src = 'data:video/mp4;base64,AAAA'
  lessonApply(page)
  press(at(0.5, 0.5))
  await expect.poll(() => $('playerError').textContent).toContain('放不出来')
  key('ArrowLeft')
  expect([player(), LESSON.cur]).toEqual([null, page - 1])
  lessonEndTeach()
})

test('an upright film fits the page; what can’t be played is refused', async () => {
  choose('video', [upright], '瀑布.webm', { type: 'video/webm' })
  await expect.poll(() => media().length).toBe(1)
  const [{ x, y, w, h }] = media()
  // Height decides here: 0.9 of 540 is 486, times 9/16 is about 273 wide, centred, with 0.05 left
  // above and below.
  expect([y, h]).toEqual([expect.closeTo(0.05), 0.9])
  expect([x + w / 2, (w * 960) / (h * 540)]).toEqual([0.5, expect.closeTo(9 / 16)])
  choose('video', ['这是一段文字'], '讲稿.wmv', { type: 'video/x-ms-wmv' })
  await expect.poll(() => $('toast').textContent).toContain('「讲稿.wmv」放不出来')
  expect(media()).toHaveLength(1)
})

test('a large film stays outside the project, whose next run says that it is missing', async () => {
  const MB = 2 ** 20
  const rest = new Uint8Array(9 * MB - wide.size)
  // The padding is an MP4 box of type "free", with its length first in big-endian order. Players
  // skip it, so the film still plays at exactly 9 MB.
  new DataView(rest.buffer).setUint32(0, rest.length)
  rest.set(new TextEncoder().encode('free'), 4)
  choose('video', [wide, rest], '长江.mp4', { type: 'video/mp4' })
  await expect.poll(() => document.querySelector('.dialog-mask')?.textContent).toContain('9.0 MB')
  key('Enter')
  await expect.poll(() => media().length).toBe(1)
  expect(media()[0]).toMatchObject({ src: expect.stringMatching(/^blob:/), volatile: true })
  expect(mediaLeftOut().map(({ name }) => name)).toEqual(['长江.mp4'])

  const saved = JSON.parse(JSON.stringify(await projSnapshot()))
  const [film] = saved.lesson.slides[LESSON.cur].deco
  // Each run has addresses of its own. One of the web would tell its owner who opens the lesson.
  for (const src of [`${film.src}0`, 'https://example.com/film.mp4']) {
    film.src = src
    expect(await projRestore(saved)).toBe(true)
    renderObjects()
    expect($('decoObjects').textContent).toContain('文件不在了')
    expect(media()[0].src).not.toContain('https:')
    await teach()
    press(at(0.5, 0.5))
    expect($('playerError').textContent).toContain('没有存进项目')
    lessonEndTeach()
    expect(player()).toBeNull()
  }
})

test('in class the topmost object that is shown acts, also a locked one', async () => {
  const place = { x: 0.1, y: 0.1, w: 0.6, h: 0.6 }
  // Later objects lie on top, and what is passed in overrides the shared place.
  const add = (object: object) =>
    addObject({ id: newObjectId(), ...place, ...object } as PageObject)
  add({ type: 'media', src: URL.createObjectURL(wide), locked: true })
  add({ type: 'text', text: '下一站', w: 0.2, h: 0.2, link: '#1' })
  add({ type: 'text', text: '说明', x: 0.4, w: 0.2, h: 0.2 })
  add({ type: 'text', text: '答案', y: 0.4, hideInTeach: true, link: '#1' })
  const page = LESSON.cur
  await teach()
  // The plain text covers the film here and does nothing itself. The drag and the line tool don't
  // count as a press on the film either.
  press(at(0.5, 0.2))
  drag([at(0.5, 0.5), at(0.6, 0.6)])
  setTool('line')
  press(at(0.5, 0.5))
  expect([player(), LESSON.cur]).toEqual([null, page])
  setTool('pan')
  // The hidden answer lies over this point, yet the locked film below it gets the press.
  press(at(0.5, 0.5))
  expect(player()).toBeTruthy()
  key('Escape')
  press(at(0.2, 0.2))
  expect([player(), LESSON.cur]).toEqual([null, 0])
  lessonApply(page)
  lessonEndTeach()
})

test('a long name is shortened, and its extension stays', () => {
  // Chinese characters count as two: four of them, the ellipsis and ".mp4" make 13, and a fifth
  // would make 15, over 14.
  const cases: [string, number, string][] = [
    ['river-terrace-01.mp4', 12, 'river-t….mp4'],
    ['黄土高原水土流失.mp4', 14, '黄土高原….mp4'],
    ['.hidden', 20, '.hidden'],
  ]
  for (const [name, most, short] of cases) expect(shortName(name, most)).toBe(short)
})
