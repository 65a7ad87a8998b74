import { h, setText } from '../../core/markup/element'
import { isRefusal } from '../../core/outside/server-errors'
import { reason } from '../../core/windows/messages'
import { showCover } from '../panels/covers'
import type { Work } from './records'

const pathOf = ({ id }: Work) => `/contents/${id}/cover`

/** Shows the picture of a work in a `cover`; words stand in its place until it has come. */
export function fillCover(cover: HTMLElement, work: Work, none = '没有截图') {
  const [words, picture] = cover.children as unknown as [HTMLElement, HTMLImageElement]
  setText(words, '载入中…')
  picture.onerror = (event) => {
    const why = event instanceof ErrorEvent && event.error
    setText(words, why && !isRefusal(why) ? reason(why) : none)
  }
  showCover(picture, pathOf(work))
}

/** The picture of a work, which opens it on the big screen. */
export function makeCover(work: Work, open: () => void): HTMLElement {
  const title = `放大看「${work.title}」`
  const about = { type: 'button' as const, class: 'cover', title, onclick: open }
  const cover = h('button', about, h('span'), h('img', { alt: '' }))
  fillCover(cover, work)
  return cover
}
