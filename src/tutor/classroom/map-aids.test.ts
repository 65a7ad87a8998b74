/*
 * Tries the classroom tools of the map (slope colours, profile, statistics and quiz) on terrain
 * whose heights are known, so that the expected figures can be worked out by hand. Some tests call
 * the calculations directly; others press cells of the map and buttons, then read panels, toasts
 * or canvas pixels. The workbench is opened once, and the terrain, the view and the pages in `S`
 * and `LESSON` carry over from test to test. Tools are therefore switched off again, as a second
 * run of a command such as `tSlope` toggles it back.
 */
import { beforeAll, expect, test, vi } from 'vitest'
import { page } from 'vitest/browser'
import { cell, load, ridge } from '../../../test/ridge'
import {
  drag,
  enter,
  finger,
  isOnTop,
  key,
  openWorkbench,
  press,
  undo,
} from '../../../test/workbench'
import { runCommand } from '../../core/joints/commands'
import { $ } from '../../core/markup/element'
import { DEM } from '../../core/state/dem'
import { S } from '../../core/state/state'
import { addSlide, lessonApply, toggleSlideBg } from '../../lesson/deck/pages'
import { LESSON } from '../../lesson/records/state'
import { setView } from '../../mapview/hand/tools'
import { draw2d } from '../../mapview/view/frame'
import { quizGen } from './quiz-questions'
import { hasSlopeColours, slopePixels } from './slope-colours'

beforeAll(openWorkbench)

const text = (id: string) => $(id).textContent

test('slopes have their colours, and cells without data have none', () => {
  const [cols, rows] = [5, 4]
  /** The colours of a plane that rises so steeply, whichever way: it has only one. */
  const coloursOf = (degrees: number) => {
    // Height gained per cell of 30 m: at 45° it would be 30 m. For `NaN` every height becomes
    // `NaN`, which stands for missing data.
    const rise = Math.tan((degrees * Math.PI) / 180) * 30
    const pixels = [0, 1, 2].flatMap((way) => {
      const data = Float32Array.from({ length: cols * rows }, (_, n) => {
        const [x, y] = [n % cols, Math.floor(n / cols)]
        // East, north and slantwise. As 0.6² + 0.8² = 1, the slanted plane is just as steep as the
        // other two.
        return rise * [x, -y, 0.6 * x + 0.8 * y][way]
      })
      return [...slopePixels({ cols, rows, data, cellSize: 30 })]
    })
    // The red channel is in the lowest byte and alpha in the highest. `>>>` keeps alpha from
    // turning negative when the top bit is set.
    const colours = pixels.map((pixel) =>
      [pixel & 255, (pixel >> 8) & 255, (pixel >> 16) & 255, pixel >>> 24].join(' '),
    )
    return [...new Set(colours)]
  }
  // One entry for each angle means that all three directions, and the cells at the edges too, came
  // out alike. 60° and 80° share the steepest colour, and missing data is fully transparent.
  expect([0, 15, 30, 60, 80, Number.NaN].map(coloursOf)).toEqual([
    ['46 204 113 140'],
    ['241 196 15 140'],
    ['230 126 34 140'],
    ['231 76 60 140'],
    ['231 76 60 140'],
    ['0 0 0 0'],
  ])
})

/** The colour of the ground on the screen at a cell of the map. */
function groundAt(x: number, y: number): number[] {
  const surface = $<HTMLCanvasElement>('demLayer')
  const box = surface.getBoundingClientRect()
  const at = cell(x, y)
  // The canvas can have more pixels than its box on the page has CSS pixels, so the place is
  // scaled before it is read.
  const scale = surface.width / box.width
  const [left, top] = [(at.x - box.x) * scale, (at.y - box.y) * scale]
  return [...surface.getContext('2d')!.getImageData(left, top, 1, 1).data]
}

test('slope colours stay on their slopes while the map moves and when terrain is new', async () => {
  await load(ridge())
  const plain = groundAt(90, 50)
  runCommand('tSlope')
  const coloured = groundAt(90, 50)
  const isLike = (colour: number[]) =>
    groundAt(90, 50).every((channel, c) => Math.abs(channel - colour[c]) < 4)
  expect(isLike(plain)).toBe(false)
  // On both sides of the ridge the land is level.
  expect(groundAt(150, 50)).toEqual(groundAt(50, 50))
  // Writing to the view draws nothing by itself, hence the call after it. The same cell is then
  // looked up at its new place.
  S.view.x += 20
  draw2d()
  expect(isLike(coloured)).toBe(true)
  await load(ridge('新地形'))
  expect(isLike(coloured)).toBe(true)
  runCommand('tSlope')
  expect(isLike(plain)).toBe(true)
})

test('slope colours belong to one page, and have their key in class, too', async () => {
  await load(ridge())
  runCommand('tSlope')
  // An index into the slides. It hides the imported browser `page` within this test.
  const page = LESSON.cur
  addSlide()
  expect(hasSlopeColours()).toBe(false)
  lessonApply(page)
  expect(hasSlopeColours()).toBe(true)
  const hasKey = () => text('gScreen').includes('坡度 (°)')
  expect(hasKey()).toBe(false)
  // On a finished map it stands once, in the legend or by itself.
  setView('map')
  // Splitting at the heading gives two parts only if it occurs exactly once, so a second key
  // beside the legend would fail here.
  for (const hasLegend of [false, true]) {
    enter('mapLegend', hasLegend)
    await expect.poll(() => text('gScreen').split('坡度 (°)')).toHaveLength(2)
  }
  setView('2d')
  key('F5')
  await expect.poll(hasKey).toBe(true)
  press('teachTools')
  // With the tools open at the left, the key has to start to the right of them instead of lying
  // underneath.
  const isBeside = () => {
    const title = [...$('gScreen').querySelectorAll('text')].find(
      ({ textContent }) => textContent === '坡度 (°)',
    )!
    return title.getBoundingClientRect().left > $('leftRail').getBoundingClientRect().right
  }
  await expect.poll(isBeside).toBe(true)
  press('teachTools')
  press('teachExit')
  runCommand('tSlope')
})

test('two presses show the ground between them; where nothing is known, that is said', async () => {
  await load(ridge())
  runCommand('tProfile')
  // This start is taken back, so the line begins at cell 82. Had it stayed, the next press would
  // have ended a line from 20 to 82.
  press(cell(20, 50))
  undo()
  press(cell(82, 50))
  press(cell(110, 50))
  // 28 cells of 100 m make 2.80 km. The ground goes from 100 m up to 300 m and down to 200 m; 300
  // m of rise and fall over 2800 m is a mean slope of 6.1°.
  const facts = '全长2.80 km最高300 m最低100 m爬升200 m下降100 m平均坡度6.1°'
  expect(text('profFacts')).toBe(facts)
  await load(ridge('另一处'))
  expect(isOnTop($('profPanel'))).toBe(false)
  runCommand('tProfile')
  // Both points lie left of the grid, so there are no heights between them. The tool drops the
  // start but keeps asking, which is why Escape still has something to cancel below.
  press(cell(-9, 50))
  press(cell(-5, 50))
  expect([text('toast'), isOnTop($('profPanel'))]).toEqual([
    '这两点之间没有高程，请重新点击起点',
    false,
  ])
  key('Escape')
  expect(text('toast')).toBe('已取消剖面工具')
})

test('fingers may zoom to find the place of a profile; only their taps are points', async () => {
  await load(ridge())
  runCommand('tProfile')
  const { k } = S.view
  finger('pointerdown', 1, cell(95, 50))
  // The fingers go from 10 to 15 cells apart, which zooms in. Neither touch may be left over as
  // the start of the line.
  finger('pointerdown', 2, cell(105, 50))
  finger('pointermove', 2, cell(110, 50))
  for (const id of [2, 1]) finger('pointerup', id, cell(110, 50))
  expect([S.view.k > k, isOnTop($('profPanel'))]).toEqual([true, false])
  // Cells are looked up anew after the zoom. From 92 to 110 is 18 cells, or 1800 m, still told in
  // metres since kilometres begin above 2000.
  for (const x of [92, 110]) {
    for (const type of ['pointerdown', 'pointerup']) finger(type, 1, cell(x, 50))
  }
  expect(isOnTop($('profPanel'))).toBe(true)
  expect(text('profFacts')).toContain('全长1800 m')
})

test('on a small notebook a profile leaves all buttons of the class in reach', async () => {
  await page.viewport(683, 384)
  await load(ridge())
  runCommand('teachStart')
  runCommand('tProfile')
  for (const x of [90, 110]) press(cell(x, 50))
  expect(isOnTop($('profPanel'))).toBe(true)
  // The buttons of the bar that are displayed but have something else lying on top of them.
  const hidden = () =>
    [...$('teachBar').querySelectorAll('button')]
      .filter((button) => button.checkVisibility() && !isOnTop(button))
      .map(({ id }) => id)
  await expect.poll(hidden).toEqual([])
  press('teachExit')
  // The window keeps its size between tests, so the later ones would otherwise run in the small
  // one.
  await page.viewport(1366, 768)
})

test('statistics follow the terrain that is shown', async () => {
  // Loads nothing first: the 300 m are those of the ridge that the test before left on the map.
  runCommand('tStats')
  expect(text('statsFacts')).toContain('最高海拔300.0 m')
  const told = [...text('statsShares').matchAll(/(\d+)%/g)].map(([, share]) => Number(share))
  const bars = [...$('statsBar').children].map((bar) => (bar as HTMLElement).style.width)
  // The widths in the bar must agree with the percentages told in words.
  expect(bars.map((width) => Math.round(Number.parseFloat(width)))).toEqual(told)
  await load(
    new DEM(
      3,
      3,
      Float32Array.from({ length: 9 }, (_, n) => 40.04 + n / 100),
    ),
  )
  // Heights run from 40.04 to 40.12 with a mean of 40.08, so the difference of 0.08 is told as 0.1
  // m. The panel stays open and has to follow the new terrain by itself.
  expect(text('statsFacts')).toContain('最高海拔40.1 m最低海拔40.0 m平均海拔40.1 m相对高差0.1 m')
  // A quarter of the way is level, the next ones rise by 10°, 20° and 40°.
  const rises = [0, 10, 20, 40].map((degrees) => 10 * Math.tan((degrees * Math.PI) / 180))
  const row = Array.from({ length: 400 }, (_, n) => rises[Math.floor(n / 100)])
  // Each height is the sum of the rises before it, which turns the four slopes into one continuous
  // flight of ground.
  const heights = row.map((_, n) => row.slice(0, n).reduce((sum, rise) => sum + rise, 0))
  const stairs = Float32Array.from({ length: 400 * 40 }, (_, n) => heights[n % 400])
  await load(new DEM(400, 40, stairs, { cellSize: 10 }))
  // Level ground is a quarter; 10° and 20° both fall into the middle class and make half; 40° is
  // the last quarter.
  expect(text('statsShares')).toBe('平缓 <5°　25%缓~陡 5~25°　50%很陡 >25°　25%')
  // Nobody knows the slopes within cells of 9 km.
  await load(new DEM(400, 40, stairs, { cellSize: 9000 }))
  expect([text('statsFacts'), text('statsKind')]).toEqual([
    expect.not.stringContaining('平均坡度'),
    '图幅太宽，分不出来',
  ])
  const hidden = ['statsBar', 'statsShares', 'statsForm'].map((id) => $(id).hidden)
  expect(hidden).toEqual([true, true, false])
  press('statsClose')
})

test('what the quiz marks as right is true of the map', async () => {
  // A rise of 0.4 m on 15 m is about 1.5°, and the whole plane climbs only 40 m.
  const plain = Float32Array.from({ length: 101 * 101 }, (_, n) => 200 + (n % 101) * 0.4)
  await load(new DEM(101, 101, plain, { cellSize: 15 }))
  // Lines every metre are many, though the ground hardly rises.
  S.contours = { ...S.contours!, interval: 1 }
  const questions = quizGen()
  expect(questions.slice(1).map(({ opts, ans }) => opts[ans])).toEqual([
    '< 5°（平缓）',
    '平原',
    '1 m',
  ])
  expect(questions.at(-1)).toMatchObject({
    opts: ['0.5 m', '1 m', '2 m', '5 m'],
    exp: expect.stringContaining('如相差 5 m、隔 5 格，就是 1 m'),
  })
  S.contours = undefined
  expect(quizGen().map(({ q }) => q)).not.toContainEqual(expect.stringContaining('等高'))
  // On the border of two classes both would be right.
  const slopes = [5, 5.3, 14.7, 15, 15.3, 30]
  const classes: unknown[] = []
  for (const degrees of slopes) {
    // The rise per cell of 15 m that gives this slope. `plain` serves below only for its length.
    const rise = 15 * Math.tan((degrees * Math.PI) / 180)
    await load(
      new DEM(
        101,
        101,
        plain.map((_, n) => rise * (n % 101)),
        { cellSize: 15 },
      ),
    )
    const asked = quizGen().find(({ q }) => q.includes('平均坡度约'))
    classes.push(asked?.opts[asked.ans])
  }
  // At exactly 5° and 15° the question is left out. A little to either side, as at 5.3° or 14.7°,
  // it is asked again.
  expect(classes).toEqual([
    ...[undefined, '5° ~ 15°（缓坡）', '5° ~ 15°（缓坡）'],
    ...[undefined, '15° ~ 25°（陡坡）', '> 25°（很陡）'],
  ])
  await load(ridge())
  // Place and options are random, so one round would prove little.
  for (let round = 0; round < 20; round++) {
    const [{ opts, ans, at }] = quizGen()
    const heights = opts.map((option) => Number.parseInt(option, 10))
    expect(heights[ans]).toBe(S.work!.data![at!.y * S.work!.cols + at!.x])
    const others = heights.filter((_, n) => n !== ans)
    const nearest = Math.min(...others.map((height) => Math.abs(height - heights[ans])))
    // A wrong height closer than one contour interval couldn't be told from the right one by
    // reading the lines.
    expect(nearest).toBeGreaterThanOrEqual(S.contours!.interval)
  }
})

test('without a scale nothing is asked that goes by lengths, and figures say that they are estimated', async () => {
  // The same heights, but with no cell size given. Only the height of a point and the contour
  // interval can be asked without lengths.
  await load(new DEM(201, 101, ridge().data))
  expect(quizGen().map(({ q }) => q)).toEqual([
    expect.stringContaining('高程最接近多少'),
    expect.stringContaining('本图的等高距'),
  ])
  runCommand('tStats')
  expect(text('statsFacts')).toMatch(/平均坡度[\d.]+°（估算）$/)
  press('statsClose')
})

test('the quiz offers no landform as wrong that a school book would accept', async () => {
  // Land with a relief of 100 m, at heights where either name would do.
  const offered = async (height: number) => {
    const rolling = Float32Array.from({ length: 101 * 101 }, (_, n) => {
      return height + 50 * Math.sin((n % 101) / 4) * Math.cos(n / 404)
    })
    await load(new DEM(101, 101, rolling, { cellSize: 50 }))
    const asked = quizGen().find(({ q }) => q.includes('哪种地貌'))
    // The right answer comes first and the others are sorted, so the order in which the options
    // were offered doesn't matter.
    return asked && [asked.opts[asked.ans], ...asked.opts.filter((_, n) => n !== asked.ans).sort()]
  }
  expect(await offered(300)).toHaveLength(4)
  expect(await offered(460)).toEqual(['丘陵', '平原', '盆地', '高原'])
  expect(await offered(700)).toBeUndefined()
  expect(await offered(1300)).toEqual(['高原', '丘陵', '平原', '盆地'])
})

test('a quiz marks its place, shows the right answer and counts', async () => {
  await load(ridge())
  runCommand('tQuiz')
  const mark = $('quizMark').querySelector('circle')!.getBoundingClientRect()
  const card = $('quizCard').getBoundingClientRect()
  const isBeside = mark.right < card.left || mark.left > card.right
  expect(isBeside || mark.top > card.bottom || mark.bottom < card.top).toBe(true)
  const head = $('quizCard').querySelector('.window-head')!.getBoundingClientRect()
  // Drags the window by its head to the bottom edge. The explanation that appears after an answer
  // must not push the button for the next question out of reach.
  drag([
    { x: head.x + 60, y: head.y + 15 },
    { x: head.x + 60, y: innerHeight },
  ])
  press($('quizBody').querySelector('.quiz-opt')!)
  expect(isOnTop($('quizNext'))).toBe(true)
  expect($('quizBody').querySelectorAll('.right').length).toBe(1)
  // The first option, A, was pressed. If that was wrong, the right letter can only be B, C or D.
  expect(text('quizExp')).toMatch(/^(答对了！|正确答案是 [B-D]\.)该点 DEM 高程值为 \d+ m/)
  key('Enter')
  expect(text('quizCount')).toMatch(/^第 2 \/ 5 题/)
  // The second question isn't about a single point, so the mark of the first must be gone.
  expect($('quizMark')).toBeNull()
  // The interval is never the first answer.
  for (let n = 2; n <= 5; n++) {
    press($('quizBody').querySelector('.quiz-opt')!)
    const [letter] = $('quizBody').querySelector('.right')!.textContent
    expect(text('quizExp')).toMatch(letter === 'A' ? '答对了！' : `正确答案是 ${letter}.`)
    key('Enter')
  }
  key('Escape')
  runCommand('tQuiz')
  expect($('quizMark')).toBeTruthy()
  key('Escape')
  expect([$('quizCard'), $('quizMark')]).toEqual([null, null])
})

test('the grade is that of the right answers', async () => {
  await load(ridge())
  // The same questions each time.
  const chance = vi.spyOn(Math, 'random').mockReturnValue(0.5)
  const play = (answerTo: (question: number) => number) => {
    runCommand('tQuiz')
    const right = [0, 1, 2, 3, 4].map((question) => {
      const options = [...$('quizBody').querySelectorAll('.quiz-opt')]
      press(options[answerTo(question)])
      expect($('quizBody').querySelectorAll('.right.wrong')).toHaveLength(0)
      key('Enter')
      // These are the buttons held from before Enter, and they still carry the class that marks
      // the right one.
      return options.findIndex((option) => option.matches('.right'))
    })
    const told = text('quizBody')
    key('Escape')
    return { right, told }
  }
  // This first run only learns where the right answers are; with chance fixed they stay there in
  // the runs that follow.
  const { right } = play(() => 0)
  const grades = [0, 2, 3, 4, 5].map(
    (count) => play((n) => (n < count ? right[n] : (right[n] + 1) % 4)).told?.split('！')[0],
  )
  expect(grades).toEqual([
    '0分答对 0 / 5 题继续加油',
    '40分答对 2 / 5 题继续加油',
    '60分答对 3 / 5 题不错',
    '80分答对 4 / 5 题太棒了',
    '100分答对 5 / 5 题太棒了',
  ])
  chance.mockRestore()
})

test('a page in 3D is flat only as long as a tool needs it, and slope colours end with page and class', async () => {
  await load(ridge())
  runCommand('view3d')
  // An unusual turn of the camera, by which the test can tell that the page came back as it was
  // and not merely in 3D.
  S.cam3d.yaw = 1
  const page = LESSON.cur
  addSlide()
  runCommand('view2d')
  lessonApply(page)
  runCommand('teachStart')
  const seen = () => [S.view3d, S.cam3d.yaw]
  const ends = {
    tQuiz: () => press('quizClose'),
    tProfile: () => key('Escape'),
    tSlope: () => runCommand('tSlope'),
    tStats() {},
  }
  for (const [act, end] of Object.entries(ends)) {
    runCommand(act)
    // Statistics don't need the map flat, so they alone leave the page in 3D.
    expect(S.view3d, act).toBe(act === 'tStats')
    end()
    expect(seen(), act).toEqual([true, 1])
  }
  press('statsClose')
  runCommand('tSlope')
  runCommand('tProfile')
  // Two tools have the map flat. The profile gives it back first, but the slope colours still hold
  // it.
  key('Escape')
  expect(S.view3d).toBe(false)
  lessonApply(page + 1)
  expect(hasSlopeColours()).toBe(false)
  lessonApply(page)
  expect(seen()).toEqual([true, 1])
  runCommand('tSlope')
  press('teachTools')
  press(document.querySelector('[data-lr="slides"]')!)
  // Turning to the page that is already shown also ends the slope colours and brings 3D back, so
  // the next command switches them on anew.
  press($('spList').children[page])
  expect(seen()).toEqual([true, 1])
  runCommand('tSlope')
  press('teachExit')
  expect(seen()).toEqual([true, 1])
  runCommand('view2d')
  // Colours that had merely been hidden by 3D would show up again on the flat map.
  expect(hasSlopeColours()).toBe(false)
})

test('a chart and figures of the map go with it when a page without one is turned to', async () => {
  await load(ridge())
  const page = LESSON.cur
  runCommand('tProfile')
  for (const x of [60, 140]) press(cell(x, 50))
  runCommand('tStats')
  const open = () => ['profPanel', 'statsPanel'].filter((id) => $(id).checkVisibility())
  expect(open()).toEqual(['profPanel', 'statsPanel'])
  addSlide()
  expect(open()).toEqual(['profPanel', 'statsPanel'])
  // Takes the map off the new page. Until then it had one, so both panels could stay.
  toggleSlideBg(LESSON.slides[LESSON.cur])
  expect(open()).toEqual([])
  lessonApply(page)
  runCommand('tProfile')
  press(cell(60, 50))
  addSlide()
  // Its start belongs to the page that was left.
  press(cell(140, 50))
  expect(open()).toEqual([])
})
