import { h, setText } from '../core/markup/element'
import type { Layer } from '../core/state/state'
import { kindName } from '../geodata/features/kinds'

/** What a layer of features has in its row in place of the parts of a terrain. */
export interface FeatureSwitches {
  /** Above and below the opacity. */
  switches: HTMLElement[]
  actions: HTMLElement[]
  render(layer: Layer): void
}

const ACTS = {
  databox: '要素数据框（逐条显示）',
  autolabel: '一键自动标注',
  rellabel: '清除全部标注',
}

/** How many features of each kind there are, and how many of them are shown. */
function countKinds({ feat, itemOn }: Layer): Map<string, { all: number; shown: number }> {
  const kinds = new Map<string, { all: number; shown: number }>()
  feat?.items.forEach(({ kind }, n) => {
    const count = kinds.get(kind) ?? { all: 0, shown: 0 }
    kinds.set(kind, count)
    count.all++
    if (itemOn?.[n] !== false) count.shown++
  })
  return kinds
}

/** The switches of a layer whose features never change. */
export function featureSwitches(layer: Layer): FeatureSwitches {
  const kinds = [...countKinds(layer).keys()].map((kind) => {
    const box = h('input', { type: 'checkbox', 'data-kind': kind })
    const count = h('span', { class: 'lyr-count' })
    return { kind, box, count, label: h('label', { class: 'check' }, box, kindName(kind), count) }
  })
  const clip = h('input', { type: 'checkbox', 'data-fclip': true })
  const buttons = Object.entries(ACTS).map(([act, text]) =>
    h('button', { type: 'button', class: 'btn', 'data-row': act }, text),
  )
  const note = h(
    'p',
    { class: 'lyr-note' },
    '在线要素图层（只叠加显示）。取消勾选可做',
    h('b', {}, '路网分级显示'),
    '；要逐条挑要素，点上面的',
    h('b', {}, '要素数据框'),
    '。',
  )
  return {
    switches: [
      ...kinds.map(({ label }) => label),
      h('label', { class: 'check' }, clip, '裁剪到 DEM 范围内'),
    ],
    actions: [...buttons, note],
    render(layer) {
      const counts = countKinds(layer)
      for (const { kind, box, count } of kinds) {
        const { all, shown } = counts.get(kind)!
        box.checked = layer.kindOn?.[kind] !== false
        setText(count, shown < all ? `${shown} / ${all}` : String(all))
      }
      clip.checked = layer.featClip !== false
    },
  }
}
