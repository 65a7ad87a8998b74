import { typedTitle } from '../../cartography/around/settings'
import { operation } from '../../core/joints/operation'
import { h } from '../../core/markup/element'
import { type Area, areasOf, type PageSize } from '../../core/windows/in-sight'
import { reason, toast } from '../../core/windows/messages'
import { isPicturing, picturePages } from '../../lesson/pictures/picture-pages'
import { LESSON, type Page, slideOf } from '../../lesson/records/state'
import {
  FOOT,
  handoutPage,
  printPage,
  printWindow,
  putPage,
  SHEET_H,
  type Sheet,
  sheetOf,
} from './print-page'

/** Width of a page's picture in pixels: 270 to an inch of the sheet. */
const WIDTH = 3200
const QUALITY = 0.92

/** Height of the captions of a handout in millimetres. */
const CAPTION = 7
let hasCaptions = false

/**
 * Millimetres that a caption keeps from the lower edge of the sheet: it stands above the last line of its
 * page.
 */
function footNow(): number {
  const [line] = areasOf('last line', { W: SHEET_H, H: SHEET_H })
  return Math.max(FOOT, line ? SHEET_H - line.top : 0)
}

/** The room that the caption below a page takes in its picture, with what is under it. */
export function captionPlace({ W, H }: PageSize): Area[] {
  const top = H - ((footNow() + CAPTION) * H) / SHEET_H
  return hasCaptions && isPicturing() ? [{ left: 0, right: W, top, bottom: H }] : []
}

const captionOf = (page: Page) => page.title || `第 ${LESSON.slides.indexOf(page) + 1} 页`

/** What the lesson is called; empty while it has no name. */
export const lessonName = operation(() => '')

function handoutTitle(): string {
  const title = lessonName().trim() || typedTitle().trim() || '课堂'
  return `${title}（${new Date().toLocaleDateString('zh-CN')}）`
}

const addressOf = (picture: HTMLCanvasElement) =>
  new Promise<string>((resolve, reject) => {
    const take = (file: Blob | null) =>
      file ? resolve(URL.createObjectURL(file)) : reject(new Error('图片太大，内存放不下'))
    picture.toBlob(take, 'image/jpeg', QUALITY)
  })

/** Fresh pictures of pages. Nothing when the user cancelled. */
async function takeSheets(pages: Page[]): Promise<Sheet[] | undefined> {
  const sheets: Promise<Sheet>[] = []
  const lacking: string[] = []
  const isDone = await picturePages(pages, WIDTH, (canvas, page, isWhole) => {
    const caption = captionOf(page)
    if (!isWhole) lacking.push(`「${caption}」`)
    const foot = footNow()
    sheets.push(addressOf(canvas).then((picture) => ({ picture, caption, foot })))
  })
  const taken = await Promise.all(sheets)
  if (isDone && lacking.length) toast(`${lacking.join('')}的地图没有全部加载出来`, 5000, true)
  if (isDone) return taken
  for (const { picture } of taken) URL.revokeObjectURL(picture)
  return undefined
}

function mayPicture(): boolean {
  if (isPicturing()) toast('正在生成打印/导出页面，请稍候再试', 2400)
  return !isPicturing()
}

/**
 * Its own window, not a tab: behind a tab the program would draw no pages. It is wider than a sheet.
 */
function openWindow(): Window | null {
  const popup = window.open('', '', 'popup,width=1180,height=820')
  if (!popup || popup.closed) return null
  putPage(popup, printPage('正在生成…', [h('p', {}, '正在生成高清页面，请稍候…')]))
  return popup
}

/** Puts the whole lesson into a window from which it is printed, or saved as PDF. */
export async function exportPDF() {
  if (!LESSON.slides.length) return toast('还没有课堂页：先做几页再导出', 2800)
  if (!mayPicture()) return
  const popup = openWindow()
  if (!popup) return toast('浏览器拦截了弹窗，请允许后重试', 3000, true)
  const title = handoutTitle()
  try {
    hasCaptions = true
    const sheets = await takeSheets(LESSON.slides).finally(() => {
      hasCaptions = false
    })
    if (!sheets || popup.closed) return popup.close()
    const page = handoutPage(
      title,
      sheets,
      () => popup.print(),
      () => popup.close(),
    )
    putPage(popup, page)
    popup.addEventListener('keydown', ({ key }) => key === 'Escape' && popup.close())
    await printWindow(popup)
  } catch (error) {
    popup.close()
    toast(`导出失败：${reason(error)}`, 3000, true)
  }
}

/** The print dialog holds its page as long as it is open; so long a frame is kept, in ms. */
const FRAME_TIME = 90_000

/** Prints the page on the stage. */
export async function printActivePage() {
  const page = slideOf()
  if (!page || !mayPicture()) return
  try {
    const sheets = await takeSheets([page])
    if (!sheets) return
    const frame = h('iframe', { title: '打印这一页', class: 'print-frame' })
    document.body.append(frame)
    setTimeout(() => frame.remove(), FRAME_TIME)
    putPage(
      frame.contentWindow!,
      printPage(
        '打印这一页',
        sheets.map((sheet) => sheetOf(sheet)),
      ),
    )
    await printWindow(frame.contentWindow!)
  } catch (error) {
    toast(`打印失败：${reason(error)}`, 3000, true)
  }
}

/** The markup of a handout, for callers from outside. */
export function pdfHTML(title: string, pictures: string[], captions: string[]): string {
  const sheets = captions.map((caption, index) => ({ picture: pictures[index], caption }))
  return `<!DOCTYPE html>${handoutPage(title, sheets).outerHTML}`
}
