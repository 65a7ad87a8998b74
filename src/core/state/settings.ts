import type { ControlValue } from '../markup/controls'

/*
 * The settings of the map: a layer has its own, `S` has those of all maps, and the panels show them, each in
 * the control that has its name as id. A new one begins here, with a row: all that saves, undoes and teaches
 * reads them. Records of settings are replaced whole, never changed in place.
 */

const no = false
type No = typeof no

/** A number that may be left to the program. */
type Free = number | undefined
const auto = undefined as Free

type Row = [
  /** The value that it begins as. Its type follows from that. */
  begins: string | boolean | Free,
  /**
   * Whose it is. A `project` has one for all its pages, and with the `program` it stays when another
   * project is opened.
   */
  whose: 'layer' | 'project' | 'program',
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
  /** The record of a page has that of its current layer, for the same reason. */
  pages: 'paged' | No,
]

// biome-ignore format: a table is read by its columns
const table = {
  //              begins       whose      makes      terrain   afterClass projects pages
  ctInterval:    [50 as Free,  'layer',   'lines',   'chosen', 'returns', 'saved', 'paged'],
  ctBase:        [auto,        'layer',   'lines',   'chosen', 'returns', 'saved', 'paged'],
  ctTop:         [auto,        'layer',   'lines',   'chosen', 'returns', 'saved', 'paged'],
  workRes:       [1024,        'layer',   'lines',   no,       'returns', 'saved', 'paged'],
  ctSmooth:      [1,           'layer',   'lines',   no,       'returns', 'saved', 'paged'],
  ctColor:       ['#5a3a1a',   'layer',   'strokes', no,       'returns', 'saved', 'paged'],
  ctWidth:       [1.1,         'layer',   'strokes', no,       'returns', 'saved', 'paged'],
  ctFill:        [true,        'layer',   'strokes', no,       'returns', 'saved', 'paged'],
  ctIndex:       [5,           'layer',   'strokes', no,       'returns', 'saved', 'paged'],
  ctLabels:      [true,        'layer',   'strokes', no,       'returns', 'saved', 'paged'],
  baseMode:      ['hyps',      'layer',   'ground',  no,       'returns', 'saved', 'paged'],
  baseOpacity:   [1,           'layer',   no,        no,       'returns', 'saved', 'paged'],
  colorScheme:   ['standard',  'layer',   'ground',  no,       'returns', 'saved', no],
  sunAz:         [315,         'layer',   'ground',  no,       'returns', no,      no],
  sunEl:         [45,          'layer',   'ground',  no,       'returns', no,      no],
  zFactor:       [1.4,         'layer',   'ground',  no,       'returns', no,      no],
  vsObsH:        [20,          'layer',   'sight',   no,       'returns', no,      no],
  vsTgtH:        [2,           'layer',   'sight',   no,       'returns', no,      no],
  vsRadius:      [220,         'layer',   'sight',   no,       'returns', no,      no],
  bmStyle:       ['street',    'layer',   'basemap', no,       'returns', no,      'paged'],
  bmLabelOn:     [true,        'layer',   'basemap', no,       'returns', no,      'paged'],
  bmRoadOn:      [true,        'layer',   'basemap', no,       'returns', no,      'paged'],
  bmFix:         [true,        'layer',   'basemap', no,       'returns', 'saved', no],

  d3Exag:        [1.8,         'layer',   'relief',  'chosen', 'returns', 'saved', no],
  d3Smooth:      [3,           'project', 'relief',  no,       'returns', 'saved', no],
  d3Az:          [315,         'project', 'relief',  no,       'returns', 'saved', no],
  d3El:          [46,          'project', 'relief',  no,       'returns', 'saved', no],
  d3Contour:     [true,        'project', 'relief',  no,       'returns', 'saved', no],
  d3CtLabels:    [true,        'project', 'relief',  no,       'returns', 'saved', no],
  d3CtLevels:    [5,           'project', 'relief',  no,       'returns', 'saved', no],
  d3Palette:     ['sandbox',   'project', 'relief',  no,       'returns', 'saved', no],
  d3Bg:          ['dark',      'project', 'relief',  no,       'returns', 'saved', no],
  d3Sat:         [false,       'program', 'relief',  no,       'returns', no,      no],

  symLabel:      [true,        'project', no,        no,       'returns', 'saved', no],
  mapBaseOp:     [100,         'program', 'basemap', no,       'returns', no,      no],
  mapAuthor:     ['',          'project', 'sheet',   no,       no,        'saved', no],
  mapGraticule:  [true,        'project', 'sheet',   no,       'returns', 'saved', no],
  mapGridNet:    [false,       'project', 'sheet',   no,       'returns', 'saved', no],
  mapNorth:      [true,        'project', 'sheet',   no,       'returns', 'saved', no],
  mapScale:      [true,        'project', 'sheet',   no,       'returns', 'saved', no],
  mapLegend:     [true,        'project', 'sheet',   no,       'returns', 'saved', no],
  mapLegendSym:  [true,        'project', 'sheet',   no,       'returns', 'saved', no],
  mapLegendPos:  ['bl',        'project', 'sheet',   no,       'returns', 'saved', no],
  mapLegendFs:   [1,           'project', 'sheet',   no,       'returns', 'saved', no],
  mapFrame:      [true,        'project', 'sheet',   no,       'returns', 'saved', no],
  mapCredit:     [true,        'project', 'sheet',   no,       'returns', 'saved', no],
  mapMargin:     [12,          'project', 'sheet',   no,       'returns', 'saved', no],
} satisfies Record<string, Row>

type Table = typeof table
type Mark = Extract<Row extends [unknown, ...infer Marks] ? Marks[number] : never, string>

export type SettingId = keyof Table

/** The settings with a mark, as a type. */
type SettingWith<M extends Mark> = {
  [Id in SettingId]: Extract<Table[Id][1 | 2 | 3 | 4 | 5 | 6], M> extends never ? never : Id
}[SettingId]

type Value<Begun> = Begun extends boolean ? boolean : Begun

export type Settings = { readonly [Id in SettingId]: Value<Table[Id][0]> }
export type LayerSettings = Pick<Settings, SettingWith<'layer'>>
export type SharedSettings = Omit<Settings, keyof LayerSettings>

const rows = Object.entries(table) as [SettingId, Row][]

/** The settings that have a mark in the table, or several, by their names. */
export function settingsWith<M extends Mark>(mark: M, ...others: Mark[]): SettingWith<M>[] {
  const found = rows.filter(([, [, ...marks]]) =>
    [mark, ...others].every((each) => (marks as unknown[]).includes(each)),
  )
  return found.map(([id]) => id as SettingWith<M>)
}

/** Whether one of these is made of some settings. */
export function isMadeOf(ids: readonly SettingId[], ...made: Row[2][]): boolean {
  return ids.some((id) => made.includes(table[id][2]))
}

export const OF_LAYER = settingsWith('layer')
export const OF_ALL_MAPS = [...settingsWith('project'), ...settingsWith('program')]

/** All settings as they begin. */
export const PRESETS = Object.fromEntries(rows.map(([id, [begins]]) => [id, begins])) as Settings

/** The settings that have another value in `now`, of those that both have. */
export function otherSettings(before: Partial<Settings>, now: Partial<Settings>): SettingId[] {
  if (before === now) return []
  const ids = Object.keys(now) as SettingId[]
  return ids.filter((id) => id in before && before[id] !== now[id])
}

/** What a control holds, and a file, for a value. */
export const settingText = (value: Settings[SettingId]): ControlValue =>
  typeof value === 'boolean' ? value : String(value ?? '')

export function settingTexts(settings: Partial<Settings>): Record<string, ControlValue> {
  const texts = Object.entries(settings).map(([id, value]) => [id, settingText(value)])
  return Object.fromEntries(texts) as Record<string, ControlValue>
}

declare module '../joints/announce' {
  interface Facts {
    /**
     * The user has chosen other settings. It is told at each move of a slider and each letter, and once
     * more when the control is left or let go: then the choice `isMade`.
     */
    settings: [ids: readonly SettingId[], isMade: boolean]
  }
}
