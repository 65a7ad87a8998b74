import { deb, pause } from '../../core/basics/timing'
import { on } from '../../core/joints/announce'
import { h } from '../../core/markup/element'
import { LESSON } from '../records/state'
import { isLargePhoto, smallPhoto, THUMB_W } from './light-photos'

/** How long a page is still before the photos beside it are read, and how long the page has between two of them. */
const STILL = 500
const REST = 100

/**
 * Photos of the pages beside the open one, by address. To read the address of a large one holds the page up for
 * longer than its turn takes; the browser knows it as long as an image here has it.
 */
let near = new Map<string, HTMLImageElement>()

const photosOf = (page: number) =>
  (LESSON.slides[page]?.deco ?? []).flatMap((object) =>
    object.type === 'img' && isLargePhoto(object.src) ? object.src : [],
  )

async function readNear() {
  const { cur } = LESSON
  const known = near
  near = new Map()
  for (const address of [cur + 1, cur - 1].flatMap(photosOf)) {
    near.set(address, known.get(address) ?? h('img', { src: address }))
    if (known.has(address)) continue
    await smallPhoto(address, THUMB_W)
    await pause(REST)
    if (LESSON.cur !== cur) return
  }
}

/** Photos of the next page, and of the one before, are ready when it is turned to. */
export function startPhotosAhead() {
  on('page', deb(readNear, STILL))
}
