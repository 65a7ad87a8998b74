/*
 * Lists the commands for tables as data: each joins its words and icon to an action from
 * elsewhere, so nothing here changes a table itself. The commands are built once, when the module
 * loads, and therefore look up the selected table anew whenever they are asked or run. Except for
 * inserting a table, they are enabled only while one is selected, and running them relies on that.
 * Buttons that show a state read it from the table's style or from the look of its cells, and keep
 * no state of their own.
 */
import middleSvg from 'lucide-static/icons/align-center-horizontal.svg?raw'
import bottomSvg from 'lucide-static/icons/align-end-horizontal.svg?raw'
import topSvg from 'lucide-static/icons/align-start-horizontal.svg?raw'
import addHeadSvg from 'lucide-static/icons/between-vertical-start.svg?raw'
import boldSvg from 'lucide-static/icons/bold.svg?raw'
import addColSvg from 'lucide-static/icons/columns-2-plus-right.svg?raw'
import evenColsSvg from 'lucide-static/icons/columns-3.svg?raw'
import minusSvg from 'lucide-static/icons/minus.svg?raw'
import headSvg from 'lucide-static/icons/panel-top.svg?raw'
import addRowSvg from 'lucide-static/icons/rows-2-plus-bottom.svg?raw'
import evenRowsSvg from 'lucide-static/icons/rows-3.svg?raw'
import zebraSvg from 'lucide-static/icons/rows-4.svg?raw'
import strongSvg from 'lucide-static/icons/sheet.svg?raw'
import noneSvg from 'lucide-static/icons/square-dashed.svg?raw'
import tableSvg from 'lucide-static/icons/table.svg?raw'
import mergeSvg from 'lucide-static/icons/table-cells-merge.svg?raw'
import splitSvg from 'lucide-static/icons/table-cells-split.svg?raw'
import centerSvg from 'lucide-static/icons/text-align-center.svg?raw'
import rightSvg from 'lucide-static/icons/text-align-end.svg?raw'
import leftSvg from 'lucide-static/icons/text-align-start.svg?raw'
import plainSvg from 'lucide-static/icons/unfold-vertical.svg?raw'
import type { Command } from '../../core/joints/commands'
import { LESSON } from '../../lesson/records/state'
import { cellFor, insert, insertHead, merge, remove, shareEvenly, split, toggle } from './actions'
import { selectedTable } from './change'
import { insertTable } from './insert'
import { type TableObject, tableOf } from './record'
import { applyPreset, type Style, setStyle, shownStyle } from './styles'

/** A command for the selected table: its name, label, tooltip and icon. */
type Words = [act: string, label: string, title: string, icon: string]

/**
 * Turns an action on a table into a command that takes no arguments. Without `on` the command gets
 * no such key at all, because spreading undefined adds nothing.
 */
function tableCommand(
  [act, label, title, icon]: Words,
  run: (table: TableObject) => void,
  on?: (table: TableObject) => boolean,
): Command {
  return {
    act,
    label,
    title,
    icon,
    // A table counts as selected only while preparing, so this also turns the command off in every
    // other mode.
    enabled: () => !!selectedTable(),
    writesOn: true,
    // The assertion holds only if `enabled` is true at this moment: with nothing selected the
    // action would get undefined. `void` drops whatever the action answers.
    run: () => void run(selectedTable()!),
    ...(on && { on: () => !!selectedTable() && on(selectedTable()!) }),
  }
}

/** A command that adds or takes away a row or a column: several of them are pressed one after another. */
const sizeCommand = (words: Words, run: (table: TableObject) => void): Command => ({
  ...tableCommand(words, run),
  repeats: true,
})

/** A button that gives cells a look, and shows whether they have it. */
const lookCommand = (words: Words, look: Partial<Style>): Command => {
  // Only the first entry is compared: `{ align: 'left' }` gives the name `align` and the value
  // `left`. A look with two entries would set both, but its button would show the state of the
  // first alone.
  const [[name, value]] = Object.entries(look)
  return tableCommand(
    words,
    (table) => setStyle(table, look),
    (table) => shownStyle(table)[name as keyof Style] === value,
  )
}

/**
 * The name picks the style in `applyPreset` and is not the name of the command: `tbStrong` applies
 * `head`. Presets have no `on`, so their buttons don't show which one was applied.
 */
const preset = (words: Words, name: string) =>
  tableCommand(words, (table) => applyPreset(table, name))

/**
 * Shared by the state of the bold button and its action, so a press sets the opposite of what the
 * button shows. A missing value counts as not bold.
 */
const isBold = (table: TableObject) => !!shownStyle(table).bold

/**
 * Commands for rows and columns start from the cell that `cellFor` names. Adding passes the index
 * after it and removing passes its own: for the cell [2, 1], a new row gets index 3 and a new
 * column index 2, while the removed ones are row 2 and column 1.
 */
export const tableCommands: Command[] = [
  {
    act: 'addTable',
    label: '插入表格',
    title: '插入一个表格：可直接改单元格内容，也可从 Excel / Word 粘贴表格',
    icon: tableSvg,
    run: insertTable,
    // Needs no selected table, so it has to ask for the mode itself.
    enabled: () => LESSON.mode === 'prep',
  },
  preset(['tbPlain', '简约三线', '套用样式：表头上下和表尾各一条线', plainSvg], 'plain'),
  preset(['tbZebra', '斑马纹', '套用样式：隔行有底色', zebraSvg], 'zebra'),
  preset(['tbStrong', '强调表头', '套用样式：深色表头、粗边框', strongSvg], 'head'),
  preset(['tbNone', '无边框', '套用样式：没有边框和表头', noneSvg], 'none'),
  tableCommand(
    ['tbHead', '表头行', '把第一行变成表头（加粗 + 底色）', headSvg],
    (table) => toggle(table, 'head'),
    (table) => tableOf(table).tbStyle.head,
  ),
  tableCommand(['tbHeadRow', '+表头', '在最上面插入一行当表头', addHeadSvg], insertHead),
  tableCommand(
    ['tbBold', '加粗', '加粗这一格（有选区时只改选中的格子）', boldSvg],
    (table) => setStyle(table, { bold: !isBold(table) }),
    isBold,
  ),
  lookCommand(['tbLeft', '左对齐', '左对齐', leftSvg], { align: 'left' }),
  lookCommand(['tbCenter', '居中', '居中', centerSvg], { align: 'center' }),
  lookCommand(['tbRight', '右对齐', '右对齐', rightSvg], { align: 'right' }),
  lookCommand(['tbTop', '顶端对齐', '顶端对齐', topSvg], { valign: 'top' }),
  lookCommand(['tbMiddle', '垂直居中', '垂直居中', middleSvg], { valign: 'middle' }),
  lookCommand(['tbBottom', '底端对齐', '底端对齐', bottomSvg], { valign: 'bottom' }),
  tableCommand(['tbMerge', '合并', '把选中的几格合成一格（先在表格里拖选）', mergeSvg], merge),
  tableCommand(['tbSplit', '拆分', '把合并过的格子拆回原来的行列', splitSvg], split),
  sizeCommand(['tbRowAdd', '+行', '在下方插入一行', addRowSvg], (table) =>
    insert(table, 'rows', cellFor(table)[0] + 1),
  ),
  sizeCommand(['tbRowDel', '-行', '删除一行', minusSvg], (table) =>
    remove(table, 'rows', cellFor(table)[0]),
  ),
  sizeCommand(['tbColAdd', '+列', '在右侧插入一列', addColSvg], (table) =>
    insert(table, 'cols', cellFor(table)[1] + 1),
  ),
  sizeCommand(['tbColDel', '-列', '删除一列', minusSvg], (table) =>
    remove(table, 'cols', cellFor(table)[1]),
  ),
  tableCommand(['tbEvenRows', '均分行', '所有行等高', evenRowsSvg], (table) =>
    shareEvenly(table, 'rows'),
  ),
  tableCommand(['tbEvenCols', '均分列', '所有列等宽', evenColsSvg], (table) =>
    shareEvenly(table, 'cols'),
  ),
]
