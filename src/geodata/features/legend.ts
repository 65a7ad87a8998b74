/*
 * Builds the legend rows for the feature layers on the current page, and the credit line for
 * fetched data. A row holds its count and switch state as they were when it was built, while its
 * toggle and area test go back to the layer, so rows need building again after a switch changes.
 * Counts and area tests both work on projected shapes, and come out empty or false where the layer
 * has no place in the view.
 */
import type { LegendRow } from '../../cartography/legend/parts'
import type { Sample } from '../../cartography/legend/samples'
import { isLayerShown } from '../../core/state/layers'
import type { Box } from '../../core/state/records'
import { S } from '../../core/state/state'
import { wholeStage } from '../../mapview/contours/land-seen'
import { pushUndo } from '../../mapview/undo/history'
import { screenToDem, viewAffine } from '../../mapview/view/view'
import { clipBox, isInside, isShapeIn } from './clip'
import { isStanding } from './draw-names'
import { type FeatureLayer, featureLayers } from './feature-layer'
import { KINDS, kindName } from './kinds'
import { type Shapes, shapesOf } from './shapes'

function sampleOf(kind: string): Sample {
  // A kind missing from KINDS borrows the look of custom.
  const { t, color, width = 1.4, fill = 'none', dash } = KINDS[kind] ?? KINDS.custom
  if (kind === 'rail') return { type: 'rail' }
  if (t === 'point') return { type: 'dot', color }
  return t === 'poly' ? { type: 'area', fill, stroke: color } : { type: 'line', color, width, dash }
}

/** Whether any place of a feature lies on the terrain that features are cut to. */
function isOnTerrain({ points, starts }: Shapes, index: number, clip: ReturnType<typeof clipBox>) {
  // starts has one entry more than there are features, so index + 1 holds for the last one too.
  // With starts 0, 3, 5, feature 1 owns places 3 and 4, whose coordinates are points[6] to
  // points[9].
  for (let n = starts[index]; n < starts[index + 1]; n++) {
    if (isInside(points[2 * n], points[2 * n + 1], clip)) return true
  }
  return false
}

/** How many features of each kind can be seen on the terrain. */
function countKinds(layer: FeatureLayer): Map<string, number> {
  const counts = new Map<string, number>()
  const shapes = viewAffine(layer) && shapesOf(layer.feat)
  if (!shapes) return counts
  const clip = clipBox(layer)
  layer.feat.items.forEach(({ kind }, n) => {
    // Only an explicit false hides an item; a missing entry counts as on. kindOn isn't asked, so a
    // kind that is switched off keeps its row and can be switched on again from there.
    if (layer.itemOn?.[n] === false || !isOnTerrain(shapes, n, clip)) return
    counts.set(kind, (counts.get(kind) ?? 0) + 1)
  })
  return counts
}

/** Whether any feature of these kinds that is switched on lies in an area of the stage. */
function areKindsIn(layer: FeatureLayer, kinds: string[], { x0, y0, x1, y1 }: Box): boolean {
  const to = viewAffine(layer)
  const shapes = to && shapesOf(layer.feat)
  if (!shapes) return false
  // The area comes in screen coordinates. Less the layer's offset, its corners are in the units of
  // the shapes: left 130 with ox 100 becomes 30.
  const [left, top] = screenToDem(x0, y0)
  const [right, bottom] = screenToDem(x1, y1)
  const area = { x0: left - to.ox, y0: top - to.oy, x1: right - to.ox, y1: bottom - to.oy }
  const clip = clipBox(layer) ?? area
  const box = {
    x0: Math.max(area.x0, clip.x0),
    y0: Math.max(area.y0, clip.y0),
    x1: Math.min(area.x1, clip.x1),
    y1: Math.min(area.y1, clip.y1),
  }
  // An area apart from the clip box gives crossed sides: x from 0 to 10 against a clip that begins
  // at 20 leaves x0 20 and x1 10.
  if (box.x0 > box.x1 || box.y0 > box.y1) return false
  return layer.feat.items.some(
    (item, n) =>
      kinds.includes(item.kind) && layer.itemOn?.[n] !== false && isShapeIn(shapes, n, box),
  )
}

const told = (name: string, isOn: boolean) => `「${name}」已${isOn ? '显示' : '隐藏'}`

function kindRow(layer: FeatureLayer, kind: string, count: number): LegendRow {
  const isOff = layer.kindOn?.[kind] === false
  return {
    key: `feat:${layer.id}:${kind}`,
    name: kindName(kind),
    sample: sampleOf(kind),
    count,
    isOff,
    toggle() {
      pushUndo()
      // The old off state is the new on state: isOff true stores true, which shows the kind. The
      // undo step is taken before the change.
      layer.kindOn = { ...layer.kindOn, [kind]: isOff }
      return told(kindName(kind), isOff)
    },
    onMap: isOff ? undefined : `feat:${kind}`,
    isIn: (area) => areKindsIn(layer, [kind], area),
  }
}

function namesRow(layer: FeatureLayer, kinds: string[]): LegendRow {
  const isOff = layer.sub.flab === false
  return {
    key: `flab:${layer.id}`,
    name: '要素标注',
    sample: { type: 'text', text: '名' },
    count: (layer.fLabels ?? []).filter(isStanding).length || undefined,
    isOff,
    toggle() {
      pushUndo()
      layer.sub = { ...layer.sub, flab: isOff }
      return told('要素标注', isOff)
    },
    isIn: (area) => areKindsIn(layer, kinds, area),
  }
}

/** What the legends list of the features on the page shown. */
export function featureRows(): LegendRow[] {
  const kinds = Object.keys(KINDS)
  return featureLayers()
    .filter((layer) => layer.page === S.curPage && layer.visible)
    .flatMap((layer) => {
      const counts = countKinds(layer)
      // Rows follow the order of KINDS; a kind it lacks has index -1 and comes first.
      const shown = [...counts].sort(([a], [b]) => kinds.indexOf(a) - kinds.indexOf(b))
      const rows = shown.map(([kind, count]) => kindRow(layer, kind, count))
      return layer.fLabels?.length ? [...rows, namesRow(layer, [...counts.keys()])] : rows
    })
}

const FETCHED = Object.keys(KINDS).filter((kind) => KINDS[kind].filters)

/** Whom the licence of fetched features wants named wherever they are seen. */
export function featureSource(): string | undefined {
  const isSeen = (layer: FeatureLayer) => {
    // areKindsIn doesn't look at kindOn, so kinds that are switched off are dropped here. With
    // none left it finds nothing.
    const kinds = FETCHED.filter((kind) => layer.kindOn?.[kind] !== false)
    return isLayerShown(layer) && areKindsIn(layer, kinds, wholeStage())
  }
  return featureLayers().some(isSeen) ? '© OpenStreetMap 贡献者' : undefined
}
