/**
 * Judges the findings of the exercise by name and returns the names of those that fail. A finding
 * must be exactly true unless the table gives it a value or a test of its own, so a new yes-or-no
 * finding needs no entry, while a number or text must be entered in the table or among the
 * unjudged names. Tests get the value as a number, so a missing one becomes NaN and fails every
 * comparison.
 */
type Condition = string | number | ((value: number) => boolean)

const above = (limit: number) => (value: number) => value > limit

/** Findings that aren't a plain yes. */
const CONDITIONS: Record<string, Condition> = {
  gcjShift: above(300),
  pfChartKids: above(5),
  pfStatsLen: above(20),
  pfLineOnMap: above(0),
  pfZoomWin: (share) => share < 0.6,
  pfYExag: above(2.5),
  pfChartKidsZoom: above(5),
  losChartKids: above(5),
  losDetailLen: above(20),
  vecStrokeCount: above(0),
  lyrBadge0: '1',
  lyrRows0: 1,
  lyrBadge1: '2',
  lyrRows1: 2,
  lyrCtKids: above(0),
  lyrDelCount: 1,
  lyrDelCur: 0,
  affShift: 100,
  affScale: 1,
  fitAllK: above(0),
  fitCurK: above(0),
  lyrBCt: above(0),
  lyrBCtPaths: above(0),
  lyrBBadge: '2',
  geoCountNow: above(0),
  vecPathsAll: above(0),
  pagesNow: 2,
  activePage: 1,
  backPage: 0,
}

/** Reported for whoever reads the record, without being judged. */
const INFORMATION = [
  'pfDist',
  'pfBadge',
  'pfMove',
  'pfSize',
  'losBlocked',
  'vecScaledN',
  'lyrCountB',
  'lyrBGeoCells',
  'affAScale',
]

function holds(name: string, value: unknown): boolean {
  const wanted = CONDITIONS[name] ?? true
  // Values are compared strictly: the badge must be the text '2', while the row count must be the
  // number 2.
  return typeof wanted === 'function' ? wanted(Number(value)) : value === wanted
}

/** The findings that are not as they should be. */
export function failures(findings: Record<string, unknown>): string[] {
  return Object.keys(findings).filter(
    (name) => !INFORMATION.includes(name) && !holds(name, findings[name]),
  )
}
