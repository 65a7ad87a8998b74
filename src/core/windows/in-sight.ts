import { $ } from '../markup/element'

/** A piece of the page as it is drawn, in its pixels. What floats over it may reach beyond its edges. */
export interface Area {
  left: number
  top: number
  right: number
  bottom: number
}

/** The page on the stage, or a picture of one, in pixels. */
export interface PageSize {
  W: number
  H: number
}

interface Thing {
  /** What it costs to hide all of it. Another window costs 1, and so does each button of its head. */
  weight: number
  /** The share of it that may be hidden. */
  spare?: number
  /** What is drawn on the map stands above it, by so many pixels. */
  space?: number
  /** Only charts make room for it. Windows that may grow would rather hide the map. */
  isForCharts?: boolean
}

/**
 * What must stay in sight, and how much that matters. Windows open where they cost least; one that the user
 * has put somewhere gives way to bars alone.
 */
export const THINGS = {
  /** Small bars with what is needed at once, such as that of a class. */
  bars: { weight: 10000, space: 8 },
  /** The place on the map that a quiz asks about. */
  question: { weight: 4 },
  /** Lines of profile and sight, and their ends, which the user may want to move. */
  lines: { weight: 4 },
  'ends of lines': { weight: 4 },
  /** Unlike a window it can't be brought to the front. */
  legend: { weight: 3 },
  /** Texts, pictures and all else that was put on the page. */
  objects: { weight: 2, isForCharts: true },
  'map title': { weight: 1 },
  'scale bar': { weight: 0.4 },
  'zoom buttons': { weight: 0.4 },
  land: { weight: 2, spare: 0.5 },
  /** The number of the page and its footer, and below pictures of a handout their captions. */
  'last line': { weight: 0.1, space: 0 },
  caption: { weight: 0, space: 0 },
} satisfies Record<string, Thing>

type ThingName = keyof typeof THINGS

/** Where each thing is on a page of this size: nowhere while it isn't shown. `start.ts` fills it. */
export const whereIs: Partial<Record<ThingName, (page: PageSize) => Area[]>> = {}

export const areasOf = (name: ThingName, page: PageSize): Area[] => whereIs[name]?.(page) ?? []

const things = Object.entries(THINGS) as [ThingName, Thing][]

/** All that is shown now, for any window. */
export const allInSight = (page: PageSize) =>
  things
    .filter(([, { isForCharts }]) => !isForCharts)
    .map(([name, thing]) => ({ ...thing, areas: areasOf(name, page) }))

/** How much all else matters beside the line of a chart. */
export const BESIDE_LINE = 0.05

/** The same for the chart of a line: a piece of that matters more than all else, and nothing but bars as much. */
export const sightOfChart = (page: PageSize) =>
  things.map(([name, thing]) => {
    const isOwn = name === 'lines' || name === 'ends of lines'
    const weight = name === 'bars' ? thing.weight : thing.weight * BESIDE_LINE
    return { ...thing, weight: isOwn ? 100 : weight, areas: areasOf(name, page) }
  })

export const moved = ({ left, top, right, bottom }: Area, dx: number, dy: number): Area => ({
  left: left + dx,
  top: top + dy,
  right: right + dx,
  bottom: bottom + dy,
})

/** Where elements are on the page of the stage. */
export function elementsOnPage(...elements: (Element | null)[]): Area[] {
  const shown = elements.filter((element) => element?.checkVisibility()) as Element[]
  if (!shown.length) return []
  const page = $('pageWrap').getBoundingClientRect()
  return shown.map((element) => moved(element.getBoundingClientRect(), -page.left, -page.top))
}

/** The place for a box that is drawn on the map: its own, or above what would lie on it there. */
export function standAbove(box: Area, page: PageSize): Area {
  const firm = things.flatMap(([name, { space }]) =>
    space === undefined ? [] : areasOf(name, page).map((area) => ({ area, space })),
  )
  firm.sort((a, b) => b.area.bottom - a.area.bottom)
  let place = box
  for (const { area, space } of firm) {
    const isBeside = place.left > area.right + space || place.right < area.left - space
    const isAway = place.top > area.bottom + space || place.bottom < area.top - space
    const above = moved(place, 0, area.top - space - place.bottom)
    if (!isBeside && !isAway && above.top >= 0) place = above
  }
  return place
}
