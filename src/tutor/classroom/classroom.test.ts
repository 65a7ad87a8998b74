/*
 * Drives the countdown timer and the name picker by their commands and buttons in a browser page,
 * and reads the results from the text they show. The workbench is opened once, so the tests share
 * its windows and fields, and what one leaves behind meets the next. The timer test replaces the
 * clocks; the picker tests depend on chance and so compare sets and counts, not single names.
 */
import { beforeAll, expect, test, vi } from 'vitest'
import { userEvent } from 'vitest/browser'
import { doublePress, drag, enter, openWorkbench, press } from '../../../test/workbench'
import { runCommand } from '../../core/joints/commands'
import { $ } from '../../core/markup/element'
import { lessonEndTeach, lessonStartTeach } from '../../lesson/deck/modes'

const text = (id: string) => $(id).textContent

beforeAll(openWorkbench)

test('the timer goes on whatever the clock says, rings once, and keeps its time while it is closed', () => {
  vi.useFakeTimers({ toFake: ['Date', 'setInterval', 'clearInterval'] })
  const sounds = vi.spyOn(window, 'AudioContext')
  let time = 1000
  // The timer has to count by this clock. It isn't among the faked ones, so the test alone moves
  // it.
  const now = vi.spyOn(performance, 'now').mockImplementation(() => time)
  /** A window that isn't seen gets a tick once a second at most. */
  const pass = (ms: number) => {
    // The clock jumps first, so that the ticks within the next 200 ms find the whole time gone at
    // once.
    time += ms
    vi.advanceTimersByTime(200)
  }
  /** How much of the bar is left, and how pressing that is. */
  const bar = () => {
    const { style, className } = $('tTimerBar').firstElementChild as HTMLElement
    return [Math.round(Number.parseFloat(style.width)), className]
  }
  runCommand('tTimer')
  expect([text('tTimerNum'), text('tTimerTitle'), ...bar()]).toEqual(['03:00', '倒计时', 100, ''])
  press('tTimerToggle')
  // The wall clock leaps an hour ahead. A timer that went by `Date` would be at its end here.
  vi.setSystemTime(Date.now() + 3_600_000)
  pass(130_000)
  // 180 s less 130 s leaves 50 s, and 50 / 180 is 28 % of the bar.
  expect([text('tTimerNum'), ...bar()]).toEqual(['00:50', 28, 'soon'])
  runCommand('tTimer')
  // This minute passes while the window is closed, and must not be taken off the 50 s.
  pass(60_000)
  runCommand('tTimer')
  expect([text('tTimerNum'), text('tTimerToggle')]).toEqual(['00:50', '开始'])
  press('tTimerToggle')
  pass(40_000)
  expect([text('tTimerNum'), ...bar()]).toEqual(['00:10', 6, 'now'])
  // Only 10 s were left, so the end is overrun by 40 s: the display stops at zero instead of going
  // below.
  pass(50_000)
  expect([text('tTimerNum'), text('tTimerToggle')]).toEqual(['00:00', '开始'])
  expect(sounds).toHaveBeenCalledTimes(1)
  press('tTimerReset')
  const { x, y } = $('tTimerNum').getBoundingClientRect()
  drag([
    { x: x + 9, y: y + 9 },
    { x: x + 9, y: y - 16 },
  ])
  expect(text('tTimerNum')).toBe('03:20')
  press('tTimerMode')
  expect([text('tTimerTitle'), text('tTimerMode')]).toEqual(['正计时', '倒计时'])
  doublePress('tTimerPlus')
  press('tTimerToggle')
  pass(5000)
  expect(text('tTimerNum')).toBe('02:05')
  $('tTimerNum').dispatchEvent(new WheelEvent('wheel', { deltaY: -100, cancelable: true }))
  expect(text('tTimerNum')).toBe('02:15')
  $('tTimerNum').dispatchEvent(new WheelEvent('wheel', { deltaY: 100, cancelable: true }))
  expect(text('tTimerNum')).toBe('02:05')
  runCommand('tTimer')
  now.mockRestore()
  vi.useRealTimers()
})

test('in class a press on a button leaves the keys to the lesson, and takes what was typed', async () => {
  runCommand('tPicker')
  runCommand('tTimer')
  lessonStartTeach()
  let taken = 0
  const field = $('tolNames')
  // A browser fires `change` when an edited field loses the focus, so this counts whether the
  // press on the button took the focus away.
  field.addEventListener('change', () => taken++, { once: true })
  await userEvent.type(field, '王')
  await userEvent.click($('tTimerToggle'))
  expect([taken, document.activeElement, text('tTimerToggle')]).toEqual([1, document.body, '暂停'])
  await userEvent.click($('tTimerToggle'))
  lessonEndTeach()
  for (const act of ['tPicker', 'tTimer']) runCommand(act)
})

test('a pasted list counts at the next draw, and nobody is drawn twice', () => {
  runCommand('tPicker')
  // Opening draws a name at once, hence 9 of 10.
  expect(text('pickCount')).toBe('剩余 9 / 10 人')
  const roster = Array.from({ length: 45 }, (_, i) => `学生${i + 1}`)
  // Mixed separators, a line break and a trailing separator with a space must still give exactly
  // 45 names, none of them empty.
  enter('tolNames', `${roster.slice(0, 20).join('，')}\n${roster.slice(20).join('；')}、 `)
  const drawn = roster.map(() => {
    press('pickNext')
    return text('pickName')
  })
  expect(new Set(drawn)).toEqual(new Set(roster))
  press('pickNext')
  expect(text('pickName')).toBe('本轮已抽完')
  press('pickReset')
  expect(text('pickCount')).toBe('剩余 44 / 45 人')
  // One is absent and one comes late: whoever was drawn isn't drawn again.
  const first = text('pickName')!
  // Leaves out the name already drawn and one more, the absent pupil: 43 remain, and the late one
  // makes 44 draws.
  const others = roster.filter((name) => name !== first).slice(1)
  enter('tolNames', [first, ...others, '晚到'].join('、'))
  const rest = [...others, '晚到'].map(() => {
    press('pickNext')
    return text('pickName')
  })
  expect(new Set(rest)).toEqual(new Set([...others, '晚到']))
  // A single row is split at its tabs, and the space within a name stays. With a line break
  // inside, a tab belongs to the entry, so number and name count as one.
  for (const [list, count] of [
    ['王 芳\t李明\t张三\r\n', 3],
    ['01\t王 芳\n02\t李明\n', 2],
    // Two pupils of one name.
    ['王芳、王芳', 2],
  ]) {
    enter('tolNames', `${list}`)
    press('pickReset')
    expect(text('pickCount')).toBe(`剩余 ${Number(count) - 1} / ${count} 人`)
  }
})
