/*
 * Runs the workflows against one opened workbench: applying presets and own workflows, restoring,
 * editing, and turning sentences or AI answers into plans. The tests share the page and what is
 * kept in the browser, so those that apply a workflow end with everything shown again. Visibility
 * is judged by the `hidden` attribute on an element or on anything around it, which is how
 * trimming takes parts away.
 */
import { beforeAll, expect, test } from 'vitest'
import { openWorkbench, press } from '../../../test/workbench'
import { $ } from '../../core/markup/element'
import { S } from '../../core/state/state'
import { isFolded } from '../../core/windows/sides'
import { reveal } from '../../mapview/reveal'
import { currentWorkflow, wfApply, wfRestore } from './apply'
import { wfOpenEditor } from './editor'
import { wfLocalPlan, wfParsePlan } from './plan'
import { WF_PRESETS, wfCustoms, wfSaveCustoms } from './workflows'

beforeAll(openWorkbench)

const shown = (selector: string) =>
  [...document.querySelectorAll<HTMLElement>(selector)].filter((part) => !part.closest('[hidden]'))

/** Tabs and groups without anything to press. */
function empty() {
  const parts = shown('.rb-grp, .pt-tab[data-tab]:not(.unselected)')
  return parts.filter((part) => {
    // A tab has its controls elsewhere, in the pane of the same name; a group holds its own.
    const body = part.matches('.pt-tab')
      ? document.querySelector(`.rb-pane[data-pane="${part.dataset.tab}"]`)!
      : part
    const controls = [...body.querySelectorAll('button, input, select')]
    return !controls.some((control) => !control.closest('[hidden]'))
  })
}

test('each workflow leaves no empty place, one press brings everything back', () => {
  // Counted before the first workflow is applied, as the measure for the restored screen at the
  // end.
  const before = shown('button').length
  for (const { id } of WF_PRESETS) {
    wfApply(id)
    expect(empty().map((part) => part.outerHTML.slice(0, 80))).toEqual([])
    expect($('wfCur').textContent).toBe(currentWorkflow().name)
    expect($('wfEntry').matches('.on')).toBe(id !== 'all')
  }
  press('wfEntry')
  const chosen = [...document.querySelectorAll('.menu [aria-checked=true], .menu .on')]
  // The loop ended with the last preset, `carto`, so that entry alone must be marked. The pattern
  // is open at its end because the entry's text may go on after the name.
  expect(chosen.map((entry) => entry.textContent)).toEqual([expect.stringMatching('^地图制图')])
  press('wfEntry')
  expect(shown('[data-act="tBox"]')).toEqual([])
  press('wfEntry')
  // The last entry applies `all`, which also has to bring back `tBox`, a command that `carto`
  // leaves out.
  press([...document.querySelectorAll('.menu button')].at(-1)!)
  expect(shown('button').length).toBe(before)
})

test('all views are there in every workflow', () => {
  for (const { id } of WF_PRESETS) {
    wfApply(id, { silent: true })
    for (const view of ['3d', 'map', '2d']) {
      press($('viewSwitch').querySelector(`[data-view="${view}"]`)!)
      expect([id, S.shown]).toEqual([id, view])
    }
  }
  wfApply('all')
})

test('the right column folds when nothing of it is kept', () => {
  const keeps = ['lyr', 'export'].map((id) => {
    // Saved before it is applied, because a workflow is looked up by its id among the presets and
    // the kept ones. `lyr` keeps a section in the right column; `export` keeps none there, so the
    // column folds.
    wfSaveCustoms([{ id: 'c1', name: '课', view: 'auto', mods: [id], d: '' }])
    wfApply('c1')
    return !isFolded('right')
  })
  expect(keeps).toEqual([true, false])
  // The next tests expect no own workflows left behind; one of them takes the first in the list as
  // its own.
  wfSaveCustoms([])
  wfApply('all')
  expect(isFolded('right')).toBe(false)
})

test("a lesson's workflow is a guest, and a guide brings back what it shows", () => {
  wfApply('contour')
  // Applied with these options, `carto` doesn't replace `contour` as the one that `wfRestore`
  // returns to. It lacks `stPf`, so `tPf` is hidden until `reveal` asks for it.
  wfApply('carto', { silent: true, noView: true })
  expect(shown('[data-act="tPf"]')).toEqual([])
  reveal(document.querySelector('#pptRibbon [data-act="tPf"]')!)
  expect(shown('#pptRibbon [data-act="tPf"]')).toHaveLength(1)
  wfRestore()
  expect(currentWorkflow().id).toBe('contour')
  wfApply('all')
})

test('a sentence becomes a workflow of its own, which can be changed and deleted', async () => {
  wfOpenEditor()
  $<HTMLTextAreaElement>('wfeAsk').value = $<HTMLTextAreaElement>('wfeAsk').placeholder
  press('wfeAiGo')
  await expect.poll(() => $('wfeAiStat').textContent).toContain('已勾选 10')
  expect($('wfeAiGo').textContent).toBe('让 AI 生成模块方案')
  press('wfeSave')
  const [{ id, name, view, mods }] = wfCustoms()
  expect([name, view]).toEqual(['等高线判读', '3d'])
  // The six basic modules plus `d3`, `stPf`, `stMark` and `dem` make the ten in the status text.
  // They are saved in the order of `WF_MODS`, not in that of the plan.
  expect(mods).toEqual(['src', 'ct', 'd3', 'tools', 'stPf', 'stMark', 'lyr', 'dem', 'ai', 'aitop'])
  expect(currentWorkflow().id).toBe(id)
  wfOpenEditor(id)
  press('wfeDel')
  expect([wfCustoms(), currentWorkflow().id]).toEqual([[], 'all'])
})

test('plans of an AI are read with words around them, and without what nobody knows', () => {
  const fence = '```'
  // The view is none of the known ones and becomes `auto`, `x` is dropped as unknown, and the
  // repeated `ct` counts once.
  const answer = `好的：${fence}json\n{"name":"课","view":"三维","mods":["ct","x","ct"],"why":"少"}\n${fence}`
  expect(wfParsePlan(answer)).toEqual({ name: '课', view: 'auto', mods: ['ct'], why: '少' })
  // The first two leave nothing to parse and throw inside the parser; the others parse, but hold
  // no list with a known module.
  for (const bad of ['', '{', '{"mods":["x"]}', '{"mods":"ct"}']) {
    expect(wfParsePlan(bad)).toBeUndefined()
  }
})

// The first sentence also contains "用地" by the accident of neighbouring words, yet "通视" stands
// earlier among the names and wins. The last one matches no rule and gets the basic modules.
test.each([
  ['用地图讲通视', '通视与选址', '2d', 'stLos', 'stPf'],
  ['在三维沙盘上看剖面', '剖面分析', '3d', 'stPf', 'stLand'],
  ['学生出图，要有比例尺', '地图制图', 'map', 'export', 'd3'],
  ['随便看看', '自定义工作流', '2d', 'lyr', 'export'],
])('"%s" asks for a workflow', (sentence, name, view, needed, other) => {
  const plan = wfLocalPlan(sentence)
  expect([plan.name, plan.view]).toEqual([name, view])
  expect([needed, other].map((id) => plan.mods.includes(id))).toEqual([true, false])
})
