/*
 * Checks what the program draws and says about ground whose heights are known beforehand, from
 * shading, contours and profiles to sight lines, frames, statistics and the tutor's answers. A
 * test lays a world with lay(), acts on it by keys, drags, presses or commands, then compares
 * pixels, panel texts and the shared state S with numbers worked out by hand. Places are given in
 * metres and pass through world.cell() and cell() to become map cells and points on the screen.
 * The whole set runs once per turn of the ground. All tests share one opened page, so a changed
 * setting can reach the tests after it.
 */
import { beforeAll, describe, expect, test } from 'vitest'
import { runCommand } from '../src/core/joints/commands'
import { redraw } from '../src/core/joints/redraw'
import { $ } from '../src/core/markup/element'
import { layerG } from '../src/core/state/layers'
import { S } from '../src/core/state/state'
import { queryBox } from '../src/geodata/online/query-box'
import { setTool } from '../src/mapview/hand/tools'
import { projWipeAll } from '../src/project/dialogs/new-project'
import { clipDEMByRings } from '../src/terrain/cut/clip'
import { facts } from '../src/tutor/answers/facts'
import { localAnswer } from '../src/tutor/answers/local-answer'
import { plainAnswer } from '../src/tutor/answers/pieces'
import { quizGen } from '../src/tutor/classroom/quiz-questions'
import { tolSlopeToggle } from '../src/tutor/classroom/slope-colours'
import { regionText } from '../src/tutor/region/region-brief'
import { cell, load } from './ridge'
import { drag, enter, idle, key, openWorkbench, press } from './workbench'
import { type lands, turns, World } from './world'

beforeAll(openWorkbench)

/**
 * Metres from the middle of the world, so south and west are negative. The numbers stay the same
 * however the ground is turned; world.cell() does the turning.
 */
type Place = [east: number, north: number]

/** The colour of the ground on the screen at a cell of the map, with how far it covers the basemap. */
function colourAt(at: number[]): number[] {
  const surface = $<HTMLCanvasElement>('demLayer')
  const { left, top, width } = surface.getBoundingClientRect()
  // Half a cell is added to read the middle of the cell, away from its edges where neighbouring
  // colours meet.
  const { x, y } = cell(at[0] + 0.5, at[1] + 0.5)
  // The canvas may hold more or fewer pixels than it takes up on the page. getImageData() counts
  // the canvas's own, so distances on the page are scaled first.
  const scale = surface.width / width
  return [
    ...surface.getContext('2d')!.getImageData((x - left) * scale, (y - top) * scale, 1, 1).data,
  ]
}

/** The box around some drawings, in window pixels. */
function boxAround(elements: Element[]) {
  // The order is left, top, right, bottom, which callers rely on when they take the box apart.
  // With no elements the result is infinite, so a drawing that is missing fails the comparison.
  const boxes = elements.map((element) => element.getBoundingClientRect())
  return [
    Math.min(...boxes.map(({ left }) => left)),
    Math.min(...boxes.map(({ top }) => top)),
    Math.max(...boxes.map(({ right }) => right)),
    Math.max(...boxes.map(({ bottom }) => bottom)),
  ]
}

/** Expects numbers to be those that are known, but for the width of a pixel or so. */
const expectNear = (values: number[], known: number[], by: number) =>
  expect(values).toEqual(
    known.map((value) => expect.toSatisfy((other) => Math.abs(other - value) <= by)),
  )

const ends = (values: number[]) => [Math.min(...values), Math.max(...values)]

/** The numbers in a text. */
const figures = (text: string) =>
  [...text.matchAll(/(−?)([\d,]*\.?\d+)/g)].map(([, sign, digits]) =>
    Number((sign && '-') + digits.replaceAll(',', '')),
  )

// The known numbers are shared by all turns. A test therefore fails if a result depends on which
// way the ground lies where it should not.
describe.each(Object.keys(turns) as (keyof typeof turns)[])('ground that lies %s', (turn) => {
  let world: World
  // Lays fresh ground for a test. Wiping comes first so that no layer or drawing of the test
  // before is left. Smoothing is switched off because it would shift the known heights, and the
  // interval of 100 m is what the contour and quiz tests count on. The last step waits until the
  // computing is done.
  const lay = async (land: keyof typeof lands) => {
    projWipeAll()
    world = new World(land, turn)
    await load(world.dem)
    enter('ctSmooth', '0')
    enter('baseMode', 'hyps')
    enter('ctInterval', '100')
    await idle()
  }
  // The point on the screen is worked out at the moment of the call, so it has to be asked for
  // again once the map has been moved or zoomed.
  const at = (place: Place) => cell(...world.cell(...place))

  test('is lit from the north-west, and coloured by how steep it is, not which way', async () => {
    await lay('cone')
    enter('baseMode', 'shade')
    enter('zFactor', '2')
    await idle()
    const [x, y] = world.cell(1200, 900)
    // Steps in cells, with y growing southwards: north-west, south-east, north-east, south-west,
    // north, east, south, west. Light from the north-west makes the first the brightest (243) and
    // the second the darkest (101). North-east and south-west lie across the light and share 172,
    // while north and west share 223.
    const flanks = [[-1, -1], [1, 1], [1, -1], [-1, 1], [0, -1], [1, 0], [0, 1], [-1, 0]] // biome-ignore format: pairs
    const colours = () => flanks.map(([dx, dy]) => colourAt([x + 8 * dx, y + 8 * dy]))
    const greys = colours().map(([grey]) => grey)
    expectNear(greys, [243, 101, 172, 172, 223, 122, 122, 223], 5)
    // Colours stay what they are in the shade.
    for (const mode of ['hyps', 'gray']) {
      enter('baseMode', mode)
      await idle()
      // The first two flanks are equally far from the summit and so equally high. Their map colour
      // is the same, and dividing one by the other leaves the shade alone, about 0.55 in red,
      // green and blue alike.
      const [lit, dark] = colours()
      expectNear(
        [0, 1, 2].map((part) => dark[part] / lit[part]),
        [0.55, 0.55, 0.55],
        0.1,
      )
    }
    // Without a base the canvas holds just the slope colours, so their own opacity of 140 can be
    // checked too. A cone is equally steep on all sides, hence one colour for eight flanks.
    enter('baseMode', 'none')
    tolSlopeToggle()
    for (const colour of colours()) expectNear(colour, [232, 142, 30, 140], 6)
    // A second toggle switches the slope colours off again; left on, they would tint the ground of
    // the tests that follow.
    tolSlopeToggle()
  })

  test.each([
    ['plane', 2000, 'hyps', 'standard'],
    ['plane', 2000, 'gray', 'standard'],
    ['coast', 0, 'hyps', 'standard'],
    ['coast', 0, 'hyps', 'ocean'],
  ] as const)(
    'has the colours that the legend gives the heights of a %s (%d, %s, %s)',
    async (land, middle, mode, scheme) => {
      await lay(land)
      enter('baseMode', mode)
      enter('colorScheme', scheme)
      // Light from above shows no slopes.
      enter('sunEl', '90')
      enter('zFactor', '0.001')
      await idle()
      const [ramp] = $('lfRamps').children
      // Angles and percentages are taken out of the gradient first, because figures() would count
      // them as parts of a colour. What is left are red, green and blue in threes, so the first
      // three numbers are the lowest colour and the last three the highest.
      const stops = figures(
        ramp.querySelector('i')!.style.background.replaceAll(/\S+deg|\d+%/g, ''),
      )
      // figures() takes only the long minus for a sign, so a plain hyphen is exchanged before a
      // height below zero is read.
      const heights = [...ramp.querySelectorAll('span')].map(
        (mark) => figures(mark.textContent.replace('-', '−'))[0],
      )
      for (const [n, height] of [heights[0], heights.at(-1)!].entries()) {
        const north = n ? 1900 : -1900
        // Solves height = middle + 0.3 × east + 0.4 × north for east. A mark of 500 m on the
        // plane, whose middle is at 2,000 m, gives (500 − 2000 + 760) / 0.3 at north −1900, which
        // is about 2,467 m west.
        const east = (height - middle - 0.4 * north) / 0.3
        const colour = colourAt(world.cell(east, north)).slice(0, 3)
        expectNear(colour, n ? stops.slice(-3) : stops.slice(0, 3), 5)
      }
      // lay() does not set the sun, so it is put back here for the tests that come after.
      enter('sunEl', '45')
    },
  )

  test('is seen as far as ridges, the radius and the height of the target let it', async () => {
    await lay('ridge')
    enter('baseMode', 'none')
    key('o')
    press(at([-1500, 0]))
    const seen = (radius: number, target: number) => {
      enter('vsRadius', String(radius))
      enter('vsTgtH', String(target))
      // From the eye at 1,500 m west these lie 1,200, 1,200, 2,200, 3,000 and 1,900 m away. A
      // radius of 30 cells is 1,500 m, so it reaches just the first two.
      const places: Place[] = [[-2700, 0], [-300, 0], [700, 0], [1500, 0], [-1500, 1900]] // biome-ignore format: pairs
      return places.map((place) => {
        // The base is off, so a pixel without cover lies outside the radius. Within it, green that
        // exceeds red by more than 40 means seen. The pixels are read straight after enter(), with
        // no waiting between, so the layer has to be redrawn by the time that returns.
        const [red, green, , cover] = colourAt(world.cell(...place))
        return cover ? (green > red + 40 ? 'seen' : 'hidden') : 'beyond'
      })
    }
    await idle()
    // The last two numbers of the panel are the visible and the hidden share in percent; together
    // they must make 100 to within half a percent.
    const shares = () => figures($('vsStat').textContent).slice(-2)
    expect(seen(200, 2)).toEqual(['seen', 'seen', 'hidden', 'hidden', 'seen'])
    const [visible, hidden] = shares()
    expect([hidden > 20, visible + hidden]).toEqual([true, expect.closeTo(100, 0)])
    expect(seen(30, 2)).toEqual(['seen', 'seen', 'beyond', 'beyond', 'beyond'])
    expect([shares()[0] > 95, shares()[1] < 5]).toEqual([true, true])
    // Cuts a fill such as rgba(r,g,b,a) at its bracket and commas and keeps the three colours, so
    // that the legend is held to the same green rule as the map.
    const [green, grey] = [...$('legendPanel').querySelectorAll('[data-leg=vs] rect')].map(
      (sample) => sample.getAttribute('fill')!.split(/[(,]/).slice(1, 4).map(Number),
    )
    expect([green[1] - green[0] > 40, grey[1] - grey[0] > 40]).toEqual([true, false])
    expect($('vsStat').textContent).toContain('观察点高程 200 m（+20 m）· 半径 1,500 m')
    // The sight line rises from 220 m over the saddle, 500 m high and 1,500 m away. At 2,200 m it
    // has reached about 631 m and at 3,000 m 780 m. A target 500 m tall on the plain at 200 m tops
    // out at 700 m, so it shows at the nearer place and not at the farther.
    expect(seen(200, 500)).toEqual(['seen', 'seen', 'seen', 'hidden', 'seen'])
    enter('vsTgtH', '2')
  })

  /** Ground, eye and line at either end; then how far the worst place is from A, its ground, and by how much it is too high. */
  const SIGHTS: [from: Place, to: Place, told: string, known: number[]][] = [
    [[0, 1500], [0, -1500], '通视', [800, 20, 820, 800, 2, 802]],
    [[-1000, 0], [2000, 0], '不通视', [200, 20, 220, 200, 2, 202, 1000, 500, 286]],
    [[-1500, 900], [0, 900], '通视', [200, 20, 220, 800, 2, 802]],
  ]

  test('lines of sight end at what stands in their way', async () => {
    await lay('ridge')
    for (const [from, to, told, known] of SIGHTS) {
      // Clears the line of the round before, so that the verdict read below belongs to the new
      // one.
      S.losLine = undefined
      key('k')
      // The middle point is only passed on the way; the line is told by its two ends.
      drag([at(from), at([(from[0] + to[0]) / 2, 100]), at(to)])
      expect($('losVerdictTxt').textContent).toMatch(new RegExp(`^${told} `))
      // In the blocked case the line falls from 220 to 202 m over 3,000 m. After 1,000 m it is at
      // 214 m, where the ground is at 500 m, which makes it 286 m too high.
      expectNear(figures($('losDetail').textContent), known, 6)
      const letters = [...$('gScreen').querySelectorAll('text')]
      const letter = boxAround(letters.filter(({ textContent }) => textContent === 'B'))
      expectNear(letter.slice(0, 2), [at(to).x, at(to).y], 30)
      const fact = told === '通视' ? '两点之间通视良好' : '两点之间被地形遮挡'
      // The panel, the facts for the tutor and the tutor's own answer have to agree on the
      // verdict, each in its own words.
      expect(Object.fromEntries(facts()).通视).toBe(fact)
      const answer = plainAnswer(localAnswer('从甲地能看见乙地吗'))
      expect(answer).toContain(told === '通视' ? '那条线：看得见' : '那条线：被地形挡住')
      press('losClose')
    }
  })

  /**
   * Kilometres, heights of the ends and how far apart they are; the highest and the lowest place, each with its
   * way from the start; metres up and down, the mean slope, and the steepest one in percent and degrees.
   */
  const PROFILES: [land: keyof typeof lands, from: Place, to: Place, known: number[]][] = [
    [
      'valley',
      [0, 1200],
      [0, -300],
      [1.5, 1000, 550, -450, 1000, 0, 400, 1.2, 150, 600, 26.6, 50, 26.6],
    ],
    [
      'ridge',
      [-1200, 600],
      [600, 600],
      [1.8, 200, 500, 300, 800, 1.2, 200, 0, 600, 300, 26.6, 50, 26.6],
    ],
  ]

  test('profiles tell its heights, and the place in the chart is shown on the map', async () => {
    for (const [land, from, to, known] of PROFILES) {
      await lay(land)
      key('f')
      drag([at(from), at([to[0] / 2, 0]), at(to)])
      const told = figures($('pfStats').textContent)
      // The last figure of the panel is not among the known ones and is dropped. Numbers below 50
      // must be right to within 0.5 and larger ones to within 5, because closeTo() with −1 digits
      // allows half of ten.
      expect(told.slice(0, -1)).toEqual(
        known.map((value) => expect.closeTo(value, Math.abs(value) < 50 ? 0 : -1)),
      )
    }
    const [high, low] = ['hi', 'lo'].map((end) =>
      boxAround([$('pfChart').querySelector(`circle.${end}`)!]),
    )
    // The chart still shows the ridge, the last profile of the loop. On the screen y grows
    // downwards, so the higher place has the smaller y.
    expect(high[1]).toBeLessThan(low[1])
    $('btnPfFlip').click()
    const [, start, end] = figures($('pfStats').textContent)
    const [, , , , , , , , up, down] = figures($('pfStats').textContent)
    const flipped = PROFILES.at(-1)![3]
    // Walked the other way, the ends change places and so do climb and descent: 200 to 500 m with
    // 600 up and 300 down becomes 500 to 200 m with 300 up and 600 down.
    expectNear([start, end, up, down], [flipped[2], flipped[1], flipped[9], flipped[8]], 6)

    /** The place that the chart tells where it marks the highest one. */
    const summit = () => {
      // The circle is looked up anew at every call, since zooming moves it. Moving the pointer
      // onto it makes the chart set S.pfHover, which holds the place on the map in cells.
      const { x, y, width } = $('pfChart').querySelector('circle.hi')!.getBoundingClientRect()
      const at = { clientX: x + width / 2, clientY: y, bubbles: true }
      $('pfChart').dispatchEvent(new PointerEvent('pointermove', at))
      return [S.pfHover!.x, S.pfHover!.y]
    }
    expectNear(summit(), world.cell(0, 600), 0.5)
    const { left, top, width } = $('pfChart').getBoundingClientRect()
    // Zooming about a third of the width moves the summit within the chart, so the second check
    // shows that the pointer is still turned into the right place on the map.
    const zoom = { clientX: left + width / 3, clientY: top + 50, deltaY: -100 }
    $('pfChart').dispatchEvent(
      new WheelEvent('wheel', { ...zoom, bubbles: true, cancelable: true }),
    )
    expectNear(summit(), world.cell(0, 600), 0.5)
    expect($('pfSub').textContent).toContain('横向 ×1.2')
    press('pfClose')
  })

  test('two taps tell the ground between them as a profile does', async () => {
    for (const [land, from, to, known] of PROFILES) {
      await lay(land)
      runCommand('tProfile')
      for (const end of [from, to]) press(at(end))
      // Picks from the profile's list what the facts of two taps also tell. They give the distance
      // in metres, so 1.5 km becomes 1,500.
      const [km, , , , highest, , lowest, , up, down, slope] = known
      const told = [1000 * km, highest, lowest, up, down, slope]
      expectNear(figures($('profFacts').textContent), told, 4)
      press('profClose')
    }
  })

  test('contours run at their height, every fifth is thick, and numbers stand on them', async () => {
    await lay('cone')
    const paths = [...layerG(S.layers[S.cur], 'ct')!.querySelectorAll('path')]
    const widths = paths.map((path) => Number(path.getAttribute('stroke-width')))
    // The thickest width marks the fifth lines. At intervals of 100 m these are the multiples of
    // 500 m.
    const thick = paths.filter((_, n) => widths[n] === Math.max(...widths))
    const top = world.cell(1200, 900)
    // The cone drops 1 m in every 2 m, so its 500 m line runs 1,000 m from the summit, which is 20
    // cells of 50 m.
    const corners = [cell(top[0] - 20, top[1] - 20), cell(top[0] + 20, top[1] + 20)]
    expectNear(
      boxAround(thick),
      corners.flatMap(({ x, y }) => [x, y]),
      2,
    )
    const middle = at([1200, 900])
    const away = ({ x, y }: { x: number; y: number }) => Math.hypot(x - middle.x, y - middle.y)
    for (const path of thick) {
      const toScreen = path.getScreenCTM()!
      // A box alone would also fit a square, so four points along the line are measured as well;
      // on a circle they are all equally far from the middle.
      const places = [0.2, 0.4, 0.6, 0.8].map((share) =>
        away(path.getPointAtLength(share * path.getTotalLength()).matrixTransform(toScreen)),
      )
      expectNear(places, Array(4).fill(20 * S.view.k), 1.5)
    }
    const numbers = [...$('lgCtLab').querySelectorAll('text')]
    expect(numbers.length).toBeGreaterThan(3)
    for (const number of numbers) {
      const [left, up, right, down] = boxAround([number])
      const [x, y] = [(left + right) / 2, (up + down) / 2]
      // Cells from the summit to the line with this number: 800 m gives 2 × 200 / 50 = 8.
      const radius = (2 * (1000 - Number(number.textContent))) / 50
      expectNear([away({ x, y })], [radius * S.view.k], 8)
      // They run along their line.
      const { a, b } = number.getScreenCTM()!
      // The part of the way from the summit that runs along the text. It is near zero when the
      // number follows the circle; 0.3 allows a tilt of about 17 degrees.
      const outwards = (a * (x - middle.x) + b * (y - middle.y)) / Math.hypot(a, b)
      expectNear([outwards / away({ x, y })], [0], 0.3)
    }
  })

  // The start is the phrase right before the place in the answer. It need not name what was asked,
  // since an answer about the highest point tells the lowest as well.
  const TOLD: [land: keyof typeof lands, question: string, start: string, place: Place][] = [
    ['cone', '最高点在哪里', '最高点在', [1200, 900]],
    ['plane', '最高点在哪里', '最低点在', [-3000, -2000]],
    ['valley', '河流会往哪里流', '最低的地方在', [-3000, 0]],
    ['step', '哪里最陡', '最陡的地方在', [-2000, -1400]],
    ['plane', '这是什么地形', '最高处在', [2900, 1900]],
    ['plane', '这是什么地形', '最低处在', [-2900, -1900]],
  ]

  test('a place has the height and the coordinates of its cell', async () => {
    await lay('cone')
    const [x, y] = world.cell(1200, 900)
    // Zooms in on the summit, so that a press cannot miss its cell by a pixel.
    Object.assign(S.view, { x, y, k: 9 })
    redraw()
    key('q')
    press(cell(x + 0.6, y + 0.6))
    expect($('ptElev').textContent).toBe('1,000.0 m')
    const degrees = figures(world.name(1200, 900))
    // 0.0002 degrees is about 22 m of latitude, less than half a cell, so the coordinates of a
    // neighbouring cell would not pass.
    expectNear(
      ['ptLon', 'ptLat'].map((id) => figures($(id).textContent)[0]),
      degrees,
      0.0002,
    )
    press('ptClose')
    setTool('mark')
    press(at([1200, 900]))
    expect(S.elevMarks.map(({ e }) => e)).toEqual([1000])
  })

  test('the tutor says where things lie', async () => {
    for (const [land, question, start, place] of TOLD) {
      await lay(land)
      const name = world.name(...place)
      // For the steepest place and the landform, only the name before the bracket is compared, not
      // the details inside it.
      const told = /陡|地形/.test(question) ? name.split('（')[0] : name
      expect(plainAnswer(localAnswer(question))).toContain(start + told)
    }
  })

  test('the steepest place of a frame lies in it', async () => {
    await lay('ridge')
    key('b')
    drag([at([100, -1500]), at([200, -1000]), at([400, -900])])
    // The middle of the frame on the eastern flank stands for all of it.
    const [part] = world.name(250, -1200).split('（')
    const answer = plainAnswer(localAnswer('我框的这块哪里最陡'))
    expect(answer).toContain(`框选区域最陡的地方在${part}`)
    // This frame lies on level ground far from the step, so the tutor has to say that nothing
    // there is steeper instead of naming a place.
    await lay('step')
    key('b')
    drag([at([0, 0]), at([500, 500]), at([1500, 1200])])
    expect(plainAnswer(localAnswer('我框的这块哪里最陡'))).toBe('框选区域是平的，没有哪里更陡。')
  })

  test('a frame has the size and the heights of its ground', async () => {
    await lay('plane')
    key('b')
    drag([at([-1000, -500]), at([0, 0]), at([800, 700])])
    const inPanel = figures($('boxStat').textContent).slice(0, 3)
    // The frame is 1.8 km by 1.2 km, or 2.16 km². world.way() turns these sides with the ground,
    // and a turn may make them negative.
    expectNear(inPanel, [...world.way(1.8, 1.2).map(Math.abs), 2.16], 0.06)
    const texts = Object.fromEntries(facts())
    const { xll, yll, xur, yur } = world.dem
    const edges = [xll, xur, yll, yur].map((degrees) => Number(degrees!.toFixed(4)))
    expect(figures(texts.四至)).toEqual(edges)
    // A frame is set at this point, yet asking for the terrain must give the edges of the whole of
    // it.
    expect(queryBox('terrain')).toEqual({ w: xll, s: yll, e: xur, n: yur })
    expect(figures(texts.框选范围)).toEqual(inPanel.slice(0, 2))
    // By 2000 + 0.3 × east + 0.4 × north the south-western corner is at 2000 − 300 − 200 = 1,500 m
    // and the north-eastern at 2000 + 240 + 280 = 2,520 m.
    expect(texts.框区高程).toBe('最低 1,500 m，最高 2,520 m，平均 2,010 m，相对高差 1,020 m')
    expect(texts.框区坡度).toContain('平均 26.6°，最陡 27°')
    // The same question is asked twice; only the words about the frame decide whether the whole
    // map or the framed piece is meant.
    const answers = ['最高点在哪里', '我框的这块最高点在哪里'].map((question) =>
      plainAnswer(localAnswer(question)),
    )
    expect(answers).toEqual([
      expect.stringContaining('本图最高 3,700 m，最低 300 m'),
      expect.stringContaining('框选区域最高 2,520 m，最低 1,500 m'),
    ])
  })

  /** An area from 1 km west and 500 m south of the middle to 800 m east and 700 m north, and what is highest there. */
  const CUTS: [name: string, corners: Place[], top: number][] = [
    ['a frame', [[-1000, -500], [800, -500], [800, 700], [-1000, 700]], 2520], // biome-ignore format: pairs
    ['its south-western half', [[-1000, -500], [800, -500], [-1000, 700]], 2090], // biome-ignore format: pairs
  ]

  test('what is cut out of it is told with its size, place and heights', async () => {
    for (const [name, corners, top] of CUTS) {
      await lay('plane')
      const ring = corners.map((corner) => world.lonLat(...corner))
      // The frame is cut by hand with the button. The triangle cannot be drawn as a frame, so its
      // ring is cut directly and the result loaded as new terrain.
      if (corners.length === 4) {
        key('b')
        drag([at(corners[0]), at([0, 0]), at(corners[2])])
        $('btnCrop').click()
        await idle()
      } else await load(clipDEMByRings(world.dem, [ring], name).dem)
      const [lons, lats] = [0, 1].map((axis) => ring.map((corner) => corner[axis]))
      const lists = document.querySelectorAll('#demInfo, #terrainStat')
      const told = [...lists].flatMap((list) =>
        [...list.querySelectorAll('dt')].map((term) => [
          term.textContent,
          figures(term.nextElementSibling!.textContent),
        ]),
      )
      const { 覆盖范围: size, 经度, 纬度, ...others } = Object.fromEntries(told)
      expectNear(size, world.way(1.8, 1.2).map(Math.abs), 0.11)
      expectNear([...经度, ...纬度], [...ends(lons), ...ends(lats)], 0.001)
      const { 最低高程: low, 最高高程: high, 相对高差: relief } = others
      expectNear([...low, ...high], [1500, top], 60)
      // Relief is compared with the heights as shown, so the three figures of the panel must fit
      // together.
      expectNear(relief, [high[0] - low[0]], 0.11)
      // The area is that of the rectangle around the piece, so it is width times height for the
      // triangle as well.
      expectNear([...others.平均坡度, ...others.图幅面积], [26.6, size[0] * size[1]], 0.2)
      const { valid, invalid } = S.dem!
      // The row for cells without a height may be absent, which counts as none.
      expect([...others.有效高程点, ...(others.无效值 ?? [0])]).toEqual([valid, invalid])
      $('btnFull').click()
      await idle()
      // After a cut by button the full view brings back the very same terrain object, not a copy.
      // The triangle was loaded in its place, so this cannot hold there.
      if (corners.length === 4) expect(S.dem).toBe(world.dem)
    }
  })

  test('its figures are told to the class', async () => {
    await lay('cone')
    runCommand('tStats')
    expectNear(figures($('statsFacts').textContent).slice(0, 2), [1000, 200], 0)
    const shares = [...$('statsShares').textContent.matchAll(/(\d+)%/g)].map(([, share]) => share)
    // Level land around steep slopes, and little between them.
    expectNear(shares.map(Number), [69, 3, 28], 2)
    const [, flat] = plainAnswer(localAnswer('这片地形适合发展什么？')).split(
      '坡度小于 5° 的地面占',
    )
    expectNear(figures(flat).slice(0, 1), [69], 2)
    const [low, high] = figures($('ctStat').textContent.split('高程范围')[1])
    // The tolerance is one contour interval.
    expectNear([low, high], [200, 1000], 100)
    press('statsClose')
  })

  /** What stands in a frame of so many metres around a place. */
  const FRAMES: [land: keyof typeof lands, place: Place, metres: number, told: RegExp][] = [
    [
      'cone',
      [1200, 900],
      1000,
      /山地（中山）.*山顶.*周围最高 1,000 m.*局部高点 1 个、低点 0 个；中间比四周高 1\d\d m/,
    ],
    ['valley', [-500, 0], 1500, /山谷.*周围最高 1,500 m.*中间比四周低 \d+ m/],
    ['cone', [0, 0], 3500, /山地/],
    ['ridge', [0, 0], 1000, /鞍部/],
    ['ridge', [0, 1200], 900, /山脊.*中间比四周高/],
  ]

  test('a framed piece is told by its form', async () => {
    for (const [land, [east, north], metres, told] of FRAMES) {
      await lay(land)
      const half = metres / 2
      // Drops the frame of the round before, so that the drag draws a new one.
      S.boxSel = undefined
      key('b')
      drag([at([east - half, north - half]), at([east, north]), at([east + half, north + half])])
      const texts = Object.fromEntries(regionText()!.items)
      expect(texts.框区判读 + texts.框区形态).toMatch(told)
      const shares = [...texts.框区坡度.matchAll(/(\d+)%/g)].map(([, share]) => Number(share))
      // The first three shares divide the whole frame between them; rounding may put their sum off
      // by one.
      expectNear([shares[0] + shares[1] + shares[2]], [100], 1)
    }
  })

  // Answers to the questions after the first, in their order. The 100 m is the interval that lay()
  // sets.
  const ANSWERS: [land: keyof typeof lands, answers: string[]][] = [
    ['plane', ['> 25°（很陡）', '山地', '100 m', '密 → 坡陡']],
    ['cone', ['5° ~ 15°（缓坡）', '山地', '100 m']],
  ]

  test('the right answers of the quiz are right', async () => {
    for (const [land, answers] of ANSWERS) {
      await lay(land)
      const [height, ...others] = quizGen()
      const { x, y } = height.at!
      // The quiz picks the place of its first question itself, so the right height is looked up in
      // the terrain and written as the options are, with a comma for thousands.
      const metres = Math.round(world.dem.get(x, y)).toLocaleString('zh-CN')
      const right = [height, ...others].map(({ opts, ans }) => opts[ans])
      expect(right).toEqual([`${metres} m`, ...answers])
    }
  })
})
