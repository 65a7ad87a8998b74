import { chooseInPanel } from '../../core/input/panels'
import { announce } from '../../core/joints/announce'
import { redraw } from '../../core/joints/redraw'
import { curLayer, isLayerShown } from '../../core/state/layers'
import type { Box, MapSymbol } from '../../core/state/records'
import { type Layer, S } from '../../core/state/state'
import { toast } from '../../core/windows/messages'
import { indexStep } from '../../mapview/contours/contour-lines'
import { intervalsOf, landsSeen, linedLands } from '../../mapview/contours/land-seen'
import { setCurLayer } from '../../mapview/hand/current-layer'
import { sightLook } from '../../mapview/marks/sight-look'
import { pushUndo } from '../../mapview/undo/history'
import { groundKey, isGroundSeen } from '../../mapview/view/ground-key'
import { viewLayer } from '../../mapview/view/view'
import { buildBase } from '../../terrain/ground/base-raster'
import { showsObjects } from '../objects/map-objects'
import { symTypeName } from '../symbols/symbol-library'
import { isAnyIn, toStage } from './in-sight'
import type { Sample } from './samples'

/*
 * The legends of screen, finished map and pictures list `legendParts`. What the colours of the ground mean,
 * `mapview/view/ground-key.ts` tells them, and `mapview/contours/land-seen.ts` which terrains are seen.
 */

/** One kind of things that the map shows. */
export interface LegendRow {
  /** Names the row within the legend: `legToggle` takes it. */
  key: string
  name: string
  sample: Sample
  /** How many there are, where that says something. */
  count?: number
  isOff: boolean
  /**
   * Hides the things or shows them again, as one undo step. Answers what to tell the user; the
   * legends and the map are brought up to date afterwards.
   */
  toggle(): string
  /** The legend on the map lists it too. By this name the user's text for the row is kept. */
  onMap?: string
  /** Whether any of them lies in an area of the stage. Absent for what has no place of its own. */
  isIn?(area: Box): boolean
}

/**
 * What the legends list, in this order. Each part answers its rows for the page shown. Other folders
 * add theirs in `start.ts`.
 */
export const legendParts: (() => LegendRow[])[] = []

export const legendRows = () => legendParts.flatMap((part) => part())

/** The rows of what lies in any of these areas of the stage. */
export const rowsIn = (areas: Box[]) =>
  legendRows().filter(({ isIn }) => !isIn || areas.some((area) => isIn(area)))

/** Hides what a row stands for, or shows it again. False when there is no such row. */
export function legToggle(key: string): boolean {
  const row = legendRows().find((other) => other.key === key)
  if (!row) return false
  toast(row.toggle(), 1700)
  announce('layers')
  redraw()
  return true
}

/** "等高线已隐藏" */
const told = (name: string, isShown: boolean) => `${name}已${isShown ? '显示' : '隐藏'}`

const layersOfPage = () => S.layers.filter((layer) => layer.page === S.curPage)

/** Switches a part of some layers on or off. */
function switchPart(layers: Layer[], part: string, isOn: boolean) {
  pushUndo()
  for (const layer of layers) layer.sub = { ...layer.sub, [part]: isOn }
}

function contourRow(interval: string, color: string): LegendRow {
  const layers = layersOfPage().filter((layer) => layer.work && !layer.isFeat)
  const isOff = layers.every(({ sub }) => !sub.ct)
  return {
    key: 'ct',
    name: `首曲线（${interval}）`,
    sample: { type: 'line', color, width: 1.2 },
    isOff,
    toggle() {
      switchPart(layers, 'ct', isOff)
      return isOff ? '等高线已显示' : '等高线已隐藏（在图例里再点一下恢复）'
    },
  }
}

/** How the lines of a terrain are drawn: all of them plain, or every so many thick. */
function linesOf(layer: Layer) {
  const { settings } = layer
  return { color: settings.ctColor, every: indexStep(settings), isPlain: !settings.ctFill }
}

/** Without the lines there are no thick ones either; then it brings back all of them. */
function indexRow(layer: Layer, lines: LegendRow): LegendRow {
  const { color, every, isPlain } = linesOf(layer)
  return {
    key: 'ctb',
    name: `计曲线（每 ${every} 条加粗）`,
    sample: { type: 'line', color, width: 3 },
    isOff: lines.isOff || isPlain,
    toggle() {
      if (lines.isOff) return lines.toggle()
      // The panel has the values of the current layer. Its own change records the step.
      if (layer !== curLayer()) setCurLayer(S.layers.indexOf(layer))
      chooseInPanel('ctFill', isPlain)
      return isPlain ? '计曲线已加粗' : '计曲线已取消加粗（全部按首曲线画）'
    },
  }
}

/** The rows of terrains whose lines look the same. */
function rowsOfLines(layers: Layer[], isFirst: boolean): LegendRow[] {
  const [layer] = layers
  const { color, every } = linesOf(layer)
  const lines = contourRow(intervalsOf(layers), color)
  if (every <= 0) return [lines]
  const index = indexRow(layer, lines)
  return [lines, isFirst ? index : { ...index, key: `ctb:${layer.id}` }]
}

function contourRows(): LegendRow[] {
  // Those that are switched off have a row, too: it brings them back.
  const lined = linedLands()
  const all = lined.length ? lined : landsSeen().filter(({ contours }) => contours?.levels.length)
  const looks = new Map<string, Layer[]>()
  for (const layer of all) {
    const look = JSON.stringify(linesOf(layer))
    looks.set(look, [...(looks.get(look) ?? []), layer])
  }
  return [...looks.values()].flatMap((layers, n) => rowsOfLines(layers, !n))
}

function markRow(layer: Layer): LegendRow {
  const isOff = layer.sub.emk === false
  return {
    key: `emk:${layer.id}`,
    name: '高程注记',
    sample: { type: 'text', text: '128' },
    count: layer.elevMarks.length,
    isOff,
    toggle() {
      switchPart([layer], 'emk', isOff)
      return told('高程注记', isOff)
    },
    onMap: showsObjects(layer) ? 'elev' : undefined,
    isIn: (area) =>
      toStage(
        layer,
        layer.elevMarks.map(({ x, y }) => [x, y]),
      ).some((place) => isAnyIn([place], area)),
  }
}

function symbolRow(layer: Layer, [type, symbols]: [string, MapSymbol[]]): LegendRow {
  const isOff = layer.symOff?.[type] === false
  return {
    key: `sym:${layer.id}:${type}`,
    name: type,
    sample: { type: 'symbol', id: symbols[0].sym, color: symbols[0].color },
    count: symbols.length > 1 ? symbols.length : undefined,
    isOff,
    toggle() {
      pushUndo(layer)
      layer.symOff = { ...layer.symOff, [type]: isOff }
      return told(`「${type}」`, isOff)
    },
    onMap: showsObjects(layer) ? `sym:${type}` : undefined,
    isIn: (area) =>
      symbols.some(({ poly, x = 0, y = 0 }) => isAnyIn(toStage(layer, poly ?? [[x, y]]), area)),
  }
}

/** A row for each type of symbols on a layer, the most frequent first. */
function symbolRows(layer: Layer): LegendRow[] {
  const types = new Map<string, MapSymbol[]>()
  for (const symbol of layer.symbols) {
    const type = symTypeName(symbol)
    types.set(type, [...(types.get(type) ?? []), symbol])
  }
  const byCount = [...types].sort(([, a], [, b]) => b.length - a.length)
  return byCount.map((group) => symbolRow(layer, group))
}

const objectRows = () =>
  layersOfPage().flatMap((layer) => [
    ...(layer.elevMarks.length ? [markRow(layer)] : []),
    ...symbolRows(layer),
  ])

function viewshedRows(): LegendRow[] {
  // It tints the ground, which stays while a layer without terrain is current.
  const layer = viewLayer()
  if (!layer?.viewshed || !isGroundSeen(layer) || groundKey(layer)?.isOverGround) return []
  const isOff = !layer.viewshedOn
  const toggle = () => {
    pushUndo(layer)
    layer.viewshedOn = isOff
    buildBase(layer)
    return told('通视范围', isOff)
  }
  const colors = [
    ['seen', '通视可见区域', 'rgba(70,190,105,.45)', 'rgba(46,150,80,.6)'],
    ['hidden', '通视不可见区域', 'rgba(90,95,105,.45)', 'rgba(70,75,85,.6)'],
  ]
  return colors.map(([id, name, fill, stroke]) => {
    const onMap = isOff ? undefined : `vs:${id}`
    return { key: 'vs', name, sample: { type: 'area', fill, stroke }, isOff, toggle, onMap }
  })
}

function sightRows(): LegendRow[] {
  const layer = curLayer()
  const line = layer?.losLine
  if (!layer || !line) return []
  const { name, color } = sightLook(layer)
  return [
    {
      key: 'los',
      name,
      sample: { type: 'line', color, width: 2.2 },
      isOff: !!line.off,
      toggle() {
        pushUndo()
        layer.losLine = { ...line, off: !line.off }
        return told('通视线', !!line.off)
      },
      onMap: line.off || !isLayerShown(layer) ? undefined : 'los',
    },
  ]
}

/** The parts that the map itself has, around those that other folders add. */
export const ownLegendParts = {
  terrain: contourRows,
  objects: objectRows,
  analyses: () => [...viewshedRows(), ...sightRows()],
}
