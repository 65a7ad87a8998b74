import { curLayer } from '../core/layers'
import type { Layer } from '../core/state'

/** Draws the contours of a layer anew. The frame does so by itself when a layer has new ones. */
export function buildVectorContours(_layer: Layer | undefined = curLayer()) {}

/** Gives the lines in place the colour, width and index lines that the panel asks for. */
export function restyleContours(_layer: Layer | undefined = curLayer()) {}

/** Brings the contour lines of all shown layers in step with their data and the view. */
export function drawContours() {}
