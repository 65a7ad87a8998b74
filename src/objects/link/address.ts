import { halfWidth } from '../../core/basics/full-width'
import { openOutside } from '../../core/outside/open-outside'
import { toast } from '../../core/windows/messages'
import { pageInLink } from '../../lesson/deck/page-links'
import { lessonApply } from '../../lesson/deck/pages'
import { LESSON } from '../../lesson/records/state'

/** A server with its port, which looks like a scheme: "map.school.cn:8080". */
const SERVER = /^(?!tel:)[\w.-]+:\d{1,5}(?:[/?#]|$)/i
const SCHEME = /^[a-z][a-z\d+.-]*:/i
const FOLLOWED = /^(https?|mailto|tel):/i

/** Whether a press in class would follow it. */
export const isFollowed = (link: string) => link.startsWith('#') || FOLLOWED.test(link)

/** The whole address of what was typed; pages of the deck are "#3". */
export function wholeLink(typed: string): string {
  const link = typed.trim()
  const page = halfWidth(link)
  if (/^#\d+$/.test(page)) return page
  if (!link || link.startsWith('#')) return link
  return SCHEME.test(link) && !SERVER.test(link) ? link : `https://${link}`
}

function turnTo(page: number) {
  if (!LESSON.slides.length) return
  if (LESSON.slides[page - 1]) lessonApply(page - 1)
  else toast(`没有第 ${page} 页`, 2400, true)
}

/** Turns to a page of the deck, or opens an address outside the program. */
export function followLink(link: string) {
  const page = pageInLink(link)
  if (page !== undefined) return turnTo(page)
  const address = wholeLink(link.replace(/^\s*#/, ''))
  if (FOLLOWED.test(address)) openOutside(address)
  else if (address) toast(`这个链接协议不安全，已拦截：${address.slice(0, 40)}`, 2600, true)
}
