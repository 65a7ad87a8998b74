import { curLayer } from '../core/layers'
import type { Annotation } from '../core/records'
import type { Layer } from '../core/state'

/** Draws an annotation into a group, in place of what the group held. */
export function drawAnnoShape(_group: SVGGElement, _annotation: Annotation) {}

/** Draws the annotations of a layer anew. Call it after every change of them. */
export function buildVectorAnno(_layer: Layer | undefined = curLayer()) {}

/** Draws the shape that is being drawn, above the finished ones. */
export function renderPending() {}
