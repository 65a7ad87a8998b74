/*
 * Drives the whole workbench through presses and keys, then checks S.land, the stored record and
 * what the page shows. The workbench is opened once and shared, so each test starts from preset
 * classes, no parcels and an empty history. The class being drawn isn't reset by that, which is
 * why tests end their own drawing. Merging and reading of records are also tested directly,
 * without the page.
 */
import { beforeAll, beforeEach, expect, test } from 'vitest'
import {
  doublePress,
  enter,
  key,
  openWorkbench,
  press,
  rightPress,
  undo,
} from '../../../test/workbench'
import { kept } from '../../core/basics/keep'
import { runCommand } from '../../core/joints/commands'
import { $ } from '../../core/markup/element'
import type { Parcel } from '../../core/state/records'
import { S } from '../../core/state/state'
import { clearHistory, HIST } from '../../mapview/undo/history'
import { draw2d } from '../../mapview/view/frame'
import { presetClasses } from './classes'
import { changeLand } from './land'
import { landText, merge, readLand } from './record'

/**
 * The key under which land.ts stores its record; these tests count on ownName leaving it
 * unchanged.
 */
const KEY = 'mireth_landuse.v1'

beforeAll(async () => {
  await openWorkbench()
  runCommand('tLand')
})

beforeEach(() => {
  // changeLand pushes an undo step of its own, so the history is cleared after it and not before.
  changeLand({ types: presetClasses(), items: [] })
  clearHistory()
})

/** A place on the map, in parts of its width and height, clear of the panel. */
function at(x: number, y: number) {
  const box = $('cv2d').getBoundingClientRect()
  return { x: box.x + x * box.width, y: box.y + y * box.height }
}

const pen = (name: string) =>
  [...document.querySelectorAll<HTMLElement>('.land-name')].find((button) =>
    button.textContent?.includes(name),
  )!

function drawField() {
  press(pen('农业用地'))
  press(at(0.1, 0.2))
  press(at(0.3, 0.2))
  press(at(0.3, 0.6))
  // The double press sets the fourth corner and closes the ring; the first test finds 4 corners,
  // not 5.
  doublePress(at(0.1, 0.6))
  key('Escape')
}

test('a parcel is drawn, named, kept on this computer and taken back', async () => {
  drawField()
  expect(S.land.items.map(({ t, p }) => [t, p.length])).toEqual([['farm', 4]])
  expect($('landPanel').classList.contains('show')).toBe(true)
  doublePress(at(0.2, 0.4))
  ;(document.activeElement as HTMLInputElement).value = '稻田'
  key('Enter')
  expect(readLand(kept(KEY))!.items[0].name).toBe('稻田')
  // The name is written on the map when a frame is painted, not at the edit itself, hence the
  // polling.
  await expect.poll(() => $('landG').textContent).toBe('稻田')
  // The first undo takes back the name, the second the parcel. Both are saved, so the stored
  // record ends up empty too.
  undo()
  undo()
  expect([S.land.items, readLand(kept(KEY))!.items]).toEqual([[], []])
})

test('undo takes back a corner while a parcel is drawn, then the last edit', () => {
  drawField()
  press(pen('水域'))
  press(at(0.4, 0.3))
  undo()
  expect([S.land.pend.pts, S.land.items.length]).toEqual([[], 1])
  undo()
  expect(S.land.items).toEqual([])
  // Pressing the pen of the active class ends its drawing. Otherwise the class would still be
  // active in the next test, since resetting the classes keeps an active id that still exists.
  press(pen('水域'))
})

test('Delete takes away what was selected last, and keys typed in the panel stay there', async () => {
  drawField()
  press(at(0.2, 0.4))
  expect(S.selObj?.kind).toBe('land')
  // The added text takes over the selection from the parcel, so Delete has to remove the text and
  // leave the parcel.
  runCommand('prepAddText')
  const objects = () => document.querySelectorAll('#decoSvg [data-obj]').length
  await expect.poll(objects).toBe(1)
  key('Delete')
  await expect.poll(objects).toBe(0)
  expect(S.land.items).toHaveLength(1)

  press(pen('水域'))
  // Three corners are enough for Enter to close a ring. Enter in the name field must add the class
  // instead, so the count of parcels stays at 1.
  for (const place of [at(0.4, 0.3), at(0.5, 0.3), at(0.5, 0.6)]) press(place)
  enter('landNewName', '梯田')
  $('landNewName').focus()
  key('Enter')
  expect([S.land.types.at(-1)!.name, S.land.items.length]).toEqual(['梯田', 1])
  press(pen('水域'))

  rightPress(at(0.2, 0.4))
  press(
    [...document.querySelectorAll('.menu button')].find((entry) =>
      /地块/.test(entry.textContent!),
    )!,
  )
  expect(S.land.items).toEqual([])
})

test('parcels of a hidden class are out of reach', () => {
  drawField()
  const reached = [true, false].map((on) => {
    changeLand({ types: S.land.types.map((type) => ({ ...type, on })) })
    // A press on bare ground drops the selection of the round before; without it the second round
    // would still find 'land'.
    press(at(0.9, 0.9))
    press(at(0.2, 0.4))
    return S.selObj?.kind
  })
  expect(reached).toEqual(['land', undefined])
})

test('parcels lie between their corners, in the colour that panel and legend tell of their class', async () => {
  const draw = (name: string, ...corners: [x: number, y: number][]) => {
    press(pen(name))
    for (const corner of corners) press(at(...corner))
    key('Enter')
    key('Escape')
  }
  draw('农业用地', [0.1, 0.2], [0.3, 0.2], [0.3, 0.6], [0.1, 0.6])
  draw('水域', [0.35, 0.3], [0.6, 0.3], [0.6, 0.5])
  draw('水域', [0.35, 0.6], [0.6, 0.6], [0.6, 0.9])
  const told = (id: string, name: string) => {
    // Paints at once, so that the map and legend are current when their colours are read.
    draw2d()
    const swatch = pen(name).querySelector('i')!.style.background
    const sample = $('legendPanel').querySelector(`[data-leg="land:${id}"] rect`)!
    return [swatch, getComputedStyle(sample).fill, pen(name).querySelector('b')!.textContent]
  }
  // Leaves out the outlines, which have no fill. Parcels of a class share one filled path, so
  // three parcels in two classes give two paths, in the order of the classes.
  const parcels = () => [...$('landG').querySelectorAll('path:not([fill=none])')]
  const [green, blue] = parcels().map((parcel) => getComputedStyle(parcel).fill)
  expect([told('farm', '农业用地'), told('water', '水域')]).toEqual([
    [green, green, '1'],
    [blue, blue, '2'],
  ])
  expect(green).not.toBe(blue)
  const { left, top, right, bottom } = parcels()[0].getBoundingClientRect()
  const [from, to] = [at(0.1, 0.2), at(0.3, 0.6)]
  // Pairs left and top with the first corner pressed, right and bottom with the opposite one, and
  // allows less than 4 pixels between them.
  for (const [n, side] of [left, top, right, bottom].entries()) {
    expect(Math.abs(side - [from.x, from.y, to.x, to.y][n])).toBeLessThan(4)
  }
  expect($('landStat').textContent).toBe('共 3 块 · 2 类')
  // No ring is begun here, so the button takes the last parcel: farm, water, water becomes farm,
  // water.
  press('landUndo')
  expect(S.land.items.map(({ t }) => t)).toEqual(['farm', 'water'])
  pen('水域').parentElement!.querySelector<HTMLElement>('[title^=删除]')!.click()
  press(document.querySelector('.dialog-mask .primary')!)
  await expect.poll(() => S.land.items.map(({ t }) => t)).toEqual(['farm'])
})

const ring: Parcel['p'] = [
  [118, 32],
  [119, 32],
  [119, 33],
]
const parcel = (id: string, t = 'farm'): Parcel => ({ id, t, p: ring, name: '' })

test('parcels drawn in another window come here, and no undo takes them away', () => {
  drawField()
  const newValue = landText({ ...S.land, items: [...S.land.items, parcel('theirs')] })
  // Browsers send storage events only to other windows, so one is made by hand here.
  window.dispatchEvent(new StorageEvent('storage', { key: KEY, newValue }))
  expect(S.land.items).toHaveLength(2)
  undo()
  // The step held an empty list when it was taken. The arriving parcel was merged into it, so undo
  // removes the own parcel and leaves the other.
  expect(S.land.items.map(({ id }) => id)).toEqual(['theirs'])
  expect(HIST.u).toHaveLength(0)
  // What was drawn since stays, as does what nobody has touched.
  const named = (text: string) => [...text].map((id) => ({ id, name: id }))
  const after = [{ id: 'a', name: '甲' }, ...named('cd')]
  // Here `a` was renamed and is replaced, `b` was deleted and goes, `m` is unknown to the earlier
  // list and stays, and `d` is new and comes last: a, c, m, d.
  expect(merge(named('abcm'), named('abc'), after)).toEqual([
    { id: 'a', name: '甲' },
    ...named('cmd'),
  ])
})

test('a name is for one parcel, an eye for one class, and no failure is told when all is kept', () => {
  const far = ring.map(([lon, north]): [number, number] => [lon + 40, north])
  changeLand({ items: [{ ...parcel('far'), p: far }] })
  drawField()
  doublePress(at(0.2, 0.4))
  ;(document.activeElement as HTMLInputElement).value = '稻田'
  key('Enter')
  expect(S.land.items.map(({ name }) => name)).toEqual(['', '稻田'])
  expect($('landStat').textContent).toBe('共 2 块 · 1 类')
  document.querySelector<HTMLElement>('#landList [title="隐藏这一类"]')!.click()
  expect(S.land.types.map(({ on }) => on)).toEqual(S.land.types.map((_, n) => n > 0))
  // Emptied by hand, so that text found afterwards can only come from the change below, where
  // saving speaks up only if it fails.
  $('toast').textContent = ''
  changeLand({ items: [] })
  expect([$('toast').textContent, $('landStat').textContent]).toEqual(['', '尚未绘制地块'])
})

test('stored records are read as far as they can be', () => {
  const types = Array.from({ length: 10 }, (_, n) => ({
    id: `t${n}`,
    name: '旧',
    color: '#123456',
  }))
  // Format 3 maps classes by position: `t2` is third and takes the third preset; `t9` takes the
  // tenth, or the first if there is none. The last item is dropped, as its `p` is no list.
  const old = { v: 3, types, items: [parcel('a', 't2'), parcel('b', 't9'), { id: 'c', p: 7 }] }
  const read = readLand(JSON.stringify(old))!
  expect(read.types).toEqual(presetClasses())
  expect(read.items.map(({ t }) => t)).toEqual(['commerce', 'reside'])
  // Some of these fail to parse, others parse but hold no classes; both kinds count as unreadable.
  for (const unreadable of [null, '', '{', '[]', '{"v":4,"types":[]}']) {
    expect(readLand(unreadable)).toBe(undefined)
  }
})
