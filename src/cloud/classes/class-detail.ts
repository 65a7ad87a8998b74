/*
 * Draws the open class from what is known and connects its controls. startDetail attaches the
 * listeners to the fixed markup; renderDetail can then run again after each change, filling in
 * name, keys and switches before lessons, roster and members. Clicks lead to the class actions,
 * which look up the open class themselves, so no listener has to be renewed when another class is
 * opened.
 */
import { $, h, setText } from '../../core/markup/element'
import { dayOf } from '../panels/times'
import {
  classActions,
  letSeeEachOther,
  removeMember,
  renameMember,
  restoreMember,
  reviewFirst,
} from './class-actions'
import { known, leaveClass } from './known'
import { renderLessons } from './lessons'
import { fillList } from './list'
import { startPicking } from './random-pick'
import { isActive, isPresent, type Member, type SchoolClass } from './records'
import { renderRoster } from './roster'

/**
 * Only builds a link-like button; `name` adds a class for its looks.
 */
const act = (label: string, run: () => void, name = '') =>
  h('button', { type: 'button', class: `link ${name}`, onclick: run, 'data-class': true }, label)

function makeRow(member: Member): HTMLElement {
  const { name, stud_no, joined_at } = member
  const isIn = isPresent(member)
  const cells = [name, stud_no || '—', dayOf(joined_at) || '—', isIn ? '在班' : '已移出']
  // Pupils who were taken out stay in the table, greyed by the row's class, and can be brought
  // back from there.
  const change = isIn
    ? act('移出', () => removeMember(member), 'waits')
    : act('恢复', () => restoreMember(member))
  return h(
    'tr',
    { class: isIn ? '' : 'gone' },
    ...cells.map((text) => h('td', {}, text)),
    h(
      'td',
      {},
      act('改名', () => renameMember(member)),
      change,
    ),
  )
}

function renderMembers() {
  const { members, silence } = known
  setText($('clsPresent'), members ? `（${members.filter(isPresent).length} 人在班）` : '')
  // Table and note go together: both are hidden while the list is unknown or empty.
  $('clsMembers').hidden = $('clsMemberNote').hidden = !members?.length
  fillList($('clsMembers').querySelector('tbody')!, members ?? [], makeRow)
  const invitation =
    '还没有学生进来。\n把 班级号 + PIN 码 告诉学生，他们在登录页选「我是学生」就能进来，不用注册。'
  // Three cases: an empty list shows the invitation, an unknown list says that it is being read,
  // and an unknown list with `silence` set shows neither, since nothing is being waited for.
  $('clsNoMember').hidden = !!members?.length || (!members && !!silence)
  setText($('clsNoMember'), members ? invitation : '正在读取…')
}

export function renderDetail(one: SchoolClass) {
  setText($('clsOpenName'), one.name)
  setText($('clsOpenState'), isActive(one) ? '进行中' : '已归档')
  setText($('clsOpenCode'), one.code ?? '')
  setText($('clsOpenPin'), one.pin ?? '')
  // Exactly one of the two buttons shows, depending on the state.
  $('clsArchive').hidden = !isActive(one)
  $('clsUnarchive').hidden = isActive(one)
  // What was ticked a moment ago stays as it is while the server thinks.
  if (!known.isBusy) {
    $<HTMLInputElement>('clsPeer').checked = !!one.allow_peer_view
    $<HTMLInputElement>('clsReview').checked = !!one.need_review
  }
  renderLessons()
  renderRoster(one)
  renderMembers()
}

export function startDetail() {
  $('clsBack').addEventListener('click', () => leaveClass())
  $('clsPick').addEventListener('click', startPicking)
  for (const button of $('clsPanel').querySelectorAll<HTMLElement>('[data-class]')) {
    // The value of `data-class` in the markup must be a key of classActions, or the button does
    // nothing.
    button.addEventListener('click', classActions[button.dataset.class!])
  }
  // The handler gets the state after the click, so it is the wish that is sent, not the former
  // value.
  const onSwitch = (id: string, change: (isOn: boolean) => void) =>
    $(id).addEventListener('change', () => change($<HTMLInputElement>(id).checked))
  onSwitch('clsPeer', letSeeEachOther)
  onSwitch('clsReview', reviewFirst)
}
