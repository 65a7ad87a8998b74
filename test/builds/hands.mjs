/**
 * Runs in the page of a build. Random hands do the same in every build, as long as these show the same:
 * `step` acts and tells what was done, `seen` answers all that two builds must agree in.
 */
export function installHands(seed) {
  const { S, LESSON } = window
  // One series of numbers feeds all choices, so two builds stay in step only while they draw
  // equally often: one draw more or less, and different deeds follow from there on.
  let state = seed
  /** A whole number below `n`. */
  const pick = (n) => {
    // The product can exceed what a double holds exactly, but it is rounded alike everywhere, so a
    // seed repeats its series. Dividing by 2 to the 31st gives 0 up to, but not including, 1. Seed
    // 1 leads to 1103527590, or 0.5138…: `pick(2)` answers 1 and `pick(100)` answers 51.
    state = (state * 1103515245 + 12345) % 2147483648
    return Math.floor((state / 2147483648) * n)
  }
  const one = (list) => list[pick(list.length)]
  const byId = (id) => document.getElementById(id)

  /** What stands in the panels of the map. */
  const MAP_PANELS = /^(ct|base|color|sun|zF|vs|bm|d3|map|symL|work)/
  // Kept as ids in document order, gathered once: `enter` and `seen` look the elements up anew, so
  // a control that is drawn again under its id is still found.
  const controls = [...document.querySelectorAll('input[id], select[id]')]
    .filter(({ type, id }) => MAP_PANELS.test(id) && type !== 'file')
    .map(({ id }) => id)
  const USUAL = ['ctInterval', 'baseMode', 'colorScheme', 'd3Exag', 'bmStyle', 'sunAz', 'ctIndex']

  const command = (act) => {
    // A missing button is told, not thrown, so a page without it still gives a line that can be
    // compared.
    const button = document.querySelector(`[data-act="${act}"]`)
    button?.click()
    return button ? act : `${act}: no button`
  }

  function valueFor(control) {
    if (control.tagName === 'SELECT') return one([...control.options]).value
    if (control.type === 'color') return one(['#aa3311', '#225588', '#000000'])
    if (control.type !== 'range') {
      if (/^ct(Base|Top)$/.test(control.id) && pick(3) === 0) return ''
      return one(['10', '20', '25', '50', '100', '200', '7.5', '-5', '0', '1e9'])
    }
    // A range from 0 to 360 in steps of 5 draws one of 73 places, both ends included. Where the
    // step is missing or "any", a fiftieth of the range serves.
    const [min, max] = [Number(control.min || 0), Number(control.max || 100)]
    const step = Number(control.step) || (max - min) / 50
    return String(min + step * pick((max - min) / step + 1))
  }

  const tell = (control, type) => control.dispatchEvent(new Event(type, { bubbles: true }))

  /** A text that waits in its field, and what stood there before. */
  let typed
  /** Browsers tell a change when a field is left, but not of what scripts write there. */
  const leave = ({ target }) => {
    if (target !== typed?.control) return
    // Forgotten before it is told: if a handler of the change moves the focus, the same text is
    // not told twice.
    typed = undefined
    tell(target, 'change')
  }
  window.addEventListener('focusout', leave, true)

  function type(control, value) {
    // `before` has to be kept ahead of the new value, as `untype` puts it back. Scripts that set a
    // value cause no events, so both are sent by hand, in the browser's order.
    typed = { control, before: control.value }
    control.dispatchEvent(new InputEvent('beforeinput', { bubbles: true }))
    control.value = value
    tell(control, 'input')
  }

  /** The browser's own undo takes back what is typed. */
  function untype() {
    const { control, before } = typed
    control.value = before
    // With nothing waiting any more, leaving the field afterwards tells no change.
    typed = undefined
    control.dispatchEvent(new InputEvent('input', { bubbles: true, inputType: 'historyUndo' }))
  }

  function enter(id) {
    const control = byId(id)
    if (control.disabled) return `${id} is disabled`
    control.focus()
    if (control.type === 'checkbox') {
      // A click flips the box and sends its input and change events itself.
      control.click()
      return `${id} = ${control.checked}`
    }
    const isSlider = control.type === 'range'
    // A slider gets two values with an input each and then one change, as when it is dragged.
    const values = isSlider ? [valueFor(control), valueFor(control)] : [valueFor(control)]
    // Nobody types into a window that is closed.
    const isText = control.type === 'text' && document.activeElement === control
    for (const value of values) {
      if (isText) type(control, value)
      else {
        control.value = value
        tell(control, 'input')
      }
    }
    // Sometimes a text waits in its field, and something else comes first.
    if (isText && pick(5) === 0) return `${id} is being typed: ${values}`
    // Cleared first, because the change is told here; otherwise the `blur` below would have
    // `leave` tell it again. Where the focus stays, the next key goes to this field.
    typed = undefined
    tell(control, 'change')
    if (pick(2)) control.blur()
    return `${id} = ${values}`
  }

  function key(name) {
    const details = { key: name, ctrlKey: true, bubbles: true, cancelable: true }
    const target = document.activeElement ?? document.body
    // `dispatchEvent` answers false when a handler has called `preventDefault`, which means that
    // the program took the key. Keys sent by scripts never start the browser's own undo, so
    // `untype` plays its part.
    const isOurs = !target.dispatchEvent(new KeyboardEvent('keydown', details))
    if (!isOurs && typed && name === 'z') untype()
    return `Ctrl+${name}`
  }

  /** A hill of its own for each number. */
  function terrain(n) {
    const [cols, rows] = [90 + 10 * n, 70]
    // For n = 2 the grid has 110 columns and the top lies at column 46, row 35: 200 + 900 + 0 =
    // 1100. The remainder by 7 adds small ripples to the slopes.
    const data = Float32Array.from({ length: cols * rows }, (_, at) => {
      const [x, y] = [(at % cols) - 30 - 8 * n, Math.floor(at / cols) - 35]
      return Math.round(100 * n + 900 * Math.exp(-(x * x + y * y) / (300 + 90 * n)) + (x % 7))
    })
    // Cells are 0.001° wide, so neighbours overlap: number 0 reaches from 103° to 103.09°, number
    // 1 from 103.02° to 103.12°.
    const west = 103 + 0.02 * n
    const place = { xll: west, yll: 30, xur: west + cols / 1000, yur: 30.07 }
    return new window.DEM(cols, rows, data, {
      cellSize: 100,
      name: `山 ${n}`,
      source: '',
      ...place,
    })
  }

  function file(n) {
    // Only the grid is taken from `terrain`; the header sets the corner itself, at 103° and 30°
    // for each number.
    const { cols, rows, data } = terrain(n)
    const place = 'xllcorner 103\nyllcorner 30\ncellsize 0.001'
    return new File(
      [`ncols ${cols}\nnrows ${rows}\n${place}\n${[...data].join(' ')}`],
      `晚 ${n}.asc`,
    )
  }

  const isTeaching = () => LESSON.mode === 'teach'

  function turnPage() {
    // `lessonGo` takes a distance: on page index 3, a draw of 1 goes two back. Drawing the current
    // page gives 0.
    window.lessonGo(pick(LESSON.slides.length) - LESSON.cur)
    return `page ${LESSON.cur + 1}`
  }

  function loadTerrain() {
    const n = pick(4)
    // A file is still being read when the next deeds come.
    const isLate = pick(2) === 1
    if (isLate) window.loadDEMFile(file(n))
    else window.setDEM(terrain(n))
    return `terrain ${n}${isLate ? ' from a file' : ''}`
  }

  function pressLayerRow() {
    const rows = [...document.querySelectorAll('#lyrList [data-row], #lyrList [data-sub], #lyrAdd')]
    const button = one(rows)
    button?.click()
    // Read from the button that was pressed, which keeps its data even if the click draws the list
    // anew.
    return `layer: ${button?.dataset.row ?? button?.dataset.sub ?? 'new'}`
  }

  function setUpSight() {
    const { work } = window.curLayer() ?? {}
    if (!work) return 'no terrain'
    // The undo step comes before the change, so that it holds the state without the new observer.
    window.pushUndo()
    Object.assign(S, { observer: { x: pick(work.cols), y: pick(work.rows) }, viewshedOn: true })
    window.recompute()
    return 'observer'
  }

  /** Enters the first page inside the page, or leaves it. */
  function innerPage() {
    // Where the page has no inner page yet, one is added, which a later turn can enter.
    if (isTeaching()) return 'nothing'
    const inner = window.slideDeco().find(({ type }) => type === 'page')
    if (LESSON.sub) window.lessonExitSub()
    else if (inner) window.lessonEnterSub(inner)
    else window.tolSubPage.add()
    return `inner page: ${LESSON.sub ? 'entered' : 'left or added'}`
  }

  function canvasPage() {
    // One more than there are pages: with three, draws 0 to 2 press canvas A to C and 3 adds a
    // page. The letters serve four pages.
    const at = pick(S.pages.length + 1)
    if (at === S.pages.length) byId('pageAdd').click()
    else byId(`cv2d${'ABCD'[at]}`).dispatchEvent(new PointerEvent('pointerdown'))
    return `canvas page ${S.curPage + 1}`
  }

  async function reopen() {
    if (isTeaching() || LESSON.sub) return 'nothing'
    // The way through text gives `projRestore` a copy that shares no objects with the running
    // program, as a file would.
    await window.projRestore(JSON.parse(JSON.stringify(window.projSnapshot())), true)
    return 'saved and opened'
  }

  function changeMode() {
    if (isTeaching()) window.lessonEndTeach()
    else window.lessonStartTeach()
    // The mode is read again, so the answer tells what came of the call and not what was asked
    // for.
    return isTeaching() ? 'class begins' : 'class ends'
  }

  function insertWindow() {
    if (isTeaching()) return 'nothing'
    const kind = one(['2d', '3d'])
    window.tolLive.insert(kind)
    return `window ${kind}`
  }

  const prepared = (act) => () => (isTeaching() ? 'nothing' : command(act))

  /** How often each is done, in turns of a hundred. */
  const deeds = [
    [22, () => enter(one(controls))],
    [3, () => command(one(['openCt', 'openBm', 'openD3', 'openTools']))],
    [14, () => enter(one(USUAL))],
    [12, () => key('z')],
    [6, () => key('y')],
    [10, turnPage],
    [4, prepared('prepNewSlide')],
    [3, prepared('prepDupSlide')],
    [2, prepared('prepDelSlide')],
    [5, loadTerrain],
    [5, pressLayerRow],
    [5, () => command(one(['view2d', 'view3d', 'viewMap']))],
    [4, changeMode],
    [2, insertWindow],
    [2, setUpSight],
    [4, innerPage],
    [1, canvasPage],
    [3, reopen],
  ].flatMap(([times, deed]) => Array(times).fill(deed))

  /** Answers when nothing is computed any more. */
  async function settle() {
    // Twelve frames in a row must pass without the loading sign. Each sight of it sets the count
    // to -1, which the loop raises to 0.
    for (let quiet = 0; quiet < 12; quiet++) {
      await new Promise(requestAnimationFrame)
      if (byId('loading').classList.contains('show')) quiet = -1
    }
  }

  // FNV-1a in 32 bits, so that pictures and long texts leave the page as one number. `Math.imul`
  // keeps the product within 32 bits, and the last shift makes it unsigned.
  function hash(data) {
    let sum = 2166136261
    for (const value of data) sum = Math.imul(sum ^ value, 16777619)
    return sum >>> 0
  }

  function colours(canvas) {
    // A canvas without width has no pixels to read: `getImageData` would throw.
    if (!canvas?.width) return undefined
    return hash(canvas.getContext('2d').getImageData(0, 0, canvas.width, canvas.height).data)
  }

  const ground = ({ name, contours, work, baseCanvas, viewshed }) => ({
    name,
    cells: work?.cols,
    interval: contours?.interval,
    lines: contours?.count,
    colours: colours(baseCanvas),
    sight: viewshed && hash(viewshed.vis),
  })

  /** What is another one in each run. */
  const OF_RUN = /^(id|ts|thumb|thumbV|__.*)$/

  const record = () =>
    JSON.parse(
      JSON.stringify(window.projSnapshot(), (name, value) => {
        // A field for which undefined is returned is left out of the JSON. Long texts become
        // numbers, which keeps a reported difference short.
        if (OF_RUN.test(name)) return undefined
        const isHeavy = typeof value === 'string' && value.length > 2000
        return isHeavy ? hash(new TextEncoder().encode(value)) : value
      }),
    )

  // The `value` of a checkbox stays the same whether it is ticked or not.
  const held = ({ type, checked, value }) => (type === 'checkbox' ? checked : value)

  window.hands = {
    async step() {
      const done = await one(deeds)()
      // One step in three answers without waiting for the work it began; `seen` waits for itself
      // in either case.
      if (pick(3)) await settle()
      return done
    },
    async seen() {
      await settle()
      const panels = Object.fromEntries(controls.map((id) => [id, held(byId(id))]))
      return { panels, ground: S.layers.map(ground), record: record() }
    },
  }
}
