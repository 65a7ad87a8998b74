import { operation } from './operation'

/** Draws one exact frame of the view that is shown. The map and the 3D view put theirs on it. */
export const redraw = operation(() => {})
