/** A symbol that stands at a point, drawn in a box of 24 × 24 about (12, 12). */
export interface PointItem {
  id: string
  /** Shown to the user, and the type that legends count and hide by. */
  name: string
  halo: boolean
  /**
   * Vector markup. `currentColor` and every solid colour but white take the colour of the placed
   * symbol, so a drawing must also read in one colour and white.
   */
  svg: string
  area?: undefined
}

/** A ground cover that fills a region. */
export interface AreaItem {
  id: string
  name: string
  area: true
  fill: string
  stroke: string
  /** Width and height of a motif's tile in work-grid cells. */
  gap: number
  /** Vector markup of one tile, in a box of 10 × 10. */
  mark: string
  svg?: undefined
}

export type SymbolItem = PointItem | AreaItem

export interface SymbolCategory {
  cat: string
  items: SymbolItem[]
}
