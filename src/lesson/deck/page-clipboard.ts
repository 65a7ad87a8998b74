import { toast } from '../../core/windows/messages'
import { LESSON, type Page, slideOf } from '../records/state'
import { type Linked, linkAgain, linkedTo } from './page-links'
import { copySlide, insertSlide, removeSlide } from './pages'

/** The page that was cut or copied last. It can be pasted many times. */
export const pageClip: { page?: Page } = {}

/** The deck that its links are numbered by, and what led to it when it was cut. */
let origin: { pages: Page[]; linked: Linked[] } = { pages: [], linked: [] }

export function cutPage() {
  const page = slideOf()
  const from = { pages: [...LESSON.slides], linked: page ? linkedTo(page) : [] }
  if (!removeSlide()) return toast('至少留一页', 2000)
  pageClip.page = page
  origin = from
  toast('这一页已剪切，可在任意页右键「粘贴页面」', 3200)
}

export function copyPage() {
  const page = slideOf()
  if (!page) return
  pageClip.page = copySlide(page)
  origin = { pages: [...LESSON.slides], linked: [] }
  toast('已复制这一页，右键「粘贴页面」就能插到别处', 3000)
}

/** Puts a copy of the cut or copied page behind the current one. */
export function pastePage() {
  const { page } = pageClip
  if (!page) return toast('还没有剪切/复制的页面', 2400)
  if (LESSON.slides.includes(page)) {
    pageClip.page = undefined
    return toast('这一页已经在课件里了', 2200)
  }
  // A page that was cut has only moved: its own links and those to it find it again.
  const numbered = (pasted: Page) => origin.pages.map((other) => (other === page ? pasted : other))
  linkAgain(
    origin.linked,
    insertSlide(() => copySlide(page), LESSON.cur + 1, numbered),
  )
  toast(`已粘贴到第 ${LESSON.cur + 1} 页`, 2400)
}
