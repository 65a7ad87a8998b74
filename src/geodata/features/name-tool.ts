/*
 * Lets the user name features by hand and delete those names. While the flabel tool is on, a tap
 * looks up the feature beneath it, asks for a text and passes both to addName; existing names are
 * found through nameHits. startNaming has to run once for the message that naming has ended.
 */
import { deleteEntry } from '../../cartography/objects/hits'
import { hold } from '../../cartography/objects/moves'
import { on } from '../../core/joints/announce'
import { S } from '../../core/state/state'
import { tolPrompt } from '../../core/windows/dialogs'
import { tip, toast } from '../../core/windows/messages'
import type { HitTest } from '../../mapview/hand/hit-tests'
import { type MapTool, tapTool } from '../../mapview/hand/pointer'
import { setTool } from '../../mapview/hand/tools'
import { nameAt } from './draw-names'
import { type FeatureLayer, featureLayers } from './feature-layer'
import { featureAt } from './hit-feature'
import { kindName } from './kinds'
import { addName, setNames } from './names'

/** Has the next taps name features, or ends that. */
export function toggleNaming() {
  if (S.tool === 'flabel') return setTool('mouse')
  if (!featureLayers().length) {
    return toast('请先在「在线地理数据」里拉取一份要素（或导入）', 3200)
  }
  setTool('flabel')
  const how = '点一下要标注的道路 / 河流 / 边界，然后输入名称'
  tip(`要素标注：${how}；再点一次「要素标注」或按 Esc 退出`, 4800)
}

async function nameFeatureAt(sx: number, sy: number) {
  const hit = featureAt(sx, sy)
  if (!hit) return tip('这里没有要素，靠近道路或河流再点一下', 2400)
  const { name, kind } = hit.layer.feat.items[hit.index]
  // A feature without a name is offered the name of its kind, except admin, which starts empty.
  const preset = name || (kind === 'admin' ? '' : kindName(kind))
  const text = (await tolPrompt('', preset, '标注名称'))?.trim()
  // The layer may have gone while the dialog was open, so it is looked up again. A text of blanks
  // trims to nothing and adds no name.
  if (!text || !featureLayers().includes(hit.layer)) return
  addName(hit.layer, hit.index, text, hit.place)
  toast(`已在要素上排布标注「${text}」`)
}

export const nameTool: MapTool = tapTool(({ sx, sy }) => void nameFeatureAt(sx, sy))

/** The names of features. They follow what they name, so they can't be moved. */
export const nameHits: HitTest = {
  kind: 'flabel',
  hit(sx, sy) {
    const found = nameAt(sx, sy)
    return found && { kind: 'flabel', ref: found.name, layer: found.layer }
  },
  press: (hit, at) => hold(hit, at),
  menu: () => [deleteEntry('删除该标注')],
  remove({ ref, layer }) {
    const owner = layer as FeatureLayer
    // Compares the objects themselves, so another name with the same text stays.
    setNames(
      owner,
      (owner.fLabels ?? []).filter((name) => name !== ref),
    )
    toast('已删除该要素标注')
  },
}

export function startNaming() {
  let wasNaming = false
  on('tool', () => {
    // wasNaming still holds the state before this change and is updated only afterwards. Going
    // from flabel to mouse gives the message once; the next change finds it false.
    if (wasNaming && S.tool !== 'flabel') tip('已退出要素标注', 1800)
    wasNaming = S.tool === 'flabel'
  })
}
