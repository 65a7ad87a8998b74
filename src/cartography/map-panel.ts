import { isBeingTyped } from '../core/input/typing'
import { announce, on } from '../core/joints/announce'
import { redraw } from '../core/joints/redraw'
import { readControl, withControls } from '../core/markup/controls'
import { $, setAttr, setText } from '../core/markup/element'
import { controlsWith } from '../core/state/panel-controls'
import { S } from '../core/state/state'
import { toast } from '../core/windows/messages'
import { FRAME_CONTROLS, fitMapFrame, isFitted } from '../mapview/hand/fits'
import { autoMapTitle } from '../mapview/view/map-name'
import { drawAround, drawSheet, editSheetInSeries, onSheet } from './around/draw'
import { carryTitle, setMapTitleUser, typedTitle } from './around/settings'

/** Shows the title of the map that is current now. */
function syncTitle() {
  const field = $<HTMLInputElement>('mapTitle')
  if (!isBeingTyped(field)) field.value = typedTitle()
  setAttr(field, 'placeholder', `默认：${autoMapTitle()}`)
}

/** Chooses in the basemap options what is chosen here. */
function chooseBasemap() {
  const style = $<HTMLSelectElement>('bmStyle')
  style.value = $<HTMLSelectElement>('mapBase').value
  style.dispatchEvent(new Event('change', { bubbles: true }))
}

/** Shows the basemap as the panel says. */
function fadeBasemap() {
  const percent = Number($<HTMLInputElement>('mapBaseOp').value)
  $('bmLayer').style.opacity = String(percent / 100)
  setText($('mapBaseOpV'), `${percent}%`)
}

function syncBasemap() {
  $<HTMLSelectElement>('mapBase').value = String(readControl('bmStyle'))
  fadeBasemap()
}

function fitSheet() {
  if (!S.mapMode) return toast('请先切到「制图」视图', 2400)
  fitMapFrame()
  toast('已让图幅贴合当前画幅', 2000)
}

function followControl({ target }: Event) {
  const { id } = target as Element
  if (!S.mapMode) return
  // A map that filled its frame fills the new one. A section that the user chose stays.
  const wasFitted = FRAME_CONTROLS.includes(id) && withControls(onSheet.frame ?? {}, isFitted)
  if (wasFitted) fitMapFrame()
  else drawSheet()
}

export function startMapPanel() {
  for (const id of controlsWith('sheet')) $(id).addEventListener('input', followControl)
  const title = $<HTMLInputElement>('mapTitle')
  title.addEventListener('input', () => editSheetInSeries(() => setMapTitleUser(title.value)))
  $('mapAuthor').addEventListener('input', () => announce('edit'))
  $('mapBase').addEventListener('change', chooseBasemap)
  $('mapBaseOp').addEventListener('input', fadeBasemap)
  $('btnMapFit').addEventListener('click', fitSheet)
  on('terrain', (layer) => {
    carryTitle(layer)
    drawAround()
  })
  for (const fact of ['layers', 'terrain', 'view', 'page', 'edit'] as const) on(fact, syncTitle)
  for (const fact of ['basemap', 'layers', 'view'] as const) on(fact, syncBasemap)
  on('user', redraw)
  syncTitle()
}
