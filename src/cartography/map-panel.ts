/*
 * Ties the title field, the basemap select and the fit button to the state of the map. Input goes
 * from a control to the sheet or to the basemap options, and announced facts bring the state back
 * into the controls. When settings of the sheet change, the map is either fitted to its new frame
 * or the sheet is drawn again around it.
 */
import { chooseInPanel } from '../core/input/panels'
import { isBeingTyped } from '../core/input/typing'
import { on } from '../core/joints/announce'
import { redraw } from '../core/joints/redraw'
import { $, setAttr } from '../core/markup/element'
import { settingsNow } from '../core/state/layers'
import { isMadeOf } from '../core/state/settings'
import { S, whileSet } from '../core/state/state'
import { toast } from '../core/windows/messages'
import { fitMapFrame, isFitted, mapInnerBox } from '../mapview/hand/fits'
import { autoMapTitle } from '../mapview/view/map-name'
import { stageSize } from '../mapview/view/view'
import { drawAround, drawSheet, editSheetInSeries, onSheet } from './around/draw'
import { carryTitle, setMapTitleUser, typedTitle } from './around/settings'

/** Shows the title of the map that is current now. */
function syncTitle() {
  const field = $<HTMLInputElement>('mapTitle')
  // Text that is being typed stays as it is, or a refill would overwrite it halfway.
  if (!isBeingTyped(field)) field.value = typedTitle()
  setAttr(field, 'placeholder', `默认：${autoMapTitle()}`)
}

/** Chooses in the basemap options what is chosen here. */
function chooseBasemap() {
  chooseInPanel('bmStyle', $<HTMLSelectElement>('mapBase').value)
}

function syncBasemap() {
  // Setting the value from code fires no change event, so this doesn't run chooseBasemap in turn.
  $<HTMLSelectElement>('mapBase').value = settingsNow().bmStyle
  // The setting is in percent and CSS wants a fraction: 60 becomes 0.6.
  $('bmLayer').style.opacity = String(S.settings.mapBaseOp / 100)
}

function fitSheet() {
  if (!S.mapMode) return toast('请先切到「制图」视图', 2400)
  fitMapFrame()
  toast('已让图幅贴合当前画幅', 2000)
}

function followSettings() {
  if (!S.mapMode) return
  // A map that filled its frame fills the new one. A section that the user chose stays.
  const before = onSheet.settings ?? S.settings
  // The box is turned into a string so that two boxes compare by their numbers, not by identity.
  const frame = () => String(Object.values(mapInnerBox(...stageSize())))
  // Both must hold: the frame has other numbers than under the earlier settings, and the map was
  // fitted under those.
  if (whileSet(before, frame) !== frame() && whileSet(before, isFitted)) fitMapFrame()
  else drawSheet()
}

export function startMapPanel() {
  on('settings', (ids) => {
    if (isMadeOf(ids, 'sheet')) followSettings()
    if (isMadeOf(ids, 'basemap')) syncBasemap()
  })
  const title = $<HTMLInputElement>('mapTitle')
  title.addEventListener('input', () => editSheetInSeries(() => setMapTitleUser(title.value)))
  $('mapBase').addEventListener('change', chooseBasemap)
  $('btnMapFit').addEventListener('click', fitSheet)
  on('terrain', (layer) => {
    carryTitle(layer)
    drawAround()
  })
  for (const fact of ['layers', 'terrain', 'view', 'page', 'edit'] as const) on(fact, syncTitle)
  for (const fact of ['basemap', 'layers', 'view'] as const) on(fact, syncBasemap)
  on('user', redraw)
  // The listeners above hear of later changes, so the field is filled once here.
  syncTitle()
}
