/*
 * Gathers what the object folders offer into three tables: functions that start them, commands,
 * and kinds of objects. The chart commands are built here from one pattern, while those of media
 * and tables come ready-made and are spread in around them. The kinds are keyed by the `type` that
 * a record carries, so a key must stay the same as long as saved records use it.
 */
import barSvg from 'lucide-static/icons/chart-column.svg?raw'
import lineSvg from 'lucide-static/icons/chart-line.svg?raw'
import pieSvg from 'lucide-static/icons/chart-pie.svg?raw'
import type { Command } from '../core/joints/commands'
import { lessonSel } from '../lesson/page/selection'
import type { objectKinds } from '../lesson/records/objects'
import { LESSON } from '../lesson/records/state'
import { chartKind, editSelectedChart, insertChart, startCharts } from './chart/chart'
import { type ChartKind, KINDS } from './chart/record'
import { mediaCommands, mediaKind } from './media/media'
import { startMediaFiles } from './media/media-files'
import { startPlayer } from './media/player'
import { imageKind } from './picture/image'
import { startPictureFiles } from './picture/picture-files'
import { shapeKind } from './shape/shape'
import { snodeKind } from './snode/snode'
import { tableCommands } from './table/commands'
import { startTables, tableKind } from './table/table'
import { textKind } from './text/text'
import { startWriting } from './text/while-writing'

/** What can stand on a page. */
export const objectModules = {
  pictures: startPictureFiles,
  charts: startCharts,
  'films and sounds': startMediaFiles,
  player: startPlayer,
  tables: startTables,
  'writing on the page': startWriting,
}

/**
 * Label and title both come from `KINDS`: 'bar' gives "柱状图" and "插入柱状图".
 */
const chartCommand = (kind: ChartKind, act: string, icon: string): Command => ({
  act,
  label: KINDS[kind],
  title: `插入${KINDS[kind]}`,
  icon,
  run: () => insertChart(kind),
  // A function, so that the mode is read at each call and not once when the module loads.
  enabled: () => LESSON.mode === 'prep',
})

/**
 * The spreads copy the lists while this module loads; a command added to one of them later would
 * not appear here.
 */
export const objectCommands: Command[] = [
  ...mediaCommands,
  chartCommand('bar', 'chartBar', barSvg),
  chartCommand('line', 'chartLine', lineSvg),
  chartCommand('pie', 'chartPie', pieSvg),
  {
    act: 'chartEdit',
    label: '编辑图表数据',
    icon: barSvg,
    run: editSelectedChart,
    // With nothing selected the left side is undefined, which makes this false.
    enabled: () => lessonSel()?.type === 'chart',
  },
  ...tableCommands,
]

/** The types of page objects of this folder, by the name that their records have. */
export const ownObjects: typeof objectKinds = {
  text: textKind,
  shape: shapeKind,
  img: imageKind,
  chart: chartKind,
  table: tableKind,
  snode: snodeKind,
  media: mediaKind,
}
