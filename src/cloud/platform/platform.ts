/*
 * Lists shared contents as cards in a window, page by page and by filter, and opens one when its
 * card is pressed. The filter controls go through `change` to `reload`, which starts over at the
 * first page; the button for more calls `loadPage` directly. `newest` marks the latest request, so
 * a slow answer to an earlier filter can't mix with the present cards. Through `after`, the detail
 * window renews or closes this one. `startPlatform` has to run before the commands, since it makes
 * `panel`.
 */
import downloadSvg from 'lucide-static/icons/download.svg?raw'
import shareSvg from 'lucide-static/icons/library.svg?raw'
import { onWords } from '../../core/input/words'
import { on } from '../../core/joints/announce'
import type { Command } from '../../core/joints/commands'
import { $, h, setText } from '../../core/markup/element'
import { isStudentEdition } from '../../core/outside/edition'
import { user } from '../../core/outside/server'
import { displayName, isPupil } from '../../core/outside/user'
import { reason, toast } from '../../core/windows/messages'
import { openAccount } from '../account/account'
import { showCover } from '../panels/covers'
import { setWorking } from '../panels/forms'
import { KINDS, STAGES } from '../panels/kinds'
import { whenUserLeaves } from '../panels/owner'
import { makePanel, type Panel } from '../panels/panel'
import { dayOf } from '../panels/times'
import { openDetail, startContentDetail } from './content-detail'
import { askContents, type Content, counted, type Filter, fillChoices } from './contents'
import { openUpload, startUpload } from './upload'

/**
 * Makes a new object at each call, because `change` writes into the current filter.
 */
const noFilter = (): Filter => ({ q: '', kind: '', stage: '', sort: 'new', mine: false })

let panel: Panel
let filter = noFilter()
/** How many have been listed, and the page that comes next. */
let count = 0
/**
 * Counts from 0 and rises only when a page has arrived, so pressing for more after a failure asks
 * for the same page again.
 */
let next = 0
/** The newest request: only its answer counts. */
let newest: object | undefined

const BADGES: Record<string, string> = { draft: '草稿', hidden: '已下架' }

/**
 * `panel` has no value yet when this line runs; the arrow reads it at the time of the call.
 */
const after = { changed: () => reload(), loaded: () => panel.close() }

function makeCard(content: Content): HTMLElement {
  const { id, title, summary, kind, status, owner_name, downloads } = content
  const picture = h('img', { alt: '' })
  // Published contents carry no badge; a status without words here shows as the server wrote it.
  const badge = status !== 'published' && h('span', { class: 'badge' }, BADGES[status] ?? status)
  const taken = counted(downloadSvg, '下载次数', downloads)
  const about = [owner_name || '匿名老师', kind ?? '', taken, dayOf(content.created_at)]
  const card = h(
    'button',
    { type: 'button', class: 'plat-card', onclick: () => openDetail(id, after) },
    h('div', { class: 'cover' }, h('span', {}, kind || '内容'), picture, badge),
    h('b', {}, title),
    h('p', {}, summary || '（没有简介）'),
    h('small', {}, ...about.map((part) => h('span', {}, part))),
  )
  if (content.cover) showCover(picture, content.cover)
  return card
}

function tellState(text: string) {
  setText($('qcState'), text)
  $('qcState').hidden = !text
}

const emptyWords = () =>
  filter.mine
    ? '你还没有发布过内容。点右上角「上传作品」，把当前做好的地图打包共享出去。'
    : '暂时没有符合条件的内容。换个关键词，或自己上传一份。'

function renderFoot(hasMore: boolean) {
  // `count` has to be up to date before this is called: 0 hides the whole foot, also while a
  // reload is under way.
  $('qcFoot').hidden = !count
  $('qcMore').hidden = !hasMore
  setText($('qcEnd'), hasMore ? '' : `已经到底了 · 共 ${count} 份`)
}

async function loadPage() {
  // An empty object is mark enough, since it equals nothing but itself.
  const own = {}
  newest = own
  setWorking($('qcMore'), true)
  try {
    const { items, more = false } = await askContents(next, filter)
    // An overtaken request leaves the cards, the counters and the button to the newer one.
    if (newest !== own) return
    next++
    count += items.length
    $('qcGrid').append(...items.map(makeCard))
    tellState(count ? '' : emptyWords())
    renderFoot(more)
  } catch (error) {
    // Cards listed so far stay; the message is added to them.
    if (newest === own) tellState(`载入失败：${reason(error)}`)
  }
  if (newest === own) setWorking($('qcMore'), false)
}

/** Lists from the first page on. */
function reload() {
  // Set back first, because `renderFoot` reads `count` and `loadPage` asks for `next`.
  count = next = 0
  $('qcGrid').replaceChildren()
  renderFoot(false)
  tellState('正在载入…')
  return loadPage()
}

function renderFilter() {
  $('qcAll').classList.toggle('on', !filter.mine)
  $('qcOwn').classList.toggle('on', filter.mine)
  // Setting values from code fires no `change` event, so this doesn't start a reload.
  const values = { qcQ: filter.q, qcKind: filter.kind, qcStage: filter.stage, qcSort: filter.sort }
  for (const [id, value] of Object.entries(values)) $<HTMLInputElement>(id).value = value
}

function change(wish: Partial<Filter>) {
  // Fields that aren't in the wish keep their value: a new kind leaves the search words as they
  // are.
  Object.assign(filter, wish)
  $('qcAll').classList.toggle('on', !filter.mine)
  $('qcOwn').classList.toggle('on', filter.mine)
  reload()
}

function openPlatform(mine: boolean) {
  if (!user()) {
    openAccount()
    return toast('登录后可用班级和开放平台', 3000)
  }
  // The rest of the filter stays from the last visit, so `renderFilter` has to bring the controls
  // in line with it.
  filter.mine = mine
  renderFilter()
  setText($('qcPlatName'), displayName(user()))
  panel.open()
  reload()
}

const mayShare = () => !isStudentEdition()

export const platformCommands: Command[] = [
  {
    act: 'platform',
    label: '开放平台',
    title: '开放平台：浏览、检索、下载其他老师共享的课堂内容（需登录）',
    icon: shareSvg,
    exists: mayShare,
    run: () => openPlatform(false),
  },
  {
    act: 'myContents',
    label: '我的发布',
    title: '管理我上传的内容',
    icon: shareSvg,
    exists: mayShare,
    run: () => openPlatform(true),
  },
]

/** Pupils have no use for the button in the title row; for others it is pale until they sign in. */
function renderButton() {
  $('btnCloudPlat').hidden = !mayShare() || isPupil(user())
  $('btnCloudPlat').classList.toggle('need-login', !user())
}

/**
 * Leaves nothing of one user to the next. Emptying `newest` matters as much as emptying the grid:
 * a page still on its way would otherwise be listed afterwards.
 */
function forget() {
  filter = noFilter()
  newest = undefined
  count = next = 0
  $('qcGrid').replaceChildren()
}

function listenToFilter() {
  const value = (id: string) => $<HTMLInputElement>(id).value
  $('qcAll').addEventListener('click', () => change({ mine: false }))
  $('qcOwn').addEventListener('click', () => change({ mine: true }))
  // Words that come when the window is already closed start no request.
  onWords($('qcQ'), 380, (q) => panel.isOpen() && change({ q }))
  $('qcKind').addEventListener('change', () => change({ kind: value('qcKind') }))
  $('qcStage').addEventListener('change', () => change({ stage: value('qcStage') }))
  $('qcSort').addEventListener('change', () => change({ sort: value('qcSort') as Filter['sort'] }))
}

export function startPlatform() {
  panel = makePanel('qcPlat', { isPersonal: true })
  startUpload()
  startContentDetail()
  // The choice for all has an empty value, which `askContents` leaves out of its query.
  fillChoices($('qcKind'), KINDS, '全部类型')
  fillChoices($('qcStage'), STAGES, '全部学段')
  listenToFilter()
  $('qcMore').addEventListener('click', loadPage)
  // Without a content the form is for a new one, and the list is loaded again once that was sent.
  $('qcUploadNew').addEventListener('click', () => openUpload(undefined, after.changed))
  whenUserLeaves(forget)
  on('user', renderButton)
  // The event tells of later changes only, so the button is drawn once here for the present user.
  renderButton()
}
