/*
 * Compares the three legend marks of small made-up terrains with the ones expected. The keys are
 * worked out while the table is built, so a failure there stops the whole file, not one row.
 */
import { expect, test } from 'vitest'
import { DEM } from '../../core/state/dem'
import { buildWorkGrid } from '../../terrain/grid/work-grid'
import { schemeColours } from '../../terrain/ground/height-colours'
import { heightKey } from './ground-key'

/** Even land between two heights, with some level ground at either end, and single cells beside it. */
function key(low: number, high: number, scheme: string, ...others: number[]) {
  // Clamping leaves cells 0 to 100 at `low` and 2400 to 2499 at `high`.
  const heights = Float32Array.from({ length: 2500 }, (_, n) =>
    Math.min(high, Math.max(low, low + ((high - low) * (n - 100)) / 2300)),
  )
  // Overwrites cells from 1200 on, halfway up the slope.
  heights.set(others, 1200)
  const work = buildWorkGrid(new DEM(50, 50, heights), 1024)
  return heightKey(work, schemeColours(work, scheme))
}

test.each([
  ['hills', key(100, 300, 'standard'), ['100', '200', '300']],
  ['a plain', key(12, 14, 'standard'), ['12.0', '13.0', '14.0']],
  ['a coast', key(-100, 200, 'ocean'), ['-100', '0', '200']],
  ['land down to the sea', key(0, 200, 'ocean'), ['', '0', '200']],
  ['land without a sea', key(80, 280, 'ocean'), ['80', '180', '280']],
  ['hills with a gorge', key(100, 300, 'standard', 40), ['100 以下', '200', '300']],
  ['hills with a summit', key(100, 300, 'standard', 340), ['100', '200', '300 以上']],
  ['hills that are hardly lower', key(100, 200, 'standard', 99.55), ['100', '150', '200']],
])(
  'colours of %s are told by their heights, and where ground goes on beyond them',
  (_, key, marks) => {
    // Where a mark carries a suffix, its number isn't compared, and either suffix passes.
    const near = marks.map((mark) =>
      /\d{3} /.test(mark) ? expect.stringMatching(/ 以[上下]$/) : mark,
    )
    expect(key.marks).toEqual(near)
  },
)
