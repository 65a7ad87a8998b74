/*
 * Connects the chart dialog with the charts on the page. Opening the dialog, for a new chart or an
 * existing one, sets `edited`, and saving reads the typed data and either changes that chart or
 * adds another. `startCharts` has to run before the dialog can be opened, as it creates the dialog
 * and fills the list of kinds.
 */
import chartSvg from 'lucide-static/icons/chart-column.svg?raw'
import { $, setText } from '../../core/markup/element'
import { type MarkedDialog, markedDialog } from '../../core/windows/marked-dialog'
import { reason, toast } from '../../core/windows/messages'
import { renderObjects } from '../../lesson/page/draw-objects'
import { addObject } from '../../lesson/page/edit-objects'
import { lessonSel } from '../../lesson/page/selection'
import { newObjectId, type ObjectKind } from '../../lesson/records/objects'
import { pushUndo } from '../../mapview/undo/history'
import { dataText, type ReadData, readData } from './data-text'
import { drawChart, FIRST_COLOR, NEW_LETTERS, presets } from './draw'
import { type ChartKind, type ChartObject, itemsOf, KINDS, readChart } from './record'

const SAMPLE = '一月,12\n二月,18\n三月,15\n四月,24'

let dialog: MarkedDialog
/** The chart that is edited; none while a new one is made. */
let edited: ChartObject | undefined

const kind = () => $<HTMLSelectElement>('chKind')
const title = () => $<HTMLInputElement>('chTitle')
const data = () => $<HTMLTextAreaElement>('chData')

function open(chart?: ChartObject, newKind: ChartKind = 'bar') {
  // Set anew at each opening, also to undefined, so a save never reaches the chart of an earlier
  // opening.
  edited = chart
  dialog.open()
  setText($('chHead'), chart ? '编辑图表数据' : '插入图表')
  setText($('chOk'), chart ? '保存' : '插入')
  setText($('chErr'), '')
  kind().value = chart?.kind ?? newKind
  title().value = chart?.title ?? ''
  // The values go through text both ways: `dataText` writes them here and `readData` reads them
  // back in `save`.
  data().value = chart ? dataText(itemsOf(chart)) : SAMPLE
  data().focus()
}

/** Opens the dialog for a new chart. */
export const insertChart = (kind: ChartKind) => open(undefined, kind)

function insert(content: Partial<ChartObject>) {
  const place = { x: 0.3, y: 0.28, w: 0.42, h: 0.46 }
  const look = { color: FIRST_COLOR, letters: NEW_LETTERS }
  // `look` comes after `content`, so a new chart always starts with these colours and letters.
  addObject({ id: newObjectId(), type: 'chart', ...place, ...content, ...look })
}

function change(chart: ChartObject, content: Partial<ChartObject>) {
  // Compared as JSON because `save` builds new arrays each time, which are never identical to the
  // old ones. Saving without a change therefore leaves no empty undo step.
  const isSame = Object.entries(content).every(
    ([name, value]) => JSON.stringify(chart[name as keyof ChartObject]) === JSON.stringify(value),
  )
  if (isSame) return
  // Must come before the assignment, so that the undo step holds the chart as it was.
  pushUndo()
  Object.assign(chart, content)
  renderObjects()
}

function save() {
  let read: ReadData
  try {
    // Data that cannot be read throws here, before anything is changed. The dialog stays open with
    // the typed text and shows the reason.
    read = readData(data().value)
  } catch (error) {
    setText($('chErr'), reason(error))
    return
  }
  const { items, left } = read
  const content: Partial<ChartObject> = {
    kind: kind().value as ChartKind,
    title: title().value.trim(),
    labels: items.map(({ label }) => label),
    values: items.map(({ value }) => value),
  }
  dialog.close()
  if (edited) change(edited, content)
  else insert(content)
  const done = edited ? '图表数据已更新' : '已插入图表：双击可改数据'
  // Lines left out do not stop the save; the message names their number and stays longer.
  const rest = left ? `。有 ${left} 行没有放进图里：图表最多 12 项，每行要有标签和数值` : ''
  toast(done + rest, left ? 5000 : 2600)
}

export function editSelectedChart() {
  const object = lessonSel()
  if (object?.type === 'chart') open(object)
}

export const chartKind: ObjectKind<ChartObject> = {
  // An empty title counts as none, and a chart without a kind is named as a bar chart.
  name: ({ title, kind = 'bar' }) => (title ? `图表「${title}」` : KINDS[kind]),
  icon: chartSvg,
  draw: drawChart,
  presets,
  read: readChart,
  open: (chart) => open(chart),
  menu: (chart) => [{ label: '编辑图表数据', icon: chartSvg, run: () => open(chart) }],
}

export function startCharts() {
  // Appends without clearing, so a second call would list every kind twice.
  for (const [kind, name] of Object.entries(KINDS)) $('chKind').append(new Option(name, kind))
  $('chOk').addEventListener('click', save)
  dialog = markedDialog('chartDialog', {
    closeButton: 'chCancel',
    confirm: save,
    besideCancels: true,
  })
}

/** What callers from outside have under `__tolChart`. */
export const tolChart = {
  // For a new chart only the kind is taken from `chart`; the dialog then shows the sample data.
  open: (chart: ChartObject, isNew?: boolean) => open(isNew ? undefined : chart, chart.kind),
  _insert: insertChart,
  _draw: drawChart,
}
