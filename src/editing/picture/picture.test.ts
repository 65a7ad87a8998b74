import { beforeAll, expect, test } from 'vitest'
import { openWorkbench } from '../../../test/workbench'
import { runCommand } from '../../core/joints/commands'
import { $, h } from '../../core/markup/element'
import { addSlide } from '../../lesson/deck/pages'
import { renderObjects } from '../../lesson/page/draw-objects'
import { boxOf } from '../../lesson/page/object-box'
import { selectObjects } from '../../lesson/page/selection'
import { type ImageObject, newObjectId } from '../../lesson/records/objects'
import { pageToScreen } from '../../lesson/records/page-scale'
import { slideObjects } from '../../lesson/records/state'
import { cropOf, leftOver } from '../../objects/picture/crop'
import { setField } from '../fields/fields'

beforeAll(openWorkbench)

const [WIDTH, HEIGHT] = [400, 300]

function addPicture(place: Partial<ImageObject>): ImageObject {
  addSlide()
  const src = h('canvas', { width: WIDTH, height: HEIGHT }).toDataURL()
  const box = { x: 0.1, y: 0.1, w: 0.4, h: (0.4 * 960 * HEIGHT) / WIDTH / 540 }
  const image: ImageObject = { id: newObjectId(), type: 'img', src, ...box, ...place }
  slideObjects().push(image)
  selectObjects([image])
  return image
}

/** How much higher than wide a circle in the picture is drawn. */
function stretch(image: ImageObject): number {
  const { w, h: height } = boxOf(image)
  const { across, down } = leftOver(cropOf(image))
  return height / (HEIGHT * down) / (w / (WIDTH * across))
}

test('what is cut off on the left as it is seen leaves the rest in place, and comes back', () => {
  for (const flipX of [false, true]) {
    const image = addPicture({ x: 0.1, w: 0.5, flipX })
    setField('cropL', 0.2)
    expect([image.x, image.w]).toEqual([expect.closeTo(0.2), expect.closeTo(0.4)])
    runCommand('imUncrop')
    expect([image.x, image.w]).toEqual([expect.closeTo(0.1), expect.closeTo(0.5)])
  }
})

test('left and right are swapped as they are seen, whatever the angle', () => {
  for (const rot of [0, 90, -180, 30]) {
    const image = addPicture({ rot })
    const [middle] = pageToScreen((image.x + image.w / 2) * 960, 0)
    const corner = () => {
      renderObjects()
      const { e: x, f: y } = $('decoObjects').querySelector('image')!.getScreenCTM()!
      return [x, y]
    }
    const [x, y] = corner()
    const swapped = [2 * middle - x, y].map((value) => expect.closeTo(value, 1))
    runCommand('flipX')
    expect(corner(), `${rot}°`).toEqual(swapped)
    runCommand('flipX')
    expect([image.rot, image.flipX]).toEqual([rot, false])
  }
})

test('a circle stays a circle, whatever is done to its picture', async () => {
  const image = addPicture({})
  const orders = ['imResetSize', 'turnRight', 'imNatural', 'imFill', 'turnBack', 'flipX', 'imFill']
  for (const act of ['turnLeft', 'imFill', 'imResetSize', 'turnBack', ...orders]) {
    setField('cropR', 0.3)
    setField('cropT', 0.1)
    if (act === 'imNatural') image.h *= 0.8
    const before = JSON.stringify(image)
    runCommand(act)
    await expect.poll(() => JSON.stringify(image), { message: act }).not.toBe(before)
    expect(stretch(image), act).toBeCloseTo(1, 2)
  }
})
