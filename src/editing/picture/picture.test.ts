/*
 * Tests the picture tools in a real workbench: cropping, mirroring, resizing, backgrounds, looks
 * and compression. Most checks change a picture through fields and commands, as a user would, then
 * compare its record, its drawn position or the pixels of the rendered page. The workbench is
 * opened once and shared, so addPicture starts a new page for each picture it makes and leaves
 * that picture selected for the command that follows. Commands that decode the picture finish
 * later, so their results are polled.
 */
import { beforeAll, expect, test } from 'vitest'
import { openWorkbench } from '../../../test/workbench'
import { runCommand } from '../../core/joints/commands'
import { $, h } from '../../core/markup/element'
import { addSlide } from '../../lesson/deck/pages'
import { renderObjects } from '../../lesson/page/draw-objects'
import { boxOf } from '../../lesson/page/object-box'
import { selectObjects } from '../../lesson/page/selection'
import { pagePicture } from '../../lesson/pictures/page-picture'
import { applySlideBg } from '../../lesson/records/backgrounds'
import { type ImageObject, newObjectId } from '../../lesson/records/objects'
import { pageToScreen } from '../../lesson/records/page-scale'
import { activePage, slideObjects } from '../../lesson/records/state'
import { cropOf, leftOver } from '../../objects/picture/crop'
import { setField } from '../fields/fields'

beforeAll(openWorkbench)

const [WIDTH, HEIGHT] = [400, 300]

function addPicture(place: Partial<ImageObject>): ImageObject {
  addSlide()
  const src = h('canvas', { width: WIDTH, height: HEIGHT }).toDataURL()
  // The height keeps the shape of the file on a page of 960 by 540: 0.4 of the width is 384, which
  // asks for a height of 288, or 0.533 of the page. A place that sets only w keeps this height and
  // so distorts the picture.
  const box = { x: 0.1, y: 0.1, w: 0.4, h: (0.4 * 960 * HEIGHT) / WIDTH / 540 }
  const image: ImageObject = { id: newObjectId(), type: 'img', src, ...box, ...place }
  slideObjects().push(image)
  selectObjects([image])
  return image
}

/** How much higher than wide a circle in the picture is drawn. */
function stretch(image: ImageObject): number {
  // Compares the scale down with the scale across, counting only the part of the file left by the
  // crop. A whole picture drawn 384 by 288 gives 288/300 over 384/400, which is 1.
  const { w, h: height } = boxOf(image)
  const { across, down } = leftOver(cropOf(image))
  return height / (HEIGHT * down) / (w / (WIDTH * across))
}

test('what is cut off on the left as it is seen leaves the rest in place, and comes back', () => {
  for (const flipX of [false, true]) {
    const image = addPicture({ x: 0.1, w: 0.5, flipX })
    // Cutting 0.2 of a width of 0.5 takes 0.1 away, so the left edge goes from 0.1 to 0.2 and the
    // width to 0.4. With flipX the same must hold for the left edge as seen, which is the right
    // one in the file.
    setField('cropL', 0.2)
    expect([image.x, image.w]).toEqual([expect.closeTo(0.2), expect.closeTo(0.4)])
    runCommand('imUncrop')
    expect([image.x, image.w]).toEqual([expect.closeTo(0.1), expect.closeTo(0.5)])
  }
})

test('left and right are swapped as they are seen, whatever the angle', () => {
  for (const rot of [0, 90, -180, 30]) {
    const image = addPicture({ rot })
    // The middle of the box is the axis of the mirroring, and turning the picture doesn't move it.
    const [middle] = pageToScreen((image.x + image.w / 2) * 960, 0)
    const corner = () => {
      renderObjects()
      // The e and f of the matrix are where the picture's own origin lands on the screen.
      // Mirroring must take x to the other side of the middle and keep y: with the middle at 500,
      // a corner at 300 goes to 700.
      const { e: x, f: y } = $('decoObjects').querySelector('image')!.getScreenCTM()!
      return [x, y]
    }
    const [x, y] = corner()
    const swapped = [2 * middle - x, y].map((value) => expect.closeTo(value, 1))
    runCommand('flipX')
    expect(corner(), `${rot}°`).toEqual(swapped)
    runCommand('flipX')
    // Two flips must give back the very same angle, so -180 may not come back as 180.
    expect([image.rot, image.flipX]).toEqual([rot, false])
  }
})

test('a circle stays a circle, whatever is done to its picture', async () => {
  const image = addPicture({})
  const orders = ['imResetSize', 'turnRight', 'imNatural', 'imFill', 'turnBack', 'flipX', 'imFill']
  for (const act of ['turnLeft', 'imFill', 'imResetSize', 'turnBack', ...orders]) {
    setField('cropR', 0.3)
    setField('cropT', 0.1)
    // The shape is right already, so without this squeeze imNatural would change nothing and the
    // poll below would wait in vain.
    if (act === 'imNatural') image.h *= 0.8
    const before = JSON.stringify(image)
    runCommand(act)
    await expect.poll(() => JSON.stringify(image), { message: act }).not.toBe(before)
    expect(stretch(image), act).toBeCloseTo(1, 2)
  }
})

test('of several pictures the one that leads becomes the background, below all others', async () => {
  const first = addPicture({})
  // Both pictures lie on the same page, and the last one selected is the one that leads.
  const last = { ...first, id: newObjectId(), x: 0.5 }
  slideObjects().push(last)
  selectObjects([first, last])
  // A copy, because commands change the records in place and first would otherwise be compared
  // with itself.
  const before = { ...first }
  runCommand('imFill')
  await expect.poll(() => slideObjects()[0]).toBe(last)
  expect([last.x, last.w, first]).toEqual([expect.closeTo(0), expect.closeTo(1), before])
})

/** Brown, with a red frame, rounded corners and a shadow. */
const DRESSED = { borderWidth: 8, borderColor: '#ff0000', radius: 30, shadow: true }

/** What becomes of a brown picture: lighter or darker, and more or less colourful. */
const FILTERS: [look: object | string, light: string, colour: string][] = [
  [{ fBright: 1.4 }, 'lighter', 'richer'],
  [{ fBright: 0.7 }, 'darker', 'paler'],
  [{ fContrast: 1.5 }, 'darker', 'richer'],
  [{ fSat: 1.4 }, 'same', 'richer'],
  [{ fSat: 0.5 }, 'same', 'paler'],
  [{ fGray: true }, 'same', 'grey'],
  [{ fSepia: 1 }, 'lighter', 'paler'],
  ['imWarm', 'same', 'richer'],
  ['imCool', 'same', 'paler'],
  ['imGray', 'same', 'grey'],
  ['imOld', 'lighter', 'paler'],
]

/** What is left of frame, corners and shadow. */
const FRAMES: [act: string, frame: string, corner: string, beside: string][] = [
  ['imPlain', 'brown', 'brown', 'white'],
  ['imShadow', 'brown', 'white', 'grey'],
  ['imFrame', 'white', 'white', 'white'],
  ['imNoBorder', 'brown', 'white', 'grey'],
  ['imSolid', 'red', 'white', 'red'],
  ['imDashed', 'brown+red', 'white', 'grey+red'],
]

test('filters and frames look as they are called, and can be taken away', async () => {
  addPicture({})
  Object.assign(activePage()!, { bg: 'blank', bgManual: 1, deco: [] })
  applySlideBg()
  const paper = h('canvas', { width: 30, height: 20 })
  const brush = paper.getContext('2d')!
  brush.fillStyle = 'rgb(100,60,30)'
  brush.fillRect(0, 0, 30, 20)
  // The empty look comes first as the plain picture for comparison. Filters therefore start at
  // place 1 and frames at place 1 + FILTERS.length.
  const looks = [{}, ...[...FILTERS, ...FRAMES].map(([look]) => look)]
  const [W, H] = [120, 80]
  // Six places to a row, 150 apart across and 110 down: number 7 lies at 170, 130.
  const places = looks.map((_, n) => [20 + 150 * (n % 6), 20 + 110 * Math.floor(n / 6)])
  for (const [n, look] of looks.entries()) {
    const isFrame = FRAMES.some(([act]) => act === look)
    const image = { id: newObjectId(), type: 'img', src: paper.toDataURL() } as const
    const place = { x: places[n][0] / 960, y: places[n][1] / 540, w: W / 960, h: H / 540 }
    slideObjects().push({
      ...image,
      ...place,
      ...(isFrame && DRESSED),
      ...(typeof look === 'object' && look),
    })
    selectObjects(slideObjects().slice(-1))
    if (typeof look === 'string') runCommand(look)
  }
  renderObjects()
  const pen = (await pagePicture(960)).getContext('2d')!
  const at = (x: number, y: number) => [...pen.getImageData(x, y, 1, 1).data.slice(0, 3)]
  const sum = (rgb: number[]) => rgb[0] + rgb[1] + rgb[2]
  const spread = (rgb: number[]) => Math.max(...rgb) - Math.min(...rgb)
  const [plain, ...seen] = places.map(([x, y]) => at(x + W / 2, y + H / 2))
  const filters = FILTERS.map(([look], n) => {
    // The sum of the channels stands for light, the gap between the largest and the smallest for
    // colour. The brown 100, 60, 30 has 190 and 70; a result of 140, 84, 42 would have 266 and 98,
    // so lighter and richer.
    const [light, colour] = [sum(seen[n]) - sum(plain), spread(seen[n]) - spread(plain)]
    return [
      look,
      Math.abs(light) < 14 ? 'same' : light > 0 ? 'lighter' : 'darker',
      spread(seen[n]) < 4 ? 'grey' : colour > 0 ? 'richer' : 'paler',
    ]
  })
  expect(filters).toEqual(FILTERS)

  const nameAt = (x: number, y: number) => {
    const [red, green, blue] = at(x, y)
    if (red > 200 && green < 120) return 'red'
    return red < 130 ? 'brown' : blue > 250 ? 'white' : 'grey'
  }
  // Reads 16 pixels to the right when across is 1, downwards when it is 0, and joins the different
  // names. A dashed border thus shows up as two names, the dash and what is seen in the gap.
  const namesAlong = (x: number, y: number, across: number) => {
    const names = Array.from({ length: 16 }, (_, way) =>
      nameAt(x + across * way, y + (1 - across) * way),
    )
    return [...new Set(names)].sort().join('+')
  }
  const frames = FRAMES.map(([act], n) => {
    const [x, y] = places[1 + FILTERS.length + n]
    return [
      act,
      namesAlong(x + 40, y + 1, 1),
      nameAt(x + 2, y + 2),
      namesAlong(x + W + 1, y + 32, 0),
    ]
  })
  expect(frames).toEqual(FRAMES)
  // The plain picture isn't selected, so it still serves as the measure: after the reset all the
  // others must match it exactly.
  selectObjects(slideObjects().slice(1, 1 + FILTERS.length))
  runCommand('imOriginal')
  renderObjects()
  const back = (await pagePicture(960)).getContext('2d')!
  const colours = places
    .slice(0, 1 + FILTERS.length)
    .map(([x, y]) => [...back.getImageData(x + W / 2, y + H / 2, 1, 1).data].join())
  expect(new Set(colours).size).toBe(1)
})

test('a photo is made smaller for its page, and its size is told', async () => {
  const picture = addPicture({})
  const told = async (act: string, words: string) => {
    runCommand(act)
    await expect.poll(() => $('toast').textContent).toContain(words)
  }
  await told('imInfo', '原始 400×300 px')
  expect($('toast').textContent).toContain('页面上 13.5×10.2 cm')
  await told('imCompress', '这张图本来就不大')
  const canvas = h('canvas', { width: 2000, height: 1000 })
  const pen = canvas.getContext('2d')!
  // Thousands of coloured patches make the file large, as compressing leaves pictures below its
  // limit alone.
  for (let n = 0; n < 4000; n++) {
    pen.fillStyle = `hsl(${n * 37} 70% ${20 + (n % 60)}%)`
    pen.fillRect((n * 131) % 2000, (n * 71) % 1000, 40, 25)
  }
  picture.src = canvas.toDataURL('image/jpeg', 1)
  const { length } = picture.src
  runCommand('imCompress')
  await expect.poll(() => picture.src.length).toBeLessThan(length)
  // The longest side goes from 2000 to 1600, so the height of 1000 becomes 800.
  await told('imInfo', '原始 1600×800 px')
})
