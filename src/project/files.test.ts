/*
 * Runs the workbench in a browser through saving, opening, autosaving and restoring projects,
 * against a host whose disk is a `Map`. The host is installed before the workbench opens, which
 * registers the listener that later hands files over. The tests share one lesson, one library and
 * one disk, and run in order: a title, a file or a record that one test leaves is what a later one
 * expects. A test that is moved or run alone therefore finds another state. Helpers wait for the
 * toast or a dialog, since most actions are started by a key or a command and not awaited.
 */
import { beforeAll, expect, test } from 'vitest'
import { userEvent } from 'vitest/browser'
import { load, ridge } from '../../test/ridge'
import { enter, idle, key, openWorkbench, press, readable } from '../../test/workbench'
import { type HandedFile, stateInHead, type TolvaneBridge } from '../app/bridge-types'
import { chosenInPanels } from '../core/input/panels'
import { runCommand } from '../core/joints/commands'
import { $ } from '../core/markup/element'
import { COURSEWARE_START } from '../core/outside/courseware'
import { pickFields } from '../core/state/layer-fields'
import { isInClass } from '../core/state/mode'
import { makeLayer, S } from '../core/state/state'
import { isBusy } from '../core/work/busy'
import type { TextObject } from '../lesson/records/objects'
import { LESSON, slideObjects } from '../lesson/records/state'
import { pushUndo } from '../mapview/undo/history'
import { editObjectText } from '../objects/text/text-editor'
import { fileDrop, openFromLibrary } from './dialogs/open'
import { projSave } from './dialogs/save'
import { covered } from './files/save-in-place'
import { startLastWorkspace } from './last-workspace'
import type { Snapshot } from './records/records'
import { projAutosave } from './stores/autosave'
import { readSlot } from './stores/autosave-slot'
import { deleteProject, getProject, listProjects, putProject } from './stores/library-store'
import { writeDb } from './stores/store'
import { projFile, projId, projName } from './workspace/current'
import { projSnapshot, takeApart, takeWorkspace } from './workspace/snapshot'
import { allDone } from './workspace/turns'

/** The files of a teacher's computer, and the one that the next dialog answers. */
const disk = new Map<string, string>()
/**
 * A test sets this before it runs a command that shows a file dialog. It keeps its value, so a
 * second dialog gets the same path until another is set.
 */
let chosen = ''
/**
 * Set when the workbench registers its listener with `onProjectFile`. Before `beforeAll` is done,
 * `hand` has nothing to call.
 */
let handOver: (file: HandedFile) => void

/**
 * Paths here are Windows paths: 'D:\\备课\\黄土高原.tolvane' gives '黄土高原.tolvane'.
 */
const labelOf = (path: string) => path.split('\\').at(-1)!
const place = async () => ({ ok: true as const, filePath: chosen, fileName: labelOf(chosen) })

/**
 * Drive `U:` plays a device that isn't ready. It is refused before the map is touched, so a failed
 * write leaves no file behind.
 */
function write(path: string, text: string) {
  if (path.startsWith('U:')) return { ok: false as const, error: '设备未就绪' }
  disk.set(path, text)
  return { ok: true as const, filePath: path }
}

/** Until this settles, files aren't read: the disk is slow. */
let disturbed = Promise.resolve()

/** Letters that cross the bridge at a time. */
const PIECE = 5000

const host: Partial<TolvaneBridge> = {
  saveProjectFile: async (text) => write(chosen, text),
  writeProjectFile: async (text, path) => write(path, text),
  openProjectFile: async () => ({ ...(await place()), text: disk.get(chosen)! }),
  chooseProjectPlace: place,
  chooseProjectFile: place,
  // The text is looked up before the wait, so a slow read delivers what the file held when it was
  // asked for, even if the file is written meanwhile. `take` can end the reading by answering
  // false, and the answer is still `ok`.
  async readProjectPieces(filePath, take) {
    const text = disk.get(filePath)
    if (text === undefined) return { ok: false, error: '文件不在原来的位置了', isGone: true }
    await disturbed
    for (let at = 0; at < text.length; at += PIECE) {
      if (take(text.slice(at, at + PIECE)) === false) break
    }
    return { ok: true, filePath }
  },
  // A file whose head names a state that isn't among `known` is refused before the first piece is
  // taken. Without `known` the comparison gives `undefined`, not `false`, so the file is replaced
  // whatever it holds. The pieces are joined before the write: the map never holds half a project.
  async writeProjectPieces(path, next, known) {
    const there = stateInHead(disk.get(path) ?? '')
    const isOther = there !== undefined && known?.includes(there) === false
    if (isOther) return { ok: false, error: '', isOther }
    const pieces: string[] = []
    for (let piece = next(); piece !== undefined; piece = next()) pieces.push(piece)
    return write(path, pieces.join(''))
  },
  onProjectFile(listener) {
    handOver = listener
    return () => {}
  },
}

beforeAll(async () => {
  window.Tolvane = host as TolvaneBridge
  await openWorkbench()
})

/** Waits for a message that has come since the last one. */
async function says(text: string) {
  await expect.poll(() => $('toast').textContent).toContain(text)
  // Emptied so that an equal message has to come anew. The first test saves the same project twice
  // and waits for the same words both times.
  $('toast').textContent = ''
}

/** Presses a button of the question on the screen, which says this. */
async function answer(label: string, question = '') {
  const find = () =>
    [...document.querySelectorAll('.dialog button')].find(
      ({ textContent }) => textContent === label,
    )
  // The dialog comes some time after the action that leads to it, so the button is looked for
  // until it is there. `find` runs again for each use, because the buttons belong to whatever
  // dialog is on the screen then.
  await expect.poll(find).toBeTruthy()
  expect(readable(find()!.closest('.dialog')!)).toContain(question)
  press(find()!)
}

const hand = (path: string) => handOver({ filePath: path, fileName: labelOf(path) })

/**
 * `before` puts other files ahead of the project in the same drop, so that a test can show that
 * the project is found at a later place, too.
 */
function drop(name: string, text: string, ...before: File[]) {
  const dataTransfer = new DataTransfer()
  for (const file of before) dataTransfer.items.add(file)
  dataTransfer.items.add(new File([text], name))
  fileDrop(new DragEvent('drop', { dataTransfer }))
}

const mark = () => $('ptDirty').textContent

const save = () => key('s', { ctrlKey: true })
const title = () => LESSON.slides[0].title
const titleIn = (text: string) => JSON.parse(text).lesson.slides[0].title

/**
 * An edit as the tools make it: the undo step is taken while the old title is still there. Tests
 * that write the title '忘了' go without it, because that text is just something for a restore to
 * overwrite.
 */
function rename(name: string) {
  pushUndo()
  LESSON.slides[0].title = name
}

const FILE = 'D:\\备课\\黄土高原.tolvane'

test('a project is saved to the library and to its file, and says where', async () => {
  await load(ridge())
  const isAsked = () => expect.poll(() => document.activeElement?.tagName).toBe('INPUT')
  // Called directly, not by the key, because the answer matters here: Escape at the question for a
  // name must give false. The promise is awaited only after the key, or the test would wait for
  // itself.
  const saved = projSave()
  await isAsked()
  key('Escape')
  expect(await saved).toBe(false)
  save()
  await isAsked()
  ;(document.activeElement as HTMLInputElement).value = '地形'
  key('Enter')
  await says('项目「地形」已保存到项目库')
  // The project has its name by now, so this save asks nothing, and the list below still holds a
  // single record.
  save()
  await says('项目「地形」已保存到项目库')
  expect((await listProjects()).map(({ name }) => name)).toEqual(['地形'])

  chosen = 'U:\\黄土高原.tolvane'
  runCommand('projSaveAs')
  await says('导出项目文件失败：设备未就绪')
  chosen = FILE
  runCommand('projSaveAs')
  await says('项目已另存为：黄土高原.tolvane')
  rename('塬')
  save()
  await says('已保存到项目库，并写入 黄土高原.tolvane')
  expect(titleIn(disk.get(FILE)!)).toBe('塬')
  // Saving as a file renamed the project after the file. The record '地形' was taken along and not
  // left beside a new one.
  expect((await listProjects()).map(({ name }) => name)).toEqual(['黄土高原'])
})

test('a class edits the lesson by what stays of it', async () => {
  // Holds a whole class: F5 begins it, `act` does something in it, Escape ends it. What comes back
  // is the mark after the class, so it tells whether anything that stayed counts as an edit.
  const teach = async (act: () => unknown) => {
    key('F5')
    await act()
    await idle()
    key('Escape')
    await idle()
    return mark()
  }
  const { ctInterval, workRes } = chosenInPanels(['ctInterval', 'workRes'])
  const look = () => {
    enter('ctInterval', '40')
    enter('workRes', '512')
  }
  expect(await teach(look)).toBe('已保存')
  expect(chosenInPanels(['ctInterval', 'workRes'])).toEqual({ ctInterval, workRes })
  expect(await teach(() => rename('梁'))).not.toBe('已保存')
  // '梁' from the step before is still unsaved, and the save in the middle of the class stores it.
  // The panel values set before and after that save go with the class, so the mark ends at saved
  // although 60 was entered last.
  const saveBetween = async () => {
    look()
    save()
    await says('并写入')
    enter('ctInterval', '60')
  }
  expect(await teach(saveBetween)).toBe('已保存')
})

/** Fills the disk up. Answers what makes room again. */
function fillDisk() {
  // `put` is replaced on the prototype, so it fails for all stores of the page, also for an
  // autosave that comes by itself. A test has to call the returned function, or the tests after it
  // can store nothing in the library.
  const { put } = IDBObjectStore.prototype
  IDBObjectStore.prototype.put = () => {
    throw new DOMException('', 'QuotaExceededError')
  }
  return () => {
    IDBObjectStore.prototype.put = put
  }
}

test('when one place refuses the project, the other one still gets it', async () => {
  const makeRoom = fillDisk()
  rename('梁')
  save()
  await says('已写入 黄土高原.tolvane，但没能保存到项目库：磁盘空间不够')
  makeRoom()
  expect(titleIn(disk.get(FILE)!)).toBe('梁')
})

test('closing a tab asks while the autosave fails', async () => {
  // `dispatchEvent` answers false when a listener has called `preventDefault`, which is how a page
  // makes the browser ask before it closes. `asks` is thus true when the user would be asked.
  const asks = () => !window.dispatchEvent(new Event('beforeunload', { cancelable: true }))
  // The disk was full before, and what lasts is said once.
  await projAutosave()
  const makeRoom = fillDisk()
  rename('川')
  expect(await projAutosave()).toBe(false)
  await says('自动保存失败：磁盘空间不够')
  expect(asks()).toBe(true)
  makeRoom()
  // The autosave also comes by itself: nobody knows which one writes.
  await expect.poll(asks).toBe(false)
  // With room on the disk, a fresh edit alone is no reason to ask, although no autosave has been
  // awaited since.
  rename('沟')
  expect(asks()).toBe(false)
})

test('the next start finds the workspace, its record and its file', async () => {
  rename('峁')
  expect(await projAutosave(true)).toBe(true)
  const before = [projName, projId, projFile]
  // Written after the autosave is done, so the title '峁' below can come only from what was stored,
  // not from what was still in memory.
  LESSON.slides[0].title = '忘了'
  startLastWorkspace()
  await allDone()
  expect([title(), S.dem?.name]).toEqual(['峁', '山脊'])
  expect([projName, projId, projFile]).toEqual(before)
})

test('a damaged project changes neither the workspace nor the autosave', async () => {
  const { layers } = S
  const whole = disk.get(FILE)!
  // Still valid JSON with a lesson in it, so it gets past parsing and fails at the terrain. The
  // list below goes through three stages: text that is cut off, a project with broken grids, and
  // an object that isn't a project.
  const hollow: Snapshot = JSON.parse(whole)
  for (const grid of Object.values(hollow.demPool!)) grid.data = 'AAAA'
  chosen = 'D:\\坏.tolvane'
  for (const [text, message] of [
    [whole.slice(0, -200), '项目文件解析失败：文件不完整或已损坏'],
    [JSON.stringify(hollow), '恢复项目失败：地形数据不完整'],
    ['{"layers":[]}', '这不是有效的 Tolvane 项目文件'],
  ]) {
    disk.set(chosen, text)
    runCommand('projOpenFile')
    // Whether the question about unsaved work comes first depends on how far the text gets, so
    // either the toast or the button ends the wait. If the question is there, it is answered, and
    // the message follows.
    await expect.poll(() => $('toast').textContent || !!$('pndPlain')).toBeTruthy()
    if ($('pndPlain')) press('pndPlain')
    await says(message)
    expect([S.layers, title()]).toEqual([layers, '峁'])
  }
  await putProject(takeApart({ ...hollow, id: 'hollow' }))
  // The same click meets two problems: in the first round the record is there but damaged, and
  // `deleteProject` at the end of that round makes it missing for the second.
  for (const problem of ['恢复项目失败：地形数据不完整', '项目库里没有这个项目了']) {
    const opened = openFromLibrary('hollow')
    await answer('直接打开，不保存')
    await opened
    expect($('toast').textContent).toBe(problem)
    expect([S.layers, title()]).toEqual([layers, '峁'])
    await deleteProject('hollow')
  }
  expect((await readSlot())!.snapshot.lesson!.slides[0].title).toBe('峁')
})

test('an autosave that cannot be restored stays, and the next one goes elsewhere', async () => {
  const slot = (await readSlot())!.snapshot
  for (const grid of Object.values(slot.demPool!)) grid.data = 'AAAA'
  // Goes past `projAutosave` and puts the damaged snapshot straight under the key 'autosave',
  // where the next start looks for it.
  await writeDb((store) => void store('kv').put(slot, 'autosave'))
  startLastWorkspace()
  await says('恢复项目失败：地形数据不完整')
  expect([title(), S.dem?.name]).toEqual(['峁', '山脊'])
  await allDone()
  expect(await projAutosave(true)).toBe(true)
  // The damaged snapshot is still there unchanged, in case something of it can be saved later.
  // `readSlot` without a key finds the new one, which has a later `ts`.
  expect((await readSlot('autosave'))!.snapshot).toEqual(slot)
  expect((await readSlot())!.snapshot.ts).toBeGreaterThan(slot.ts)
})

test('a project from outside waits for an answer about work that is not saved', async () => {
  for (const name of ['甲', '乙']) disk.set(`D:\\${name}.tolvane`, disk.get(FILE)!)
  rename('没有保存')
  hand('D:\\甲.tolvane')
  await answer('取消', '再打开「甲」。')
  expect(title()).toBe('没有保存')

  hand('D:\\甲.tolvane')
  // Handed over before the first one is answered. The project chosen last wins, so the one
  // question that is answered names 「乙」, and 「甲」 is never opened.
  hand('D:\\乙.tolvane')
  await answer('直接打开，不保存', '会被「乙」取代，找不回来，「黄土高原.tolvane」里还是旧的内容')
  await says('已打开：乙.tolvane')
  // '梁' is what the file got while the library was full. '川', '沟' and '峁' were not saved to it, so
  // the copies made from it don't have them.
  expect([title(), projFile?.path]).toEqual(['梁', 'D:\\乙.tolvane'])
})

test('while a file is read the window is covered, and what still comes in brings the question again', async () => {
  // Holds up the host's reads until the returned function is called. The executor of a promise
  // runs at once, so `goOn` is already the real `resolve` when it is returned.
  const readSlowly = () => {
    let goOn = () => {}
    disturbed = new Promise((resolve) => {
      goOn = resolve
    })
    return goOn
  }
  const covers = () => expect.poll(() => $('loading').textContent).toContain('正在打开「甲」')
  rename('没有保存')
  let goOn = readSlowly()
  hand('D:\\甲.tolvane')
  await answer('直接打开，不保存')
  await covers()
  key('F5')
  expect([isBusy(), isInClass()]).toEqual([true, false])
  // An edit that arrives after the question was answered, while the file is still being read. The
  // earlier answer doesn't cover it, so the question comes again, and cancelling keeps this title.
  rename('晚到的')
  goOn()
  await answer('取消')
  await expect.poll(isBusy).toBe(false)
  expect(title()).toBe('晚到的')

  goOn = readSlowly()
  hand('D:\\甲.tolvane')
  await answer('直接打开，不保存')
  await covers()
  // Gives up in the middle of the reading. When the disk then answers, the project is dropped
  // without another question, and the window is free again.
  press('loadCancel')
  goOn()
  await expect.poll(isBusy).toBe(false)
  expect(title()).toBe('晚到的')
})

test('the open lesson stays as it is when it is saved and opened', async () => {
  rename('塬上')
  await projAutosave()
  expect(mark()).toBe('文件未更新')
  hand('D:\\乙.tolvane')
  await answer('保存并打开', '「乙」的新改动还没有写入文件。先保存，再打开。')
  await says('已打开：乙.tolvane')
  expect([title(), titleIn(disk.get('D:\\乙.tolvane')!), mark()]).toEqual([
    '塬上',
    '塬上',
    '已保存',
  ])

  rename('塬边')
  // The dropped text is taken before the save, so it still says '塬上'. After saving, '塬边' has to
  // stay, and the project keeps its path, although a dropped file brings none with it.
  drop('乙.tolvane', disk.get('D:\\乙.tolvane')!)
  await answer('保存并打开')
  await says('已打开项目文件：乙.tolvane')
  expect([title(), projFile?.path]).toEqual(['塬边', 'D:\\乙.tolvane'])

  rename('塬下')
  openFromLibrary(projId)
  await answer('保存并打开', '新的改动会被文件里的旧内容取代')
  await says('已恢复')
  expect([title(), titleIn(disk.get('D:\\乙.tolvane')!)]).toEqual(['塬下', '塬下'])
})

test('work done elsewhere in the same file is not overwritten without a question', async () => {
  const path = projFile!.path!
  const home = JSON.parse(disk.get(path)!)
  // A minute later than the state that was saved here, which makes the file one that was changed
  // elsewhere. The title alone wouldn't tell, since the state in the head of the file is what is
  // compared.
  home.ts += 60_000
  home.lesson.slides[0].title = '在家'
  disk.set(path, JSON.stringify(home))
  rename('在校')
  hand(path)
  await answer('取消')
  expect(title()).toBe('在校')
  save()
  await answer('打开文件里的', '「乙.tolvane」在别处改过')
  await says('已打开：乙.tolvane')
  expect([title(), titleIn(disk.get(path)!)]).toEqual(['在家', '在家'])
  // Choosing the state of the file doesn't lose the one on the screen: it goes to a record of its
  // own, marked as the changes of this computer.
  const aside = (await listProjects()).find(({ name }) => name.endsWith('（本机的改动）'))!
  expect((await getProject(aside.id))!.lesson!.slides[0].title).toBe('在校')
  save()
  await says('并写入 乙.tolvane')
})

test('a file older than its record in the library is opened as the teacher wants', async () => {
  const path = projFile!.path!
  const old = disk.get(path)!
  rename('新')
  save()
  await says('并写入')
  const latest = disk.get(path)!
  const count = (await listProjects()).length
  const id = projId
  for (const [choice, found] of [
    ['打开文件里的', '在家'],
    ['打开项目库里的', '新'],
  ]) {
    // The file goes back to a state from before the last save, while the library has the newer
    // one. Taking the file's gives a project with another id, marked as an earlier version. Taking
    // the library's keeps the id, and the mark says that the file is behind.
    disk.set(path, old)
    hand(path)
    await answer(choice)
    await says('已打开：')
    expect([title(), projId === id]).toEqual([found, found === '新'])
    expect(projName.endsWith('（较早的版本）')).toBe(found === '在家')
    expect(mark()).toBe(found === '新' ? '文件未更新' : '已保存')
    disk.set(path, latest)
    hand(path)
    // After '新' the work is ahead of its file, so leaving it brings a question. After '在家' the
    // older version counts as saved, and the latest file opens at once.
    if (found !== '在家') await answer('直接打开，不保存')
    await says('已打开：')
  }
  // Looking at the older version and leaving it again has added no record.
  expect(await listProjects()).toHaveLength(count)
})

/** What each lesson of the library begins with, by its file. */
async function lessonsByFile() {
  const cards = (await listProjects()).filter(({ file }) => file?.path?.includes('班'))
  const title = async (id: string) => (await getProject(id))!.lesson!.slides[0].title
  // In 'D:\\3班\\第一课.tolvane' the character at index 3 is the number of the class, so the result
  // reads `{ 3: '3班' }`.
  const found = cards.map(async ({ id, file }) => [file!.path![3], await title(id)])
  return Object.fromEntries(await Promise.all(found))
}

test('each file is a lesson of its own, unless it was only moved; what two people made of one is kept', async () => {
  const pathOf = (place: string) => `D:\\${place}班\\第一课.tolvane`
  const openAt = async (place: string) => {
    hand(pathOf(place))
    await says('已打开：')
    return title()
  }
  const saveAt = async (text: string) => {
    rename(text)
    save()
    await says('并写入')
  }
  for (const place of ['3', '4']) {
    chosen = pathOf(place)
    runCommand('projSaveAs')
    await says('项目已另存为')
    await saveAt(`${place}班`)
  }
  // A copy while the original is still in its place: both open with the title '3班', but an edit in
  // the copy must not reach the record of the original.
  disk.set(pathOf('5'), disk.get(pathOf('3'))!)
  expect([await openAt('3'), await openAt('5')]).toEqual(['3班', '3班'])
  await saveAt('5班')
  expect(await lessonsByFile()).toEqual({ 3: '3班', 4: '4班', 5: '5班' })

  disk.set(pathOf('6'), disk.get(pathOf('4'))!)
  // This time the original is gone, so the file counts as moved. The record goes along with it: 6
  // takes the place of 4 and isn't added to it.
  disk.delete(pathOf('4'))
  // Taken before '本人' is saved, so this becomes a second branch from the same state. Both sides
  // then have changes that the other lacks.
  const theirs = JSON.parse(disk.get(pathOf('6'))!)
  expect(await openAt('6')).toBe('4班')
  await saveAt('本人')
  expect(await lessonsByFile()).toEqual({ 3: '3班', 5: '5班', 6: '本人' })

  // By a clock that is years behind.
  Object.assign(theirs, { ts: 1, madeFrom: { ...theirs.madeFrom, theirs: 1 } })
  theirs.lesson.slides[0].title = '同事'
  disk.set(pathOf('6'), JSON.stringify(theirs))
  hand(pathOf('6'))
  await says('这台电脑上的改动在项目库的「第一课（本机的改动）」里')
  const count = (await listProjects()).length
  expect([await openAt('3'), await openAt('6')]).toEqual(['3班', '同事'])
  // Going to another lesson and back doesn't set the same changes aside a second time.
  expect(await listProjects()).toHaveLength(count)
  const aside = (await listProjects()).find(({ name }) => name === '第一课（本机的改动）')!
  expect((await getProject(aside.id))!.lesson!.slides[0].title).toBe('本人')
})

test('the autosave takes along what is being typed', async () => {
  const text = { id: 't', type: 'text', text: '河', x: 0.1, y: 0.1, w: 0.4, h: 0.2 } as const
  // A copy goes into the lesson, so `text` stays as it was and can show below that the object on
  // the slide is still the old one.
  slideObjects().push({ ...text })
  editObjectText(slideObjects().at(-1) as TextObject)
  const field = document.activeElement as HTMLTextAreaElement
  await projAutosave()
  field.value = '河流'
  field.dispatchEvent(new Event('input', { bubbles: true }))
  expect(await projAutosave()).toBe(true)
  expect((await readSlot())!.snapshot.lesson!.slides[0].deco.at(-1)).toMatchObject({ text: '河流' })
  // The autosave has read '河流' from the field without ending the typing: the focus is where it
  // was, and the object on the slide doesn't have the new text yet.
  expect([document.activeElement, slideObjects().at(-1)]).toEqual([field, text])
  key('Escape')
})

test('who types while the lesson is saved loses no letter', async () => {
  slideObjects().push({ id: 't2', type: 'text', text: '河', x: 0.1, y: 0.1, w: 0.4, h: 0.2 })
  editObjectText(slideObjects().at(-1) as TextObject)
  const field = document.activeElement as HTMLTextAreaElement
  let end = () => {}
  const written = new Promise<void>((resolve) => {
    end = resolve
  })
  // The work covered here lasts until `end` is called, so the keys below fall into the time in
  // which the window is covered.
  const saved = covered(() => written)
  await userEvent.keyboard('{End}k{Escape}')
  // What comes after a press elsewhere isn't for this text.
  press('loading')
  await userEvent.keyboard('x')
  end()
  await saved
  // 'k' has reached the text, Escape has not closed the editor, and 'x' was dropped because a
  // press elsewhere came before it.
  expect([document.activeElement, field.value]).toEqual([field, '河k'])
  key('Escape')
})

test('thousands of roads are written once, and again when one changes', async () => {
  const coords = [104, 34, 105, 35]
  const items = Array.from({ length: 2000 }, (_, n) => {
    return { kind: 'road', t: 'line' as const, name: `路 ${n}`, coords }
  })
  const layer = Object.assign(makeLayer(undefined, '道路'), { isFeat: true, feat: { items } })
  S.layers.push(layer)
  const record = () => takeWorkspace().snapshot.layers.at(-1)!.feat!.items
  const first = record()
  expect(first).toEqual({ $part: expect.any(String) })
  expect(record()).toEqual(first)
  // Changed in place, in the same array. The name of the part must differ all the same, or the old
  // roads would be taken for the stored ones and the edit would be lost.
  items[7].name = '渭河路'
  expect(record()).not.toEqual(first)
  await projAutosave(true)
  expect((await readSlot())!.snapshot.layers.at(-1)!.feat!.items).toEqual(items)
  S.layers.pop()
})

test('the open lesson stays, too, when it lives in the library alone', async () => {
  const { id } = (await listProjects()).find(({ name }) => name.endsWith('（本机的改动）'))!
  const texts = ['别的', '在校之后']
  for (const [button, question] of [
    ['直接打开，不保存', '「第一课.tolvane」里还是旧的内容'],
    ['保存并打开', '项目库里还没有。先保存，再打开。'],
  ]) {
    // The first round leaves '第一课' with its edit unsaved and opens the record. In the second round
    // that record is itself the open project, so '在校之后' has to survive being saved and opened
    // again.
    rename(texts.shift()!)
    openFromLibrary(id)
    await answer(button, question)
    await says('已恢复')
  }
  const kept = (await getProject(id))!.lesson!.slides[0].title
  expect([title(), kept, projId, projFile]).toEqual(['在校之后', '在校之后', id, undefined])
})

test('a lesson that is left takes along how its page was seen, in the state that it was saved in', async () => {
  const id = projId
  const other = (await listProjects()).find((card) => card.id !== id)!
  const before = (await getProject(id))!
  // Half the scale is no edit: the mark stays at saved. Leaving the lesson stores the view all the
  // same, but keeps `ts`, `madeFrom` and the name, so that the record doesn't pass for a newer
  // state.
  S.view = { ...S.view, k: S.view.k / 2 }
  const { k } = S.view
  expect(mark()).toBe('已保存')
  for (const next of [other.id, id]) {
    openFromLibrary(next)
    await says('已恢复')
  }
  expect(S.view.k).toBeCloseTo(k, 9)
  const { ts, madeFrom, name } = (await getProject(id))!
  expect({ ts, madeFrom, name }).toEqual(pickFields(before, ['ts', 'madeFrom', 'name']))
})

test('a lesson saved in a file under its own name keeps its card, but for edits of other windows', async () => {
  const id = projId
  const name = projName
  const count = (await listProjects()).length
  // Answers how many records there are beyond those at the start of the test. 0 means that the
  // record was taken over, and the numbers add up from call to call.
  const saveAs = async (label: string, text: string) => {
    chosen = `D:\\${label}.tolvane`
    rename(text)
    runCommand('projSaveAs')
    await says('项目已另存为')
    return (await listProjects()).length - count
  }
  for (const text of ['在车上', '在家', '在校']) expect(await saveAs(name, text)).toBe(0)
  expect((await getProject(id))!.lesson!.slides[0].title).toBe('在校')

  const found = (await getProject(id))!
  // Plays a second window that has saved into the same record. Its mark is unknown here, so the
  // next save must not replace it and makes a record of its own, which brings the count to 1.
  const elsewhere = { ...found, ts: 1, madeFrom: { ...found.madeFrom, other: 1 } }
  await putProject(takeApart(elsewhere))
  expect(await saveAs(name, '两个窗口')).toBe(1)
  expect(projName).toContain('（另一个窗口的改动）')
  expect(await saveAs('高二', '另一课')).toBe(2)
  expect([projName, (await getProject(id))!.lesson!.slides[0].title]).toEqual(['高二', '在校'])
})

test('what older programs kept is found again, and old hosts take whole texts', async () => {
  const project = await projSnapshot('旧版')
  await writeDb((store) => {
    // Three older forms at once: a library record in one piece, an autosave whose grid lies apart
    // under its slot's key, and a note with `isKept`, which has to be read as a whole copy in the
    // library.
    store('projects').put({ ...project, id: 'old' })
    const [name, grid] = Object.entries(project.demPool!)[0]
    const demPool = { [name]: { ...grid, data: { $part: 'r 1' } } }
    store('kv').put({ ...project, demPool }, 'autosave7')
    store('kv').put({ id: 'old', isKept: true, ts: 1 }, 'autosave7.project')
    store('kv').put(S.dem!.data, 'autosave7.part r 1')
  })
  const slot = (await readSlot('autosave7'))!
  expect(Object.values(slot.snapshot.demPool!)[0].data).toEqual(S.dem!.data)
  expect(slot.project!.copies.library).toEqual({ isWhole: true })
  openFromLibrary('old')
  await says('「旧版」已恢复')
  expect(S.dem?.name).toBe('山脊')

  for (const name of ['chooseProjectPlace', 'chooseProjectFile', 'writeProjectPieces'] as const) {
    // Without these the program has to use the methods that take and give whole texts. They are
    // gone for the rest of the tests, also when the host is installed again further down.
    delete host[name]
  }
  chosen = 'D:\\旧版.tolvane'
  runCommand('projSaveAs')
  await says('项目已另存为：旧版.tolvane')
  rename('一')
  save()
  await says('并写入 旧版.tolvane')
  rename('二')
  runCommand('projOpenFile')
  await answer('直接打开，不保存')
  await says('已打开项目文件：旧版.tolvane')
  expect(title()).toBe('一')
})

test('a browser looks after the file of a project, too', async () => {
  window.Tolvane = undefined
  // The page's own storage gives a handle that can be read and written without a picker. The
  // stubbed pickers both answer it, so saving and opening meet the same file.
  const folder = await navigator.storage.getDirectory()
  const handle = await folder.getFileHandle('渭河.tolvane', { create: true })
  Object.assign(window, {
    showSaveFilePicker: async () => handle,
    showOpenFilePicker: async () => [handle],
  })
  runCommand('projSaveAs')
  await says('项目已另存为：渭河.tolvane')
  rename('此处')
  save()
  await says('并写入 渭河.tolvane')
  const text = async () => (await handle.getFile()).text()
  expect(titleIn(await text())).toBe('此处')

  const other = JSON.parse(await text())
  other.ts += 60_000
  other.lesson.slides[0].title = '彼处'
  const stream = await handle.createWritable()
  await stream.write(JSON.stringify(other))
  await stream.close()
  rename('又此处')
  save()
  await answer('用这里的替换')
  await says('并写入 渭河.tolvane')
  expect(titleIn(await text())).toBe('又此处')
  runCommand('projOpenFile')
  await says('已打开项目文件：渭河.tolvane')

  // Where a file can only be read, a save is a new download, which the older one doesn't replace.
  Object.assign(window, { showSaveFilePicker: undefined })
  // This text says '又此处'. Dropped once more after the edit, it is older than the work that began
  // from it, so '下载之后' has to stay.
  const download = await text()
  drop('下载.tolvane', download)
  await says('已打开项目文件')
  rename('下载之后')
  drop('下载.tolvane', download)
  await answer('保存并打开')
  await says('已打开项目文件')
  expect(LESSON.slides[0].title).toBe('下载之后')
})

test('what a file lacks is said once', async () => {
  window.Tolvane = host as TolvaneBridge
  chosen = 'D:\\田.tolvane'
  S.land.items = [{ id: 'a', t: 'farm', p: [], name: '' }]
  runCommand('projSaveAs')
  await says('项目已另存为：田.tolvane。「用地」只在这台电脑上，没有装进去')
  rename('田边')
  save()
  // The pattern ends at the name of the file: the second save must not repeat what the first
  // message said about 「用地」.
  await expect.poll(() => $('toast').textContent).toMatch(/并写入 田\.tolvane$/)
  S.land.items = []
  window.Tolvane = undefined
})

test('a file is what its first letters say, whatever it is called', async () => {
  const snapshot = await projSnapshot()
  for (const name of ['课.zip', '课.tolvane(1)', '课']) {
    // An id for each name makes them different projects; otherwise the second drop would count as
    // the one that is already open.
    drop(name, JSON.stringify({ ...snapshot, id: name }))
    await says(`已打开项目文件：${name}`)
  }
  // The terrain file comes first in the drop, and the project is still the one that opens. The
  // message names what was left out.
  drop('旧课.zip', JSON.stringify({ ...snapshot, id: '旧课' }), new File(['1'], 'a.asc'))
  await says('已打开项目文件：旧课.zip。没有放进来：「a.asc」要单独拖进来')
  for (const name of ['课件.html', '课件.tolvane']) {
    drop(name, `${COURSEWARE_START}>`)
    await says('这是 HTML 课件')
  }
  drop('课.zip', 'PK')
  await says('不支持的格式：.zip')
})

test('a cleared workspace is empty at the next start, too', async () => {
  // Despite its name this answers a list of values, not a boolean. It is taken once after clearing
  // and once after the restart, and both must be equal.
  const isEmpty = () => [LESSON.slides.length, title(), S.dem, projName]
  await projAutosave()
  runCommand('projNew')
  await answer('只新建，不保存', '所有页面、文字、图片')
  await says('已新建项目')
  const empty = isEmpty()
  await projAutosave()
  LESSON.slides[0].title = '忘了'
  startLastWorkspace()
  await allDone()
  expect(isEmpty()).toEqual(empty)
  expect(empty).toEqual([1, '第 1 页', undefined, ''])
})
