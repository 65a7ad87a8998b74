/*
 * Saving asks for a name while the project has none, then writes under a covered window through
 * `inTurn`. If the file holds another state, the user's choice decides what becomes of both.
 */
import { tolPrompt } from '../../core/windows/dialogs'
import { pauseTextInput } from '../../mapview/tools/text-input'
import { settleSingle } from '../../mapview/undo/history'
import { projExportFile } from '../files/save-as'
import { covered, type Outcome, saveInPlace } from '../files/save-in-place'
import { projDefaultName, projFile, projName } from '../workspace/current'
import { inTurn } from '../workspace/turns'
import { openWanted } from './load'
import { settleStates } from './other-state'

async function askName(): Promise<string | null> {
  if (projName) return projName
  const preset = projDefaultName()
  const question = '给这个项目起一个名字（保存后可在「打开项目」里找到）'
  const name = await tolPrompt(question, preset, '保存项目')
  // A blank answer, such as three spaces, falls back to the preset. `null` alone means that
  // nothing shall be saved.
  return name === null ? null : name.trim() || preset
}

async function saveNamed(): Promise<Outcome> {
  const goOn = pauseTextInput()
  settleSingle()
  const name = await askName()
  goOn()
  if (name === null) return 'failed'
  return (await covered(() => saveInPlace(name))) ?? 'failed'
}

/**
 * Saves the project where it belongs, or as a new one in a file. The first time it gets a name. False
 * when it isn't there.
 */
export async function projSave(saveAs?: boolean): Promise<boolean> {
  if (saveAs) return projExportFile()
  const outcome = await inTurn(saveNamed)
  if (outcome !== 'other') return outcome === 'saved'
  const way = await settleStates()
  // `null` becomes false here. 'newer' goes on to open the file, and the answer is still false,
  // since the work on the screen wasn't saved there.
  if (way !== 'newer') return !!way
  await openWanted(projFile!)
  return false
}
