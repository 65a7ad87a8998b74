import { expect, test } from 'vitest'
import { record, text, withDefault } from '../src/core/basics/read-value'
import { $, mk } from '../src/core/markup/element'
import { addSlide } from '../src/lesson/deck/pages'
import { renderObjects } from '../src/lesson/page/draw-objects'
import { addObject } from '../src/lesson/page/edit-objects'
import {
  type ObjectBase,
  type ObjectKind,
  objectKinds,
  type PageObject,
} from '../src/lesson/records/objects'
import { pageToScreen } from '../src/lesson/records/page-scale'
import { slideObjects } from '../src/lesson/records/state'
import { projRestore } from '../src/project/workspace/restore'
import { projSnapshot } from '../src/project/workspace/snapshot'
import { doublePress, key, openWorkbench, press, rightPress } from './workbench'

interface Compass extends ObjectBase {
  type: string
  north?: string
}

const compass: ObjectKind<Compass> = {
  name: ({ north }) => `指北针 ${north}`,
  icon: '<svg/>',
  draw(group, { north = '' }) {
    mk('text', {}, group).textContent = north
  },
  read: record({ north: withDefault(text, '北') }),
  open(object) {
    object.north = 'N'
  },
  menu: (object) => [{ label: '换方向', run: () => (object.north = '南') }],
}

test('a type of object needs nothing but its entry in the table', async () => {
  Object.assign(objectKinds, { compass })
  await openWorkbench()
  addSlide()
  const object = { id: 'd1', type: 'compass', north: '北', x: 0.1, y: 0.1, w: 0.3, h: 0.3 }
  addObject(object as unknown as PageObject)
  const drawn = () => {
    renderObjects()
    return $('decoSvg').textContent
  }
  const [x, y] = pageToScreen(150, 100)
  expect(drawn()).toBe('北')
  doublePress({ x, y })
  expect(drawn()).toBe('N')
  rightPress({ x, y })
  const menu = document.querySelector('[role=menu][aria-label="指北针 N"]')!
  press(menu.querySelector('button')!)
  key('d', { ctrlKey: true })
  expect(drawn()).toBe('南南')

  const saved = JSON.parse(JSON.stringify(await projSnapshot()))
  delete saved.lesson.slides[1].deco[1].north
  expect(await projRestore(saved)).toBe(true)
  expect(slideObjects()).toMatchObject([{ north: '南' }, { north: '北' }])
  expect($('spList').lastElementChild!.textContent).toContain('南北')
})
