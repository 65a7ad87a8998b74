/*
 * Shows the classes as cards, with the totals of all of them above. Everything is drawn anew from
 * `known`, so a change there needs only another call of renderClassList. A click on a card opens
 * the class, and its export button saves the table without opening it.
 */
import { $, h } from '../../core/markup/element'
import { dayOf } from '../panels/times'
import { exportTable } from './class-actions'
import { known } from './known'
import { fillList } from './list'
import { type Figures, isActive, type SchoolClass } from './records'
import { openClass } from './refresh'

const part = (text: string, name = '') => h('span', { class: name }, text)

/** What the figures of all classes come to. */
function summary(): HTMLElement[] {
  const { classes } = known
  // A class without figures counts as 0: with 12 pupils, no figures and 30 pupils the sum is 42.
  const sum = (figure: 'students' | 'works' | 'pending' | 'picked') =>
    classes.reduce((total, { stat }) => total + (stat?.[figure] ?? 0), 0)
  const [pending, picked] = [sum('pending'), sum('picked')]
  return [
    part(`班级 ${classes.length} 个（进行中 ${classes.filter(isActive).length}）`, 'first'),
    part(`在班学生 ${sum('students')} 人`),
    part(`作品 ${sum('works')} 份`),
    ...(pending ? [part(`待审 ${pending} 份`, 'waits')] : []),
    ...(picked ? [part(`星标 ${picked} 份`)] : []),
  ]
}

/**
 * Figures for pending works, running lessons and removed pupils are left out at 0, while lessons
 * and works show even then.
 */
function usage({ lessons = 0, works = 0, pending, open, left, last }: Figures): HTMLElement[] {
  return [
    part(`课节 ${lessons}`),
    part(`作品 ${works} 份`),
    ...(pending ? [part(`待审 ${pending} 份`, 'waits')] : []),
    ...(open ? [part(`上课中：${open}`, 'done')] : []),
    ...(left ? [part(`已移出 ${left}`)] : []),
    part(`最近 ${dayOf(last) || '—'}`),
  ]
}

const stateBadge = (one: SchoolClass) =>
  h('span', { class: 'badge' }, isActive(one) ? '进行中' : '已归档')

function makeCard(one: SchoolClass): HTMLElement {
  const { id, name, grade, subject, count = 0, teacher_name, code, pin, stat } = one
  const open = () => openClass(id)
  // Empty parts are dropped before joining, so a grade without a subject leaves no stray dot.
  const about = [grade, subject].filter(Boolean).join(' · ') || '未填年级'
  const save = (event: Event) => {
    // The whole card listens for clicks; without this, saving would also open the class.
    event.stopPropagation()
    exportTable(one)
  }
  // Without figures the card has no foot. The second button needs no listener, because its click
  // rises to the card, which opens the class.
  const foot = stat && [
    h('p', { class: 'cls-figures' }, ...usage(stat)),
    h('button', { type: 'button', class: 'btn', onclick: save }, '导出学情'),
    h('button', { type: 'button', class: 'btn primary' }, '进班管理'),
  ]
  return h(
    'article',
    { class: 'cls-card', onclick: open },
    h('header', {}, h('button', { type: 'button' }, name), stateBadge(one)),
    h('p', {}, `${about} · ${count} 名学生 · 班主任 ${teacher_name || '—'}`),
    h('p', { class: 'cls-keys' }, '班级号 ', h('b', {}, code), 'PIN ', h('b', {}, pin || '••••••')),
    foot && h('footer', {}, ...foot),
  )
}

export function renderClassList() {
  const { classes } = known
  // An empty list says that there are no classes only once the server has been heard; before that
  // it may just not have arrived.
  $('clsNone').hidden = !!classes.length || !known.isHeard
  $('clsSum').hidden = !classes.length
  $('clsSum').replaceChildren(...summary())
  fillList($('clsCards'), classes, makeCard)
}
