import { beforeAll, expect, test } from 'vitest'
import { chosenInPanels } from '../src/core/input/panels'
import { $, h } from '../src/core/markup/element'
import { isMadeOf, OF_ALL_MAPS, OF_LAYER } from '../src/core/state/settings'
import { S, type Tool } from '../src/core/state/state'
import { addSlide, lessonApply } from '../src/lesson/deck/pages'
import { clearAllSel, setTool, setView } from '../src/mapview/hand/tools'
import { draw3dTo } from '../src/mapview/pictures/export-png'
import { cell, load, ridge } from './ridge'
import { drag, enter, idle, key, openWorkbench, press, pull, redo, undo } from './workbench'

/** Terrain on pages that are seen in 2D, as a finished map and in 3D, and a page to turn to meanwhile. */
beforeAll(async () => {
  await openWorkbench()
  await load(ridge())
  S.symbols = [{ sym: 'school', name: '一中', x: 30, y: 30, size: 30 }]
  enter('bmStyle', 'sat')
  enter('baseOpacity', '0.8')
  key('o')
  press(cell(60, 50))
  key('h')
  addSlide()
  setView('map')
  addSlide()
  setView('3d')
  addSlide()
  await idle()
})

/** What the next symbol takes, what lies in tiles that come late, and what only larger terrain shows. */
const UNSEEN = ['d3Sat', 'bmFix', 'workRes']

const CONTROLS = [...OF_LAYER, ...OF_ALL_MAPS].filter((id) => !UNSEEN.includes(id))

/** All are looks, which a class leaves as they were, but for what is typed into the map. */
const returns = (id: string) => id !== 'mapAuthor'

/** The ground in the middle of the map, as it lies over the basemap. */
function groundColour() {
  const surface = $<HTMLCanvasElement>('demLayer')
  const [x, y] = [surface.width / 2, surface.height / 2]
  return [...surface.getContext('2d')!.getImageData(x, y, 1, 1).data]
}

/** Stands for what is drawn: a difference shall tell the part, not half a megabyte of it. */
function digest(drawing: string): number {
  let sum = 0
  for (let n = 0; n < drawing.length; n++) sum = (31 * sum + drawing.charCodeAt(n)) | 0
  return sum
}

function modelPicture() {
  const [width, height] = [480, 270]
  const picture = h('canvas', { width, height })
  draw3dTo(picture.getContext('2d')!, width, height, 1, false)
  return digest(picture.toDataURL())
}

/** What there is on the layers, by whole cells. New layers are counted on. */
const things = () =>
  S.layers.map((layer) => {
    const { annotations, symbols, elevMarks, profile, losLine, observer } = layer
    const { name, locked, visible, opacity, sub, symOff, dem } = layer
    const drawn = [
      annotations.map(({ pts }) => pts),
      symbols,
      elevMarks,
      profile,
      losLine,
      observer,
    ]
    const round = (key: string, value: unknown) =>
      typeof value === 'number' ? Math.round(value) : key === 'size' ? 0 : value
    const looks = [name.replace(/\d/g, ''), locked, visible, `${opacity}`, sub, symOff, dem?.cols]
    return JSON.stringify([...looks, ...drawn], round)
  })

/** What is seen of the map, and what the panels say. */
function seen() {
  if (S.view3d) return { controls: chosenInPanels(CONTROLS), model: modelPicture() }
  const parts = ['vecLayer', 'gScreen', 'aroundMap', 'legendPanel', 'decoObjects']
  const tiles = [...$('bmLayer').querySelectorAll('img')].map(({ src }) => {
    const { pathname, searchParams } = new URL(src)
    return pathname.replace(/\d/g, '') + searchParams.get('ltype')
  })
  return {
    controls: chosenInPanels(CONTROLS),
    ...Object.fromEntries(parts.map((part) => [part, digest($(part).outerHTML)])),
    basemap: [$('bmLayer').style.opacity, ...new Set(tiles.sort())],
    ground: [digest(S.baseCanvas?.toDataURL() ?? ''), groundColour()],
    things: things(),
    objects: [...$('gObjects').children].map((object) => {
      const { x, y, width } = object.getBoundingClientRect()
      return [object.textContent, Math.round(x), Math.round(y), Math.round(width)]
    }),
  }
}

/** Another value than a control has. */
function otherValue(id: string): string | boolean {
  const control = $<HTMLInputElement>(id)
  const { type, value } = control
  if (type === 'checkbox') return !control.checked
  if (type === 'color') return '#12ab34'
  if (type === 'text' && !Number(value)) return '120'
  if (control instanceof HTMLSelectElement) {
    const values = [...control.options].map((option) => option.value)
    return values.at(values.indexOf(value) - 1)!
  }
  return String(Number(value) / 4)
}

/** Each of them has to make a difference: first those that others switch off. */
async function change(ids: string[]) {
  for (const id of ids.toReversed()) {
    const before = seen()
    enter(id, otherValue(id))
    await idle()
    expect({ ...seen(), controls: id }).not.toEqual({ ...before, controls: id })
  }
}

async function turnTo(page: number) {
  lessonApply(page)
  await idle()
}

/** What the controls of a page make, which has one of its own where it is computed. */
const CASES: [name: string, page: number, ids: string[]][] = [
  ...CONTROLS.filter((id) => isMadeOf([id], 'lines', 'ground', 'sight') || !returns(id)).map(
    (id): [string, number, string[]] => [id, returns(id) ? 0 : 1, [id]],
  ),
  [
    'the look of lines and basemap',
    0,
    CONTROLS.filter((id) => isMadeOf([id], 'strokes', 'basemap', false)),
  ],
  ['the sheet', 1, CONTROLS.filter((id) => isMadeOf([id], 'sheet') && returns(id))],
  ['the relief', 2, CONTROLS.filter((id) => isMadeOf([id], 'relief'))],
]

test.each(CASES)(
  '%s: what was changed stays when the page turns, and goes with undos and the end of a class',
  async (_, page, ids) => {
    await turnTo(page)
    const before = seen()
    await change(ids)
    const changed = seen()
    await turnTo(3)
    await turnTo(page)
    await expect.poll(seen).toEqual(changed)
    for (const _ of ids) undo()
    await expect.poll(seen).toEqual(before)

    key('F5')
    await turnTo(page)
    await change(ids)
    await turnTo(3)
    press('teachExit')
    await turnTo(page)
    await expect.poll(seen).toEqual(ids.every(returns) ? before : changed)
  },
)

const layerButton = (act: string) => document.querySelector<HTMLElement>(`#lyrList .cur ${act}`)!

const draw = (tool: Tool) => () => {
  setTool(tool)
  drag([cell(110, 30), cell(130, 60), cell(150, 70)])
}

const tap = (tool: Tool) => () => {
  setTool(tool)
  press(cell(140, 40))
}

const legendRow = (words: string) =>
  [...$('legendPanel').children].find(({ textContent }) =>
    textContent!.includes(words),
  ) as HTMLElement

/** What can be done with the map of a page, and whether a class leaves it behind. */
const EDITS: [name: string, act: () => unknown, stays: boolean][] = [
  ['a profile', draw('profile'), true],
  ['a line', draw('line'), true],
  ['a line of sight', draw('los'), true],
  ['an observer', tap('observer'), true],
  ['a pin', tap('pin'), true],
  ['a height', tap('mark'), true],
  ['a new layer', () => $('lyrAdd').click(), true],
  ['a locked layer', () => layerButton('[data-row=lock]').click(), true],
  ['a fainter layer', () => pull(layerButton('[data-op]') as HTMLInputElement, 0.5), false],
  ['a hidden layer', () => layerButton('[data-row=vis]').click(), false],
  ['lines hidden in the legend', () => legendRow('首曲线').click(), false],
  ['a type of symbols hidden in the legend', () => legendRow('学校').click(), true],
]

test.each(EDITS)('%s can be undone and redone, after a class too', async (_, act, stays) => {
  const edit = async () => {
    await act()
    await idle()
    key('h')
    clearAllSel()
  }
  await turnTo(0)
  const [there, before] = [things(), seen()]
  await edit()
  const [put, changed] = [things(), seen()]
  expect(changed).not.toEqual(before)
  undo()
  await expect.poll(seen).toEqual(before)
  redo()
  await expect.poll(seen).toEqual(changed)
  undo()
  await idle()
  key('F5')
  press('teachTools')
  await edit()
  press('teachTools')
  press('teachExit')
  await expect.poll(things).toEqual(stays ? put : there)
  if (stays) undo()
  await expect.poll(seen).toEqual(before)
})
