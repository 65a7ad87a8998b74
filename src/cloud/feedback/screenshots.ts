/*
 * Keeps up to three pictures for the feedback form as compressed data addresses in one shared
 * list. Chosen files go through `add`, which shrinks them, puts them into the list and has the
 * form drawn again; removing one takes the same way back. `startScreenshots` must run before a
 * small picture is pressed, since it makes the panel that shows it large.
 */
import closeSvg from 'lucide-static/icons/x.svg?raw'
import { $, h, setText } from '../../core/markup/element'
import { iconButton } from '../../core/markup/markup'
import { readPicture, shrink } from '../../core/markup/pictures'
import { reason } from '../../core/windows/messages'
import { onFilesChosen } from '../../core/work/files'
import { makePanel, type Panel } from '../panels/panel'

const MOST = 3
/** Letters of the longest picture that is sent. */
const LONGEST = 900 * 1024
/** Longest side in pixels and JPEG quality, tried in turn. */
const TRIES = [
  [1280, 0.72],
  [1000, 0.6],
  [760, 0.5],
]

/** Pictures that go along with the feedback, as data addresses. */
let pictures: string[] = []
let zoom: Panel

export const screenshots = () => pictures

async function compress(file: Blob): Promise<string> {
  const picture = await readPicture(file)
  // The first try that fits wins: side 1280 at 0.72, then 1000 at 0.6, then 760 at 0.5. If even
  // that exceeds 921600 letters, the error reaches the note through `add`.
  for (const [side, quality] of TRIES) {
    const address = await shrink(picture, side, quality, '#fff')
    if (address.length <= LONGEST) return address
  }
  throw new Error('这张图压完还是太大，换一张或先裁剪一下')
}

/** Says something below the form; `look` is `ok`, `warn` or nothing. */
export function tellNote(text: string, look = '') {
  setText($('fbNote'), text)
  $('fbNote').className = `note ${look}`
}

/** A small picture that a press shows large. */
export function smallPicture(name: string): HTMLImageElement {
  const picture = h('img', { alt: name })
  picture.addEventListener('click', () => {
    if (!picture.src) return
    zoom.box.querySelector('img')!.src = picture.src
    zoom.open()
  })
  return picture
}

function makePicture(address: string, n: number): HTMLElement {
  const picture = smallPicture(`截图 ${n + 1}`)
  picture.src = address
  const remove = () => {
    // `n` is the place at the time of drawing. It stays right because `render` makes all pictures
    // anew, with new places, after every change of the list.
    pictures = pictures.filter((_, at) => at !== n)
    render()
    tellNote(pictures.length ? `已添加 ${pictures.length} 张截图` : '')
  }
  const cross = iconButton('移除', closeSvg, { onclick: remove })
  return h('div', { class: 'fb-picture' }, picture, cross)
}

function render() {
  $('fbImgs').replaceChildren(...pictures.map(makePicture))
  $('fbAdd').hidden = pictures.length >= MOST
}

export function forgetScreenshots() {
  pictures = []
  render()
}

async function add(files: File[]) {
  // With two pictures held and three files chosen, room is 1: the first file is tried and the note
  // tells of the limit.
  const room = MOST - pictures.length
  let problem = files.length > room ? `只收下了前 ${room} 张（上限 ${MOST} 张）` : ''
  for (const file of files.slice(0, room)) {
    try {
      if (!file.type.startsWith('image/')) throw new Error('只支持图片文件')
      pictures = [...pictures, await compress(file)].slice(0, MOST)
      render()
    } catch (error) {
      // A file that fails doesn't stop those after it; its reason replaces an earlier problem in
      // the note.
      problem = reason(error)
    }
  }
  tellNote(problem || `已添加 ${pictures.length} 张截图`, problem ? 'warn' : 'ok')
}

export function startScreenshots() {
  zoom = makePanel('fbZoom')
  zoom.box.addEventListener('click', zoom.close)
  onFilesChosen('fbFile', add)
}
