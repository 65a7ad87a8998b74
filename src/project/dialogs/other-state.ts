import { reason, toast } from '../../core/windows/messages'
import { projExportFile } from '../files/save-as'
import { covered, keepInLibrary, saveInPlace } from '../files/save-in-place'
import { noteDecision } from '../workspace/changes'
import { projDefaultName, projFile } from '../workspace/current'
import { inTurn } from '../workspace/turns'
import { askChoice } from './ask-choice'

/** How the work on the screen gave way to another state of it, which its file holds. */
export type Way = 'newer' | 'elsewhere' | 'replace'

const WAYS: Record<Way, string> = {
  newer: '打开文件里的',
  elsewhere: '把这里的另存到别处',
  replace: '用这里的替换',
}

const question = () =>
  `「${projFile?.label}」在别处改过：里面的内容不是这里上次保存的。打开它时，这里的改动会留在项目库里；替换它，别处的改动就没有了。`

async function go(way: Way): Promise<boolean> {
  const name = projDefaultName()
  if (way === 'elsewhere') return projExportFile()
  if (way === 'replace') return (await covered(() => saveInPlace(name, true))) === 'saved'
  await keepInLibrary(name)
  return true
}

/** Asks what shall happen to both states. `null` when nothing did. */
export async function settleStates(): Promise<Way | null> {
  const way = await askChoice('项目文件里有别的改动', question(), WAYS)
  if (way) noteDecision()
  try {
    return way && (await (way === 'elsewhere' ? go(way) : inTurn(() => go(way)))) ? way : null
  } catch (error) {
    toast(`保存失败：${reason(error)}`, 3600, true)
    return null
  }
}
