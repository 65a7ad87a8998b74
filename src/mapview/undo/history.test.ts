/*
 * Drives the workbench through keys, drags, inputs and buttons, and where that is too coarse
 * through `pushUndo` itself, then compares the state after undo and redo with what was noted
 * before. The tests share one workbench, and its layers and settings pass from one to the next;
 * only the steps are cleared between them. So order matters: the second test needs the layer that
 * the first one loaded, and several tests end by undoing or removing what they made. Awaiting
 * `nextEvent` lets a single edit settle, `idle` or a poll waits for results that come later.
 */
import { beforeAll, beforeEach, expect, test } from 'vitest'
import { cell, load, ridge } from '../../../test/ridge'
import {
  drag,
  enter,
  idle,
  key,
  nextEvent,
  openWorkbench,
  press,
  redo,
  undo,
} from '../../../test/workbench'
import { announce } from '../../core/joints/announce'
import { runCommand } from '../../core/joints/commands'
import { $ } from '../../core/markup/element'
import { DEM } from '../../core/state/dem'
import { curLayer, layerG, newLayer, removeLayer } from '../../core/state/layers'
import { S } from '../../core/state/state'
import { addLayer, setCurLayer } from '../hand/current-layer'
import { clearHistory, HIST, lastingSteps, pushUndo, settleEdit } from './history'

beforeAll(async () => {
  await openWorkbench()
  await load(ridge('甲'))
})

// Forgets the steps alone. Layers, marks and chosen settings of the test before are still there.
beforeEach(clearHistory)

const names = () => S.layers.map((layer) => layer.name)

/** Answers when the edit is over, as the next event of a user would find it. */
async function drawArrow() {
  key('a')
  drag([cell(40, 40), cell(60, 50)])
  // A step settles by a message at the end of the task. Without this wait, terrain loaded next
  // could count as part of the drawing, and undo would take it away too.
  await nextEvent()
}

test('terrain that came after a step is there all along', async () => {
  const first = curLayer()!
  await drawArrow()
  S.nextLoadNewLayer = true
  await load(ridge('乙'))
  undo()
  // The new layer was added to the step that stood already, so undo removes the arrow but not 乙.
  // The current layer does go back to the one that was drawn on.
  expect([names(), first.annotations.length, curLayer()]).toEqual([['甲', '乙'], 0, first])
  redo()
  expect([names(), first.annotations.length]).toEqual([['甲', '乙'], 1])
})

test('a deleted layer comes back with everything on it', async () => {
  await drawArrow()
  const layer = curLayer()!
  const place = S.cur
  // The step has to hold the layer list from before the removal, and both belong to one task,
  // hence to one step.
  pushUndo()
  removeLayer(place)
  expect(names()).toHaveLength(1)
  undo()
  expect([S.layers[place], curLayer()]).toEqual([layer, layer])
  expect(layerG(layer, 'anno')!.childElementCount).toBe(layer.annotations.length)
  expect(layerG(layer, 'ct')!.childElementCount).toBeGreaterThan(0)
  redo()
  expect(names()).toHaveLength(1)
  undo()
  expect(curLayer()).toBe(layer)
})

test('an added layer is current again when it is redone', async () => {
  const before = curLayer()
  press('lyrAdd')
  const layer = curLayer()
  await nextEvent()
  undo()
  expect(curLayer()).toBe(before)
  redo()
  expect(curLayer()).toBe(layer)
  // Takes the added layer away again, so that the tests below find the list as it was.
  undo()
})

test('what a choice changed beside itself stays when the next change is undone', async () => {
  await idle()
  enter('bmStyle', 'sat')
  // Read only after the style was chosen, because that choice moves the opacity as well. Undoing
  // the colour must leave this value, not the earlier one.
  const opacity = $<HTMLInputElement>('baseOpacity').value
  enter('ctColor', '#112233')
  undo()
  const values = ['ctColor', 'baseOpacity'].map((id) => $<HTMLInputElement>(id).value)
  expect(values).toEqual(['#5a3a1a', opacity])
  undo()
  expect($<HTMLSelectElement>('bmStyle').value).toBe('street')
})

test('a basemap chosen again shows through the terrain by a step of its own', async () => {
  const opacity = $<HTMLInputElement>('baseOpacity')
  enter('baseOpacity', '1')
  enter('ctColor', '#112233')
  runCommand('bmStreet')
  await nextEvent()
  expect(Number(opacity.value)).toBeLessThan(1)
  undo()
  expect([opacity.value, $<HTMLInputElement>('ctColor').value]).toEqual(['1', '#112233'])
})

test('arrow keys that move a slider one after the other are one step', () => {
  const slider = $<HTMLInputElement>('d3Exag')
  const before = slider.value
  enter('colorScheme', 'atlas')
  // The first move settles the step of the colour scheme; the three moves then form one series.
  // One undo therefore goes from 8.2 straight to the value before 8.
  for (const value of ['8', '8.1', '8.2']) enter('d3Exag', value)
  undo()
  expect([slider.value, $<HTMLSelectElement>('colorScheme').value]).toEqual([before, 'atlas'])
  redo()
  expect(slider.value).toBe('8.2')
  for (const _ of [1, 2]) undo()
})

test('an observer is undone with the tint of what it sees', async () => {
  await idle()
  const bare = S.baseCanvas!.toDataURL()
  key('o')
  press(cell(50, 50))
  await expect.poll(() => S.baseCanvas!.toDataURL()).not.toBe(bare)
  expect($('btnViewshed').textContent).toBe('隐藏通视范围')
  undo()
  // Needs no wait: restoring an observer updates the viewshed and builds the base again within the
  // undo.
  expect([S.observer, S.viewshed, S.baseCanvas!.toDataURL()]).toEqual([undefined, undefined, bare])
  expect($('btnViewshed').textContent).toBe('显示通视范围')
})

test('undo takes back one edit after the other, whatever was edited', async () => {
  await idle()
  const value = (id: string) => $<HTMLInputElement>(id).value
  const now = () => ({
    arrows: S.annotations.length,
    profile: !!S.profile && !!S.profileResult,
    cols: S.dem?.cols,
    scheme: value('colorScheme'),
    exaggeration: value('d3Exag'),
    title: value('mapTitle'),
    isLocked: curLayer()?.locked,
  })
  const edits: (() => unknown)[] = [
    drawArrow,
    () => {
      key('f')
      drag([cell(40, 30), cell(80, 60)])
    },
    () => {
      key('b')
      drag([cell(30, 20), cell(90, 80)])
      key('Enter')
      return expect.poll(() => S.work?.cols).toBeLessThan(65)
    },
    () => enter('colorScheme', 'atlas'),
    () => enter('d3Exag', '9'),
    () => enter('mapTitle', '山脊'),
    () => document.querySelector<HTMLElement>('.cur [title="锁定（不可编辑）"]')!.click(),
  ]
  const states = [now()]
  for (const edit of edits) {
    await edit()
    await idle()
    // An edit that `now` can't show would make the comparisons below pass without proving
    // anything.
    expect(now()).not.toEqual(states.at(-1))
    states.push(now())
  }
  // Seven edits give eight states. The last is the present one, so the way back runs from the
  // seventh to the first.
  for (const before of states.slice(0, -1).reverse()) {
    undo()
    await idle()
    expect(now()).toEqual(before)
  }
  for (const after of states.slice(1)) {
    redo()
    await idle()
    expect(now()).toEqual(after)
  }
  for (const _ of edits) undo()
  await idle()
})

/** Buttons that change or clear things on the map, with what each of them changes: that, and nothing else. */
const BUTTONS: [button: string, changes: string][] = [
  ['btnPfFlip', 'profile'],
  ['btnPfClear', 'profile'],
  ['btnViewshed', 'viewshedOn'],
  ['btnClearVs', 'observer viewshedOn'],
  ['btnClearAnno', 'annotations'],
  ['btnSymClear', 'symbols'],
  ['btnRouteClear', 'routes'],
  ['btnClearAll', 'annotations symbols elevMarks routes'],
  ['btnAlignReset', 'align'],
  ['btnDemGcj', 'align west'],
]

test('buttons change what they are for, and an undo takes it back', async () => {
  await load(ridge('满'))
  const layer = curLayer()!
  const symbol = { sym: 'school', name: '一中', x: 30, y: 30, size: 30 }
  const line = { ax: 20, ay: 20, bx: 90, by: 70 }
  Object.assign(layer, {
    annotations: [{ type: 'line', pts: [{ x: 4, y: 5 }, { x: 60, y: 70 }], color: '#d92b2b', w: 3 }], // biome-ignore format: one line
    symbols: [symbol],
    elevMarks: [{ x: 50, y: 40, e: 100 }],
    routes: [{ pts: [[20, 20], [80, 60]], color: '#1a6fd4', name: '' }], // biome-ignore format: pairs
    profile: line,
    losLine: { ...line, blocked: false, hA: 2, hB: 2 },
    observer: { x: 60, y: 60 },
    viewshedOn: true,
    align: { dx: 2, dy: 1 },
  })
  // The marks were written without a step. From here they are the ground state to which each undo
  // must return.
  clearHistory()
  const fields = ['annotations', 'symbols', 'elevMarks', 'routes', 'profile', 'losLine', 'observer', 'viewshedOn', 'align'] as const // biome-ignore format: one line
  const now = () => ({
    ...Object.fromEntries(fields.map((field) => [field, JSON.stringify(layer[field])])),
    west: layer.dem!.xll!.toFixed(6),
  })
  const before: Record<string, string> = now()
  const changes: string[][] = []
  for (const [button] of BUTTONS) {
    $(button).click()
    // Some ask before.
    document.querySelector<HTMLElement>('.dialog-mask .primary, .dialog-mask .danger')?.click()
    await nextEvent()
    await idle()
    // Changed fields come in the order of `fields`, with `west` last. The texts in `BUTTONS` have
    // to name them in that order, such as "align west".
    const changed = Object.entries(now()).filter(([field, value]) => value !== before[field])
    changes.push([button, changed.map(([field]) => field).join(' ')])
    undo()
    await idle()
    expect(now(), button).toEqual(before)
  }
  expect(changes).toEqual(BUTTONS)
  removeLayer(S.layers.indexOf(layer))
})

test('a crop is not undone in terrain that was loaded since', async () => {
  await load(ridge('没有标注'))
  key('b')
  drag([cell(30, 20), cell(90, 80)])
  key('Enter')
  await expect.poll(() => S.work?.cols).toBeLessThan(65)
  enter('lyrNewOnLoad', false)
  const other = ridge('丙')
  await load(other)
  enter('lyrNewOnLoad', true)
  undo()
  await idle()
  // A snapshot gives its terrain back only to a layer whose terrain has the same grid id. The
  // loaded one has another, so the crop isn't put back over it.
  expect(S.dem).toBe(other)
})

test('marks that go with their terrain come back with it', async () => {
  await drawArrow()
  const layer = curLayer()!
  const { dem } = layer
  const before = names()
  enter('lyrNewOnLoad', false)
  await load(ridge('丁'))
  enter('lyrNewOnLoad', true)
  expect([names(), curLayer() === layer, S.annotations]).toEqual([before, false, []])
  undo()
  expect([names(), curLayer(), S.dem]).toEqual([before, layer, dem])
  expect(layerG(layer, 'anno')!.childElementCount).toBe(1)
  redo()
  expect([names(), S.dem!.name, S.annotations]).toEqual([before, '丁', []])
})

test('what steps hold of terrain leaves the memory when it is too much, and comes back with its step', async () => {
  const layer = curLayer()!
  // The shared origin makes the big grids count as parts of the same terrain. With another one,
  // undo would take them for newly loaded terrain and leave them.
  const { origin } = layer.dem!
  for (let height = 1; height <= 5; height++) {
    // Each call settles the step before it, so the loop leaves five steps though it never waits.
    pushUndo()
    // 100 MB each.
    layer.dem = new DEM(5000, 5000, new Float32Array(25e6).fill(height), { origin })
  }
  // The terrain was assigned directly, so nobody has heard of it; this sets off the storing.
  announce('terrain', layer)
  const inMemory = () =>
    lastingSteps().filter(({ content }) => content[0].dem!.data.length === 25e6).length
  // The steps hold heights 1 to 4, 400 MB, and the small first terrain; height 5 is on the layer
  // and doesn't count. The limit is about 268 MB. What is needed last goes first: the small one,
  // then 1 (300 MB left), then 2 (200 MB left). Heights 3 and 4 stay.
  await expect.poll(inMemory).toBe(2)
  for (let height = 4; height; height--) {
    undo()
    // For heights 2 and 1 the undo only begins to fetch the samples, and is taken again when they
    // are there.
    await idle()
    expect(S.dem!.data.subarray(-2)).toEqual(new Float32Array(2).fill(height))
  }
  redo()
  await idle()
  expect(S.dem!.data.at(-1)).toBe(2)
})

test('what is drawn on a layer without terrain stays on its ground when the terrain is cropped', async () => {
  await load(ridge())
  const terrain = S.cur
  const layer = addLayer()
  key('l')
  drag([cell(60, 50), cell(70, 60)])
  setCurLayer(terrain)
  key('b')
  drag([cell(30, 20), cell(90, 80)])
  key('Enter')
  await expect.poll(() => S.work?.cols).toBeLessThan(65)
  const { left } = layerG(layer, 'anno')!.getBoundingClientRect()
  // Column 60 lies at column 30 once the crop begins at 30. A precision of -1 allows a difference
  // of less than 5 pixels.
  expect(left - cell(30, 0).x).toBeCloseTo(0, -1)
})

test('fifty steps are kept, and a new one ends the way forward', () => {
  const layer = newLayer()
  const edit = (name: string) => {
    pushUndo()
    layer.name = name
  }
  for (let i = 0; i < 52; i++) edit(`${i}`)
  undo()
  // The 52 edits are cut to the newest 50; undo moves one of these over, which leaves 49 and 1.
  expect([HIST.u.length, HIST.r.length]).toEqual([49, 1])
  edit('新')
  // Redo steps are cleared when an edit settles, not when it is recorded, and this task hasn't
  // ended yet.
  settleEdit()
  expect([HIST.u.length, HIST.r.length]).toEqual([50, 0])
})

test('a layer keeps the name of terrain that came after a step', async () => {
  const layer = newLayer()
  enter('ctColor', '#332211')
  // Settles the colour first. Terrain that comes while a single edit is open isn't written into
  // the standing steps, and undo would then bring the old name back.
  await nextEvent()
  await load(ridge('丙'))
  undo()
  expect([layer.name, layer.dem?.name]).toEqual(['丙', '丙'])
})
