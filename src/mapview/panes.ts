/** One text for each pane; an empty one has the pane drawn anew. */
export const auxSig = ['', '', '', '']

/** Draws the read-only panes. The stage shows one map, so there are none to draw. */
export function drawAuxPanes() {}
