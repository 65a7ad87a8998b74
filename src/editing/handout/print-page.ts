import { h } from '../../core/markup/element'
import { OBJECT_FONT } from '../../lesson/records/objects'
import style from './print.css?inline'

/** What is printed of a page. */
export interface Sheet {
  /** Address of its picture. */
  picture: string
  caption: string
  /** Millimetres from the foot of the sheet to its caption. */
  foot?: number
}

/** The least of them: printers leave out the edge. */
export const FOOT = 2.5

/** Height of a sheet in millimetres. */
export const SHEET_H = 166.5

/** A page for printing, one sheet to each picture, ready to be put into a window. */
export function printPage(title: string, sheets: HTMLElement[], ...before: HTMLElement[]) {
  const head = h('head', {}, h('meta', { charset: 'utf-8' }), h('title', {}, title))
  head.append(h('style', {}, style))
  const body = h('body', { style: `font-family: ${OBJECT_FONT}` }, ...before, ...sheets)
  return h('html', { lang: 'zh-CN' }, head, body)
}

export const sheetOf = ({ picture, caption, foot = FOOT }: Sheet, ...after: HTMLElement[]) =>
  h('section', { style: `--foot: ${foot}mm` }, h('img', { src: picture, alt: caption }), ...after)

/** The handout of a lesson: each page with its title, and a bar that isn't printed. */
export function handoutPage(
  title: string,
  sheets: Sheet[],
  print?: () => void,
  close?: () => void,
) {
  const pages = sheets.map((sheet, index) => {
    const place = `${title} · 第 ${index + 1} / ${sheets.length} 页`
    return sheetOf(sheet, h('footer', {}, h('b', {}, sheet.caption), h('span', {}, place)))
  })
  const advice = `共 ${sheets.length} 页 · 点「打印」后在目标打印机里选「另存为 PDF」`
  const bar = h(
    'nav',
    {},
    h('b', {}, title),
    h('span', {}, advice),
    h('button', { type: 'button', onclick: print }, '打印 / 另存为 PDF'),
    h('button', { type: 'button', onclick: close }, '关闭'),
  )
  return printPage(`${title} · 课堂讲义`, pages, bar)
}

/** Shows a page in a window that is still empty. */
export function putPage({ document: target }: Window, page: HTMLElement) {
  target.replaceChild(target.adoptNode(page), target.documentElement)
}

/** Opens the print dialog for a window, once all of its pictures are there. */
export async function printWindow(target: Window) {
  await Promise.allSettled([...target.document.images].map((picture) => picture.decode()))
  target.focus()
  target.print()
}
