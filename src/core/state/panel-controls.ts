/*
 * What becomes of the value of each control in the panels of the map. A new one begins here, with a row:
 * all that saves, undoes and teaches reads them.
 */

const no = false
type No = typeof no

type Row = [
  /**
   * Whose value it is. A `page` has it on whatever layer is current, a `layer` on whatever page; a
   * `project` has one for all its pages, and with the `program` it stays when another project is opened.
   */
  whose: 'page' | 'layer' | 'project' | 'program',
  /**
   * What is made of it: `lines` are traced anew, in new cells; the `ground` is coloured, also by what can
   * be seen in a given `sight`. For all others it is enough to draw the map again.
   */
  makes: 'lines' | 'ground' | 'sight' | 'strokes' | 'basemap' | 'relief' | 'sheet' | No,
  /** It is chosen for terrain that comes. */
  terrain: 'chosen' | No,
  /** It is a look, and `returns` when a class ends; what is typed into the map stays. */
  afterClass: 'returns' | No,
  /** The record of a project has it; those of the layer shown for programs that know no others. */
  projects: 'saved' | No,
]

// biome-ignore format: a table is read by its columns
const table = {
  //              whose      makes      terrain   afterClass projects
  ctInterval:    ['page',    'lines',   'chosen', 'returns', 'saved'],
  ctBase:        ['page',    'lines',   'chosen', 'returns', 'saved'],
  ctTop:         ['page',    'lines',   'chosen', 'returns', 'saved'],
  workRes:       ['page',    'lines',   no,       'returns', 'saved'],
  ctSmooth:      ['page',    'lines',   no,       'returns', 'saved'],
  ctColor:       ['page',    'strokes', no,       'returns', 'saved'],
  ctWidth:       ['page',    'strokes', no,       'returns', 'saved'],
  ctFill:        ['page',    'strokes', no,       'returns', 'saved'],
  ctIndex:       ['page',    'strokes', no,       'returns', 'saved'],
  ctLabels:      ['page',    'strokes', no,       'returns', 'saved'],
  baseMode:      ['page',    'ground',  no,       'returns', 'saved'],
  baseOpacity:   ['page',    no,        no,       'returns', 'saved'],
  colorScheme:   ['layer',   'ground',  no,       'returns', 'saved'],
  sunAz:         ['layer',   'ground',  no,       'returns', no],
  sunEl:         ['layer',   'ground',  no,       'returns', no],
  zFactor:       ['layer',   'ground',  no,       'returns', no],
  vsObsH:        ['layer',   'sight',   no,       'returns', no],
  vsTgtH:        ['layer',   'sight',   no,       'returns', no],
  vsRadius:      ['layer',   'sight',   no,       'returns', no],
  bmStyle:       ['page',    'basemap', no,       'returns', no],
  bmLabelOn:     ['page',    'basemap', no,       'returns', no],
  bmRoadOn:      ['page',    'basemap', no,       'returns', no],
  bmFix:         ['layer',   'basemap', no,       'returns', 'saved'],

  d3Exag:        ['layer',   'relief',  'chosen', 'returns', 'saved'],
  d3Smooth:      ['project', 'relief',  no,       'returns', 'saved'],
  d3Az:          ['project', 'relief',  no,       'returns', 'saved'],
  d3El:          ['project', 'relief',  no,       'returns', 'saved'],
  d3Contour:     ['project', 'relief',  no,       'returns', 'saved'],
  d3CtLabels:    ['project', 'relief',  no,       'returns', 'saved'],
  d3CtLevels:    ['project', 'relief',  no,       'returns', 'saved'],
  d3Palette:     ['project', 'relief',  no,       'returns', 'saved'],
  d3Bg:          ['project', 'relief',  no,       'returns', 'saved'],
  d3Sat:         ['program', 'relief',  no,       'returns', no],

  symLabel:      ['project', no,        no,       'returns', 'saved'],
  symSize:       ['program', no,        no,       'returns', no],
  mapBaseOp:     ['program', 'basemap', no,       'returns', no],
  mapAuthor:     ['project', 'sheet',   no,       no,        'saved'],
  mapGraticule:  ['project', 'sheet',   no,       'returns', 'saved'],
  mapGridNet:    ['project', 'sheet',   no,       'returns', 'saved'],
  mapNorth:      ['project', 'sheet',   no,       'returns', 'saved'],
  mapScale:      ['project', 'sheet',   no,       'returns', 'saved'],
  mapLegend:     ['project', 'sheet',   no,       'returns', 'saved'],
  mapLegendSym:  ['project', 'sheet',   no,       'returns', 'saved'],
  mapLegendPos:  ['project', 'sheet',   no,       'returns', 'saved'],
  mapLegendFs:   ['project', 'sheet',   no,       'returns', 'saved'],
  mapFrame:      ['project', 'sheet',   no,       'returns', 'saved'],
  mapCredit:     ['project', 'sheet',   no,       'returns', 'saved'],
  mapMargin:     ['project', 'sheet',   no,       'returns', 'saved'],
} satisfies Record<string, Row>

type Table = typeof table
type Mark = Extract<Row[number], string>

/** The controls with a mark, as a type. */
export type ControlWith<M extends Mark> = {
  [Id in keyof Table]: Extract<Table[Id][number], M> extends never ? never : Id
}[keyof Table]

/** The controls that have a mark in the table, or several, by their element ids. */
export function controlsWith<M extends Mark>(mark: M, ...others: Mark[]): ControlWith<M>[] {
  const rows = Object.entries(table) as [keyof Table, Row][]
  const found = rows.filter(([, row]) => [mark, ...others].every((each) => row.includes(each)))
  return found.map(([id]) => id as ControlWith<M>)
}

/** Whether one of these is made of the values of some controls. */
export function isMadeOf(ids: readonly string[], ...made: Row[1][]): boolean {
  return ids.some((id) => made.includes((table as Record<string, Row>)[id]?.[1] ?? no))
}

/** Controls whose values each layer has: that of a page is kept with its current layer, too. */
export const LAYER_CONTROLS = [...controlsWith('page'), ...controlsWith('layer')]

/** Controls that say how all pages look. What only the next symbol takes is none. */
export const SHARED_CONTROLS = [
  ...controlsWith('project'),
  ...controlsWith('program').filter((id) => !isMadeOf([id], no)),
]

/** Controls that say how the map looks: a change of any is an edit, and so an undo step. */
export const UNDO_CONTROLS: string[] = [...LAYER_CONTROLS, ...SHARED_CONTROLS]
