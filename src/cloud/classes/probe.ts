/*
 * Gives code outside the program one object with which to work the class panel and read its state.
 * The actions are those that the panel itself uses, so their limits hold here too: `createLesson`,
 * for one, does nothing while another change is under way. Members and works are looked up among
 * those already loaded, and a number that isn't found there does nothing.
 */
import { $ } from '../../core/markup/element'
import { user } from '../../core/outside/server'
import { letSeeEachOther, restoreMember, reviewFirst, takeOut } from './class-actions'
import { closeClasses, isClassPanelOpen, openClasses, sendNewClass } from './class-panel'
import { known } from './known'
import { createLesson, openLessonForm } from './lesson-form'
import { openClass, refresh } from './refresh'
import { handIn } from './space'
import { closeStage, openStage, stage, stepStage } from './stage'
import { choose, openWall, review, toggleStar, wall, worksBy } from './works'

/**
 * A count of 0 may also mean that the list isn't known yet. `tab` knows two values, so `detail`
 * and `wall` both read as `list`.
 */
function state() {
  const { view, classes, open, members, problem, silence, lessons } = known
  return {
    on: isClassPanelOpen(),
    role: user()?.role ?? '',
    tab: view === 'create' ? 'create' : 'list',
    classes: classes.length,
    cur: open?.id ?? 0,
    members: members?.length ?? 0,
    err: problem || silence,
    lessons: lessons?.length ?? 0,
    wall: wall.lesson?.id ?? 0,
    inWall: view === 'wall',
    works: wall.works?.length ?? 0,
    sel: wall.chosen.size,
    stage: stage.at + 1,
    stageTotal: stage.works.length,
  }
}

/**
 * The number may come as text: without `Number`, '7' would never equal the id 7.
 */
const member = (id: number) => known.members?.find((one) => one.id === Number(id))
const work = (id: number) => wall.works?.find((one) => one.id === Number(id))

/** Types a text into a field, when there is one. */
function type(id: string, text?: string) {
  // Without a text the field keeps what it holds, such as the name that was offered for a work.
  if (text) $<HTMLInputElement>(id).value = text
}

/** The classes for whoever drives the program from outside; the program itself imports. */
export const tolClass = {
  open: openClasses,
  openCreate: () => openClasses('create'),
  close: closeClasses,
  reload: () => isClassPanelOpen() && refresh(),
  state,
  _detail: openClass,
  _create: sendNewClass,
  _toggle: (what: string, isOn: boolean) =>
    what === 'peer' ? letSeeEachOther(isOn) : reviewFirst(isOn),
  _remove: (id: number) => member(id) && takeOut(member(id)!),
  _restore: (id: number) => member(id) && restoreMember(member(id)!),
  _lesson(title = '测试课节') {
    // Opening doesn't empty the form, so an aim or a task typed earlier goes along with this
    // title.
    openLessonForm()
    type('clsLsnTitle', title)
    return createLesson()
  },
  // Without a number, or with an unknown one, this opens the wall for no particular lesson.
  _wall: (id?: number) => openWall(known.lessons?.find((lesson) => lesson.id === Number(id))),
  _pick: (id: number) => work(id) && toggleStar(work(id)!),
  _selAll() {
    choose(worksBy('pending').map(({ id }) => id))
    return wall.chosen.size
  },
  // Any word but `reject` approves.
  _review: (action: string) => review(action === 'reject' ? 'reject' : 'approve'),
  _stage: (id: number) => work(id) && openStage(work(id)!, wall.works ?? []),
  _stageGo: stepStage,
  _stageClose: closeStage,
  _submitWork(title?: string) {
    type('clsWorkTitle', title)
    return handIn()
  },
  // A new array each time: sorting it outside leaves the wall's order alone, though the records in
  // it are shared.
  get _works() {
    return [...(wall.works ?? [])]
  },
}
