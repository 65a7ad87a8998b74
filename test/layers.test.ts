import { beforeAll, expect, test } from 'vitest'
import { $ } from '../src/core/element'
import { curLayer, moveLayer, newLayer, pageCurLayer, removeLayer } from '../src/core/layers'
import { S } from '../src/core/state'
import { openWorkbench } from './workbench'

beforeAll(openWorkbench)

const drawn = () => [...$('gLayers').children].map((group) => Number(group.id.slice(3)))
const listed = () => S.layers.map((layer) => layer.id)

test('the current layer, the list and the drawn groups belong together', () => {
  const upper = newLayer(undefined, '上层')
  expect(curLayer()).toBe(upper)
  expect(drawn()).toEqual(listed())

  expect(moveLayer(1, 1)).toBe(false)
  expect(moveLayer(1, -1)).toBe(true)
  expect(curLayer()).toBe(upper)
  expect(drawn()).toEqual(listed())

  S.annotations = [{ type: 'line', pts: [], color: '#d92b2b', w: 3 }]
  expect(upper.annotations).toHaveLength(1)

  removeLayer(0)
  expect(pageCurLayer(0)).toBe(S.layers[0])
  removeLayer(0)
  expect(S.cur).toBe(-1)
  expect(S.annotations).toBeUndefined()
  expect(drawn()).toEqual([])
})
