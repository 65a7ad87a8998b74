/*
 * Lets the teacher make, change and delete workflows of their own in a dialog with a checkbox for
 * each module. startWorkflowEditor must run first, since it makes the boxes and the dialog that
 * wfOpenEditor fills. The boxes hold the choice until save stores it and trims the screen to it. A
 * plan, from the AI or from local rules, only fills the form, so nothing of it is stored until the
 * teacher saves.
 */
import { $, h, setText } from '../../core/markup/element'
import { type MarkedDialog, markedDialog } from '../../core/windows/marked-dialog'
import { reason, toast } from '../../core/windows/messages'
import { newId } from '../../lesson/records/objects'
import { askAI, hasKey } from '../chat/provider'
import { currentWorkflow, wfApply } from './apply'
import { WF_MODS } from './modules'
import { BASIC_MODULES, type Plan, planRequest, wfLocalPlan, wfParsePlan } from './plan'
import {
  modulesOf,
  ownNote,
  WF_PRESETS,
  type Workflow,
  wfCustoms,
  wfGet,
  wfSaveCustoms,
} from './workflows'

/** The teacher's own workflow that is edited. None: what is saved becomes a new one. */
let edited: Workflow | undefined
let dialog: MarkedDialog

const name = () => $<HTMLInputElement>('wfeName')
const view = () => $<HTMLSelectElement>('wfeView')

function tick(modules: string[]) {
  for (const input of $('wfeMods').querySelectorAll('input')) {
    input.checked = modules.includes(input.value)
  }
}

const ticked = () =>
  [...$('wfeMods').querySelectorAll<HTMLInputElement>('input:checked')].map(({ value }) => value)

function tell(text: string, isDone = false) {
  setText($('wfeAiStat'), text)
  $('wfeAiStat').classList.toggle('done', isDone)
}

/** Opens the editor for a workflow; without one, for a new one like that of the screen. */
export function wfOpenEditor(id?: string) {
  const found = wfGet(id)
  const now = currentWorkflow()
  // Only the teacher's own workflows are edited in place: for a preset this stays undefined, so
  // saving makes a new one under a new id.
  edited = wfCustoms().find((workflow) => workflow.id === found?.id)
  dialog.open()
  name().value = found && found !== WF_PRESETS[0] ? found.name : ''
  view().value = found?.view ?? 'auto'
  $<HTMLTextAreaElement>('wfeAsk').value = ''
  // Makes a plan that is still under way stale, so that it can't overwrite this form.
  attempts++
  tell('生成后会勾在上面，你还可以再改')
  tick(found ? modulesOf(found) : now.mods === '*' ? BASIC_MODULES : now.mods)
  $('wfeDel').hidden = !edited
  name().select()
}

function save() {
  const mods = ticked()
  if (!mods.length) return toast('至少勾一个模块，否则界面上什么都不剩', 3000)
  const saved: Workflow = {
    id: edited?.id ?? newId('c'),
    name: name().value.trim() || '我的工作流',
    view: view().value as Workflow['view'],
    mods,
    d: ownNote(mods),
  }
  const list = wfCustoms()
  const isNew = !list.some(({ id }) => id === saved.id)
  const changed = list.map((other) => (other.id === saved.id ? saved : other))
  const lasts = wfSaveCustoms(isNew ? [...list, saved] : changed)
  dialog.close()
  // Comes after storing, as wfApply looks the workflow up by its id and falls back to the first
  // preset for one that it can't find.
  wfApply(saved.id)
  if (!lasts) toast('浏览器不让保存：这个工作流只在这次打开期间有效', 4000, true)
}

function remove() {
  // The button is hidden unless `edited` is set, which is what the `!` relies on.
  const gone = edited!.id
  wfSaveCustoms(wfCustoms().filter(({ id }) => id !== gone))
  dialog.close()
  // Without this the screen would stay trimmed to a workflow that is gone, and the kept choice
  // would still name it.
  if (currentWorkflow().id === gone) wfApply('all')
  toast('已删除这个工作流', 2400)
}

function takePlan({ mods, name: planned, view: planView, why }: Plan) {
  tick(mods)
  // A name that the teacher has typed wins over the planned one; ticks and view are replaced.
  if (!name().value.trim()) name().value = planned
  view().value = planView
  tell(`已勾选 ${mods.length} 个模块${why && `：${why}`}`, true)
}

/** A plan of the AI where there is one, else by the words alone. The note says why. */
async function makePlan(text: string): Promise<[plan: Plan, note?: string]> {
  // Made first, as each way of failing below falls back on it.
  const local = wfLocalPlan(text)
  if (!hasKey())
    return [local, '未配置 AI 接口，已用本地规则生成（接口在主页「AI助教」→「AI 配置」里填）']
  try {
    const plan = wfParsePlan(await askAI(planRequest(text), 700))
    return plan ? [plan] : [local, 'AI 的回答没解析成模块清单，已退回本地规则']
  } catch (error) {
    return [local, `AI 调用失败（${reason(error)}），已用本地规则`]
  }
}

/**
 * Goes up with each opening and each request. A request numbered 5 is dropped when the editor is
 * opened again, which makes it 6.
 */
let attempts = 0

async function plan() {
  const text = $<HTMLTextAreaElement>('wfeAsk').value.trim()
  if (!text) return toast('先用一句话说说这节课怎么上，AI 才有依据', 3000)
  const attempt = ++attempts
  const button = $<HTMLButtonElement>('wfeAiGo')
  button.disabled = true
  setText(button, '生成中…')
  tell('正在分析这节课需要哪些模块…')
  const [made, note] = await makePlan(text)
  // Comes before the check below, so that the button is freed even when the plan is dropped.
  button.disabled = false
  setText(button, '让 AI 生成模块方案')
  // The editor may have been closed, or opened for another workflow, meanwhile.
  if (attempt !== attempts || !dialog.isOpen()) return
  takePlan(made)
  if (note) toast(note, 3200)
}

export function startWorkflowEditor() {
  for (const group of new Set(WF_MODS.map(({ g }) => g))) {
    const choices = WF_MODS.filter(({ g }) => g === group).map(({ id, n }) =>
      h('label', { class: 'check' }, h('input', { type: 'checkbox', value: id }), n),
    )
    $('wfeMods').append(h('fieldset', {}, h('legend', {}, group), ...choices))
  }
  $('wfeSave').addEventListener('click', save)
  $('wfeDel').addEventListener('click', remove)
  $('wfeAiGo').addEventListener('click', plan)
  dialog = markedDialog('wfEditor', {
    closeButton: 'wfeCancel',
    confirm: save,
    besideCancels: true,
  })
}
