/*
 * Adds the object type 'snode', whose shapes are each drawn as a single path. drawSnode fills the
 * record up from the presets, takes the path from outlines and the colours from shapePaint. The
 * tables of outlines, names and open widths share the same kinds as keys, and a kind without an
 * outline falls back to the preset one for drawing and naming alike.
 */
import bracketSvg from 'lucide-static/icons/curly-braces.svg?raw'
import diamondSvg from 'lucide-static/icons/diamond.svg?raw'
import bubbleSvg from 'lucide-static/icons/message-square.svg?raw'
import pentagonSvg from 'lucide-static/icons/pentagon.svg?raw'
import shapeSvg from 'lucide-static/icons/shapes.svg?raw'
import starSvg from 'lucide-static/icons/star.svg?raw'
import triangleSvg from 'lucide-static/icons/triangle.svg?raw'
import crossSvg from 'lucide-static/icons/x.svg?raw'
import { number, type Read, record } from '../../core/basics/read-value'
import { mk } from '../../core/markup/element'
import { boxOf } from '../../lesson/page/object-box'
import {
  type DrawObject,
  type ObjectBase,
  type ObjectKind,
  withPresets,
} from '../../lesson/records/objects'
import { type ShapeLook, shapePaint } from '../shape/shape-paint'
import { kindEntries, type ShapeName } from '../shape/turn-shape'
import { outlines, type SnodeKind } from './outlines'

/** A shape of the library. */
interface SnodeObject extends ObjectBase, ShapeLook {
  type: 'snode'
  /** One that only another version knows stays as it is and is drawn as a triangle. */
  kind?: SnodeKind
}

/**
 * Merges the type into the shared list of object types, so that records typed by that list know
 * 'snode'.
 */
declare module '../../lesson/records/objects' {
  interface ObjectTypes {
    snode: SnodeObject
  }
}

const presets = {
  kind: 'triangle' as SnodeKind,
  fill: '#2e8b5e',
  fillAlpha: 0.18,
  stroke: '#2e8b5e',
  strokeWidth: 3,
  dash: false,
  alpha: 1,
  lockAspect: true,
}

/**
 * Asks for own keys only, so a stored kind such as 'toString' doesn't pass as an outline.
 */
const isKnown = (kind: string): kind is SnodeKind => Object.hasOwn(outlines, kind)

/** What an open outline is drawn with, however thin the line of the shape is. */
const openWidths: Partial<Record<SnodeKind, (width: number) => number>> = {
  // A width of 3 gives 2.7 here, and one of 1 is raised to 1.4.
  bracket: (width) => Math.max(1.4, 0.9 * width),
  // A width of 3 gives 4.8, and one of 1 is raised to 2.
  cross: (width) => Math.max(2, 1.6 * width),
}

const drawSnode: DrawObject<SnodeObject> = (group, object, W, H) => {
  const look = withPresets(object, presets)
  // The fallback is for drawing only; the object keeps the kind that it came with.
  const kind = isKnown(look.kind) ? look.kind : presets.kind
  const openWidth = openWidths[kind]
  const strokeWidth = openWidth?.(look.strokeWidth) ?? look.strokeWidth
  // An entry in openWidths is also what marks a kind as open, and so leaves it without fill. A new
  // open outline needs one even if its width should stay the same.
  const paint = shapePaint({ ...look, strokeWidth }, '7 5', !!openWidth)
  mk('path', { d: outlines[kind](boxOf(object, W, H)), ...paint }, group)
}

export const snodeKinds: Record<SnodeKind, ShapeName> = {
  triangle: { label: '三角形', icon: triangleSvg },
  diamond: { label: '菱形', icon: diamondSvg },
  star: { label: '星形', icon: starSvg },
  pentagon: { label: '五边形', icon: pentagonSvg },
  bubble: { label: '对话气泡', icon: bubbleSvg },
  bracket: { label: '大括号', icon: bracketSvg },
  cross: { label: '叉号', icon: crossSvg },
}

/** Older files may hold the width as text. */
const width: Read = (value) => number(value) ?? number(Number.parseFloat(String(value)))

export const snodeKind: ObjectKind<SnodeObject> = {
  // The default covers a missing kind, and isKnown one that has no outline.
  name: ({ kind = presets.kind }) =>
    `形状·${snodeKinds[isKnown(kind) ? kind : presets.kind].label}`,
  icon: shapeSvg,
  draw: drawSnode,
  presets,
  read: record({}, { strokeWidth: width }),
  // For an unknown kind no entry is shown as on, though the shape is drawn as a triangle; choosing
  // one replaces the stored kind.
  menu: (shape) => kindEntries('snode', snodeKinds, withPresets(shape, presets).kind),
}
