/*
 * Measures moving and resetting a table of 80 × 24 cells on a page. The table and a text are added
 * and drawn once. Three drags then move the table, the text on it, and both, by changing the
 * records and redrawing with each frame, without pointer events. At the end the whole table is set
 * in a new font size in each run, which is the case where nothing laid out before can be used
 * again.
 */
import { h } from '../src/core/markup/element'
import { lessonEnterPrep } from '../src/lesson/deck/modes'
import { redrawObjects, renderObjects } from '../src/lesson/page/draw-objects'
import { addObjects } from '../src/lesson/page/edit-objects'
import { selectObjects } from '../src/lesson/page/selection'
import { newObjectId, type PageObject } from '../src/lesson/records/objects'
import { putTable, type TableObject, tableOf } from '../src/objects/table/record'
import { time } from '../tools/bench-page'
import { DRAG_GOAL, eachFrame } from './support/frames'
import { hills, openWith } from './support/workbench'

const [ROWS, COLS] = [80, 24]

/** All styles of the program: what stands around the page must not be laid out with it. */
const styles = import.meta.glob<string>('../src/**/*.css', {
  query: '?inline',
  import: 'default',
  eager: true,
})

await openWith(hills(256), {})
document.head.append(h('style', {}, ...Object.values(styles)))
lessonEnterPrep()

const table: TableObject = { id: newObjectId(), type: 'table', x: 0.05, y: 0.05, w: 0.8, h: 0.85 }
/**
 * The first column has a name, the others numbers that differ by row and column: row 3, column 2
 * gives 12649 + 6 = 12655. In all there are 1920 cells to lay out.
 */
const cells = Array.from({ length: ROWS }, (_, r) =>
  Array.from({ length: COLS }, (_, c) => (c ? String(12649 + r * c) : '内蒙古自治区')),
)
// The table gets its contents before it is added to the page, so the first drawing already has all
// cells.
putTable(table, tableOf({ rows: ROWS, cols: COLS, cells, font: 8 }))
const text: PageObject = {
  id: newObjectId(),
  type: 'text',
  text: '人口',
  x: 0.5,
  y: 0.5,
  w: 0.1,
  h: 0.1,
}
addObjects([table, text])
renderObjects()

/** Moves the selected objects with each frame, as a drag does. */
const drag = (objects: PageObject[]) => () => {
  selectObjects(objects)
  return eachFrame((n) => {
    // Five steps to the right and five back, three times in 30 frames. A run thus ends where it
    // began, and repeated runs don't push the objects off the page.
    for (const object of objects) object.x += n % 10 < 5 ? 0.004 : -0.004
    // Called once a frame, after all objects have moved.
    redrawObjects()
  })
}

const size = `${ROWS} × ${COLS} cells`
await time(`30 frames of dragging a table of ${size}`, drag([table]), DRAG_GOAL)
await time('30 frames of dragging a text on it', drag([text]), DRAG_GOAL)
await time('30 frames of dragging both', drag([table, text]), DRAG_GOAL)

/**
 * Starts at the size the table already has. The first run raises it to 8.01, so that one is new as
 * well.
 */
let font = 8
const setAnew = () => {
  // Another size each time, so that no line is still known.
  font += 0.01
  // Keeps the cells and the rest of the style and changes the font size alone.
  putTable(table, { ...tableOf(table), tbStyle: { ...tableOf(table).tbStyle, font } })
  renderObjects()
}
await time('setting all its cells anew', setAnew, 100)
