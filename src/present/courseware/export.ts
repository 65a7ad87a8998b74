import { pause } from '../../core/basics/timing'
import { reason, toast } from '../../core/windows/messages'
import { type Busy, hideLoading, PAINT_MS, showLoading } from '../../core/work/busy'
import { safeFileName, savedAs } from '../../core/work/files'
import { commitTextInput } from '../../mapview/tools/text-input'
import { leftHere } from '../../project/files/left-here'
import { type FileKind, saveTextAs } from '../../project/files/write-file'
import { hasWork } from '../../project/workspace/changes'
import { isBound, projName } from '../../project/workspace/current'
import { takeWorkspace } from '../../project/workspace/snapshot'
import { coursewareText } from './document-text'

const MEDIA_TYPE = 'text/html'

const COURSEWARE: FileKind = {
  extension: '.html',
  mediaType: MEDIA_TYPE,
  types: [{ description: 'HTML 课件', accept: { [MEDIA_TYPE]: ['.html'] } }],
  byHost: () => ({
    choose: window.Tolvane?.chooseLessonPlace,
    saveWhole: window.Tolvane?.saveTextFile,
  }),
}

const deckName = () => safeFileName(projName.trim()) || 'Tolvane 课件'

let isRunning = false

/** The text of the file, whose letters are counted as they are written. */
function* counted(count: (letters: number) => void) {
  for (const piece of coursewareText(takeWorkspace(deckName()))) {
    count(piece.length)
    yield piece
  }
}

/** What follows the size of the file: how it is used, or what it lacks. */
function aboutFile(): string {
  const left = leftHere()
  return left ? `${left}只在这台电脑上，没有装进去` : '双击打开，地图照样能拖动'
}

/** Saves the lesson as one file that any browser opens, with live maps. */
export async function exportDeck() {
  if (isRunning) return
  commitTextInput()
  if (!hasWork()) {
    toast('当前没有可导出的内容（先建一页课件试试）', 3200)
    return
  }
  isRunning = true
  let busy: Busy | undefined
  let letters = 0
  const pack = async () => {
    busy = showLoading('正在打包课件（含地图数据，稍等）…')
    await pause(PAINT_MS)
    return counted((more) => {
      letters += more
    })
  }
  try {
    const file = await saveTextAs(COURSEWARE, deckName(), pack)
    if (!file) return
    const size = (letters / 2 ** 20).toFixed(1)
    toast(`可交互课件${savedAs(isBound(file))}（${size} MB）：${aboutFile()}`, 7000)
  } catch (error) {
    toast(`打包失败：${reason(error)}`, 3600, true)
  } finally {
    if (busy) hideLoading(busy)
    isRunning = false
  }
}

/** The text of the courseware, for callers from outside; empty when there is none. */
export function deckPreview(): string {
  try {
    return [...coursewareText(takeWorkspace(deckName()))].join('')
  } catch (error) {
    console.error('The courseware was not put together', error)
    return ''
  }
}
