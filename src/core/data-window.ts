import { operation } from './operation'

/**
 * The data windows of the left rail: data source, boundary to clip by, basemap options, contours,
 * online terrain, boundaries, online features, 3D settings, cartography, map tools, alignment.
 */
export type DataWindow =
  'src' | 'shp' | 'bm' | 'ct' | 'cn' | 'boundary' | 'online' | 'd3' | 'map' | 'tools' | 'align'

/** Opens a data window and shows it. The shell, which owns the rail, puts its own on it. */
export const openDataWindow = operation((_key: DataWindow) => {})
