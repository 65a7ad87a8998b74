import { type Busy, hideLoading, showLoading } from '../../core/busy'
import { safeFileName } from '../../core/files'
import { reason, toast } from '../../core/messages'
import { modelsLeftOut } from '../../embeds/models/own-models'
import { commitTextInput } from '../../mapview/text-input'
import { hasWork } from '../../project/changes'
import { projName } from '../../project/current'
import { takeWorkspace } from '../../project/snapshot'
import { type FileKind, saveTextAs } from '../../project/write-file'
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

/** Long enough for the overlay to appear. */
const PAINT_MS = 30

/** The text of the file, whose letters are counted as they are written. */
function* counted(count: (letters: number) => void) {
  for (const piece of coursewareText(takeWorkspace(deckName()))) {
    count(piece.length)
    yield piece
  }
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
    await new Promise((resolve) => setTimeout(resolve, PAINT_MS))
    return counted((more) => {
      letters += more
    })
  }
  try {
    const file = await saveTextAs(COURSEWARE, deckName(), pack)
    if (!file) return
    const size = (letters / 2 ** 20).toFixed(1)
    const models = modelsLeftOut().map(({ name }) => `「${name}」`)
    const lack = '是本机的模型，不在文件里：换电脑后在它的页面上再选一次文件'
    const more = models.length ? `${models.join('')}${lack}` : '双击打开，地图照样能拖动'
    toast(`可交互课件已导出（${size} MB）：${more}`, models.length ? 9000 : 5200)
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
