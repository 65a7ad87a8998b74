/*
 * Handles single parcels: drawing their rings, finding them under the pointer, selecting, naming
 * and deleting them. Corners are gathered in S.land.pend as longitude and latitude and become a
 * parcel in finish; they are turned into stage pixels only for painting and hit tests. Edits go
 * through changeLand, which makes each one undo step and saves it.
 */
import { deleteEntry } from '../../cartography/objects/hits'
import { hold } from '../../cartography/objects/moves'
import { inRing } from '../../core/basics/corners'
import type { Parcel } from '../../core/state/records'
import { S } from '../../core/state/state'
import { tip, toast } from '../../core/windows/messages'
import type { HitTest } from '../../mapview/hand/hit-tests'
import { removeSelected, selectOnMap, setTool, setView } from '../../mapview/hand/tools'
import { askForText } from '../../mapview/tools/text-input'
import { setCorner, takeBackCorner } from '../../mapview/undo/corners'
import { demToScreen, lineToView, lonLatToView, viewToLonLat } from '../../mapview/view/view'
import { isSamePlace } from '../../terrain3d/same-place'
import type { Outline } from '../outline/outlines'
import { changeLand, classOf, drawClass, noCorners, parcelsOf, shownParcels } from './land'

type Place = [x: number, y: number]

/** Corners on the globe in stage pixels. Terrain without an extent has no place for them. */
export const ringOnStage = (ring: Parcel['p']): Place[] =>
  lineToView(ring).map((place) => demToScreen(...place))

const inQuotes = (name?: string) => (name ? `「${name}」` : '')

/** Begins to draw parcels of a class; with the class that is being drawn it ends. */
export function setActive(id?: string) {
  // Pressing the pen of the active class again yields no class, which ends the drawing below.
  const type = id === S.land.active ? undefined : classOf(id)
  if (S.view3d && type) setView('2d')
  // One tool at a time: this ends what another was drawing.
  setTool('select')
  drawClass(type?.id)
  if (type) tip(`用地「${type.name}」：依次点击围出地块，双击或回车闭合，Esc 退出`, 4200)
}

function finish() {
  const { active, pend, items } = S.land
  const type = classOf(active)
  if (!type) return
  const { pts } = pend
  if (pts.length < 3) return toast('至少要 3 个点才能围成地块', 2200)
  const parcel = { id: `l${Date.now().toString(36)}`, t: type.id, p: pts, name: '' }
  // The parcel keeps the `pts` array itself, so a fresh `pend` is needed for later corners. It is
  // set before changeLand announces the change, so that no listener sees the ring both finished
  // and still being drawn. The class stays active for the next parcel.
  S.land.pend = noCorners()
  changeLand({ items: [...items, parcel] })
  toast(`已加入「${type.name}」：共 ${parcelsOf(type.id).length} 块`)
}

export const newParcel: Outline = {
  isBegun: () => !!S.land.active,
  finish,
  drop: () => void (S.land.active && drawClass()),
  dropped: '已退出绘制',
  area: {
    add({ x, y }) {
      const { pend } = S.land
      const place = viewToLonLat(x, y)
      if (!place) return toast('这份地形没有经纬度，不能在上面画用地', 2800, true)
      // Corners are kept in degrees, so the last one is brought back to view coordinates to be
      // compared with the press. A second press on the same place, as in a double press, adds no
      // corner.
      const [last] = pend.pts.slice(-1).map(([lon, lat]) => lonLatToView(lon, lat))
      if (last && isSamePlace({ x: last[0], y: last[1] }, { x, y })) return
      setCorner(pend, place)
    },
    shape() {
      const { color = '' } = classOf(S.land.active) ?? {}
      return { corners: ringOnStage(S.land.pend.pts), fill: color, opacity: 0.2, stroke: color }
    },
  },
}

/** Takes back the last corner, else the parcel that was drawn last. */
export function undoOne() {
  if (takeBackCorner(S.land.pend)) return
  const last = S.land.items.at(-1)
  if (!last) return toast('还没有画过地块', 1800)
  changeLand({ items: S.land.items.slice(0, -1) })
  toast(`已撤销一块${inQuotes(classOf(last.t)?.name)}`)
}

export function landHitAt(sx: number, sy: number): Parcel | undefined {
  // Where parcels overlap, the later one in the list is found. Those of hidden classes can't be
  // hit.
  return shownParcels().findLast(({ p }) => inRing(sx, sy, ringOnStage(p)))
}

/** Selects a parcel by its id; without one, drops the selection of a parcel. */
export function landSelect(id?: string | null) {
  // An id that no parcel has counts as none, and so also drops the selection.
  const ref = S.land.items.find((parcel) => parcel.id === id)
  if (ref) selectOnMap({ kind: 'land', ref })
  else if (S.selObj?.kind === 'land') selectOnMap()
}

export function landSelDelete() {
  if (S.selObj?.kind === 'land') removeSelected()
  else toast('先单击选中一个地块', 1800)
}

function giveName({ id }: Parcel, text: string) {
  const name = text.slice(0, 16)
  // Sought by id, because the parcel may have been replaced or deleted while the text field was
  // open. An unchanged name returns early and leaves no undo step.
  const parcel = S.land.items.find((other) => other.id === id)
  if (!parcel || parcel.name === name) return
  // The parcel is copied, not altered: undo steps hold the old object, and edits are recognised by
  // a list being a different one.
  const items = S.land.items.map((other) => (other === parcel ? { ...parcel, name } : other))
  changeLand({ items })
  toast(name ? `已命名为「${name}」` : '已清除这块地的名称')
}

function askLandName(parcel: Parcel) {
  const [x, y] = ringOnStage(parcel.p)[0]
  // The field opens left of and above the first corner: one at 300, 200 puts it at 210, 154.
  askForText(x - 90, y - 46, {
    value: parcel.name,
    placeholder: '给这块地起个名字',
    label: '地块名称',
    done: (name) => giveName(parcel, name),
    // Parcels belong to the computer: no project takes their names along.
    lend: () => () => {},
  })
}

export const landHits: HitTest = {
  kind: 'land',
  hit(sx, sy) {
    const ref = landHitAt(sx, sy)
    return ref && { kind: 'land', ref }
  },
  press: (hit, at) =>
    hold(hit, at, undefined, () => {
      const { t, name } = hit.ref as Parcel
      // With a name this reads 「农业用地」「稻田」, without one 「农业用地」地块.
      const what = inQuotes(classOf(t)?.name) + (inQuotes(name) || '地块')
      tip(`已选中${what}：按 Delete 删除，或右键菜单`, 2600)
    }),
  edit: ({ ref }) => askLandName(ref as Parcel),
  menu: () => [deleteEntry('删除该地块')],
  remove({ ref }) {
    // Compares objects, not ids. That works because keepSelected moves the selection on to the new
    // object whenever a parcel is replaced.
    changeLand({ items: S.land.items.filter((parcel) => parcel !== ref) })
    toast(`已删除地块${inQuotes(classOf((ref as Parcel).t)?.name)}`)
  },
}
