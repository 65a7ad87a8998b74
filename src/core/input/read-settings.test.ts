/*
 * Feeds raw held values to `readSetting` on an opened workbench, since the reader clones the
 * page's controls to round, limit and check them.
 */
import { beforeAll, expect, test } from 'vitest'
import { openWorkbench } from '../../../test/workbench'
import type { SettingId } from '../state/settings'
import { readSetting } from './read-settings'

beforeAll(openWorkbench)

// Blank is tested after trimming: `ctIndex` turns ' ' into 0, its own meaning for blanks, while
// `ctWidth` falls back to its preset 1.1.
test.each<[SettingId, held: unknown, value: unknown]>([
  ['ctInterval', '50 米', 50],
  ['ctInterval', '', undefined],
  ['ctBase', '', undefined],
  ['ctIndex', ' ', 0],
  ['ctWidth', '', 1.1],
  ['ctWidth', '甲', 1.1],
  ['sunEl', '120', 90],
  ['baseOpacity', '0.78', 0.8],
  ['d3Exag', '400', 100],
  ['workRes', '700', 1024],
  ['colorScheme', 'rainbow', 'standard'],
  ['ctColor', 'red', '#5a3a1a'],
  ['ctColor', '#AA3311', '#aa3311'],
  ['mapAuthor', '2024 级', '2024 级'],
  ['ctFill', 'no', true],
])('%s reads %j as its control takes it', (id, held, value) => {
  expect(readSetting(id, held)).toBe(value)
})
