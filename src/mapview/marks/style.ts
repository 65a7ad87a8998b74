/** The letters of all texts on the map, written into its drawings so that pictures keep them. */
export const FONT = '"PingFang SC", "Microsoft YaHei", "Noto Sans CJK SC", sans-serif'

/** A white edge, `width` wide, that sets a text off from the ground. */
export const halo = (width: number) => ({
  stroke: 'rgba(255,255,255,.92)',
  'stroke-width': width,
  'stroke-linejoin': 'round',
  'paint-order': 'stroke',
})

/** Colours of what the tools mark, on the map as in the 3D view and in charts. */
export const TOOL_BLUE = '#1a6fd4'
export const CLEAR = '#1e8e4a'
export const BLOCKED = '#c0392b'
