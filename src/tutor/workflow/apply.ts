import { keep, kept } from '../../core/basics/keep'
import { $, setText } from '../../core/markup/element'
import { toast } from '../../core/windows/messages'
import { foldSide } from '../../core/windows/sides'
import { setView } from '../../mapview/hand/tools'
import { trimTo } from './trim'
import { modulesOf, WF_PRESETS, type Workflow, wfGet } from './workflows'

const KEY = 'mireth_wf.v1'

let current = WF_PRESETS[0]

/** The workflow that the screen is trimmed to. */
export const currentWorkflow = (): Workflow => current

interface Options {
  /** Without a word, and for as long as whoever asked wants it: the teacher's choice stays kept. */
  silent?: boolean
  /** Stays in the view that is shown. */
  noView?: boolean
}

/** Trims the screen to a workflow. Ids that name none bring back everything. */
export function wfApply(id?: string | null, { silent, noView }: Options = {}) {
  current = wfGet(id) ?? WF_PRESETS[0]
  const { name, mods, view } = current
  if (!silent) {
    keep(KEY, current.id)
    foldSide('left', false)
    foldSide('right', false)
  }
  trimTo(modulesOf(current))
  if (!noView && view !== 'auto') setView(view)
  setText($('wfCur'), name)
  $('wfEntry').classList.toggle('on', current !== WF_PRESETS[0])
  if (silent) return
  const size = mods === '*' ? '全部功能' : `${mods.length} 个模块`
  toast(`工作流：${name}（${size}）　点状态栏的「${name}」可随时切换`, 3200)
}

/** Brings back the workflow that the teacher has chosen, after that of a lesson. */
export const wfRestore = () => wfApply(kept(KEY), { silent: true, noView: true })
