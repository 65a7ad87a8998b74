/*
 * Folds the hints of a small section, then checks which ones stay, which badge got which text, and
 * how the popover opens and closes.
 */
import { expect, test } from 'vitest'
import { finger, press } from '../../../test/workbench'
import { closeTopmost } from '../input/escape'
import { $ } from '../markup/element'
import { parseHtml } from '../markup/markup'
import { startHints } from './hints'

test('long hints become badges beside what they explain, adjacent ones a single badge', async () => {
  document.body.replaceChildren(
    parseHtml(`<section class="data-section on"><h2 class="data-head">等高线</h2>
      <p class="hint">第一段说明，写在一节的开头，超过十四个字。</p>
      <div class="row"><label for="a">等高距</label><input id="a"></div>
      <p class="hint">这一段说明<b>等高距</b>，写在它那一行的后面。</p>
      <p class="hint">短说明留在原处</p>
      <p class="hint" id="state">程序自己改写的状态行，再长也留在原处。</p>
      <p class="hint">第二段说明，写在一节的末尾，超过十四个字。</p></section>`),
  )
  startHints()
  // The first is 7 characters long, under the limit of 14; the other is longer but has an id.
  expect([...document.querySelectorAll('.hint')].map((hint) => hint.textContent)).toEqual([
    '短说明留在原处',
    '程序自己改写的状态行，再长也留在原处。',
  ])
  // The first and last hints both go to the heading and share its badge; the middle one finds the
  // label in the row before it.
  const [ofSection, ofRow, ...others] = document.querySelectorAll('.hint-q')
  expect(others).toEqual([])
  expect(ofRow.previousElementSibling?.textContent).toBe('等高距')

  press(ofSection)
  expect($('hintPop').textContent).toMatch(/^第一段.*第二段/)
  expect(closeTopmost()).toBe(true)
  expect($('hintPop').hidden).toBe(true)
  // However long a finger rests.
  finger('pointerenter', 1, ofRow)
  // This outlasts the 120 ms after which a resting mouse would open the popover.
  await new Promise((done) => setTimeout(done, 200))
  press(ofRow)
  expect($('hintPop').querySelector('b')?.textContent).toBe('等高距')
})
