/*
 * Plays pupils who share one computer and open the same project that a teacher handed out, against
 * the school service of the tests. Work is saved to the library, and each pupil must get back the
 * own copies and no others, while the file itself stays untouched. Messages in the toast tell when
 * a step is done, so every helper that saves or opens waits for its message before the next step
 * begins.
 */
import { beforeAll, expect, test } from 'vitest'
import { $ } from '../src/core/markup/element'
import { changeServer, trySignIn, user } from '../src/core/outside/server'
import { S } from '../src/core/state/state'
import { pushUndo } from '../src/mapview/undo/history'
import { openProjLib } from '../src/project/dialogs/library'
import { projWipeAll } from '../src/project/dialogs/new-project'
import { leaveWork } from '../src/project/dialogs/next-pupil'
import { fileDrop, projOpenFile } from '../src/project/dialogs/open'
import { projName } from '../src/project/workspace/current'
import { projSnapshot } from '../src/project/workspace/snapshot'
import { load, ridge } from './ridge'
import { address } from './services/own-services'
import { PASSWORD } from './services/school/people'
import { idle, key, openWorkbench, press } from './workbench'

beforeAll(async () => {
  await openWorkbench()
  await changeServer(`${address}/school/api`)
})

/**
 * Code and PIN are the same for the whole class; the name alone tells the pupils apart.
 */
const enterClass = (name: string) =>
  trySignIn('/auth/student-login', { code: 'G7X3K9', pin: '246810', name, stud_no: '' })

async function says(text: string) {
  await expect.poll(() => $('toast').textContent, { timeout: 5000 }).toContain(text)
  const said = $('toast').textContent
  // Emptied, so that the next wait cannot be met by this message. The full text is returned, as it
  // may also tell of a failure.
  $('toast').textContent = ''
  return said
}

const buttons = () => [...document.querySelectorAll<HTMLElement>('.work-dialog button')]

/** Opens a file that the browser only lets read; `choice` answers the question that has to come. */
async function open(file: string, choice?: string) {
  const dataTransfer = new DataTransfer()
  dataTransfer.items.add(new File([file], '等高线.tolvane'))
  fileDrop(new DragEvent('drop', { dataTransfer }))
  const button = () => buttons().find(({ textContent }) => textContent === choice)
  // Without a `choice` no question may come: it would stay unanswered, and the wait for the
  // message below would run out.
  if (choice) await expect.poll(button).toBeTruthy()
  if (choice) press(button()!)
  await says('已打开项目文件')
  await idle()
}

async function save(layer: string) {
  pushUndo()
  // The layer's name marks who saved, and is what the tests look for when a copy is opened again.
  S.layers[0].name = layer
  key('s', { ctrlKey: true })
  return says('已保存到项目库')
}

/** The names of the projects that the library shows, and whether it speaks of others. */
async function library() {
  await openProjLib()
  const names = [...document.querySelectorAll('.pl-card b')].map(({ textContent }) => textContent)
  const hidesSome = !$('plHidden').hidden
  press('plClose')
  // The flag comes last: `[true]` means that no project is shown but that there are others.
  return [...names, hidesSome]
}

test('at one computer each pupil finds the own work on a class project, old and new, and no other', async () => {
  await load(ridge())
  const project = { ...(await projSnapshot('等高线')), id: 'p1' }
  const handedOut = (ts: number) => JSON.stringify({ ...project, ts })
  // The same project id handed out twice: a minute before this computer's time and a minute after
  // it.
  const [first, second] = [handedOut(Date.now() - 60_000), handedOut(Date.now() + 60_000)]
  projWipeAll()

  // The second pupil opens the file without a `choice`: the copy that the first one saved must not
  // bring up a question.
  for (const name of ['李小山', '王一川']) {
    await enterClass(name)
    await open(first)
    expect(S.layers[0].name).toBe('山脊')
    await save(name)
    await leaveWork()
  }
  expect([user(), await library()]).toEqual([undefined, [true]])

  await enterClass('李小山')
  await open(first, '打开项目库里的')
  expect(S.layers[0].name).toBe('李小山')
  expect(await save('李小山，第二次')).not.toContain('失败')
  // The newer issue opens without a question, under a name of its own, so the earlier work is kept
  // beside it.
  await open(second)
  expect([projName, S.layers[0].name]).toEqual(['等高线（新发的）', '山脊'])
  // This computer's clock is behind that of the teacher.
  await save('李小山，新的')
  await open(second, '打开项目库里的')
  expect(S.layers[0].name).toBe('李小山，新的')
  expect(await library()).toEqual(['等高线（新发的）', '等高线', false])
  await leaveWork()

  await enterClass('王一川')
  expect(await library()).toEqual(['等高线', false])
  await leaveWork()
  await trySignIn('/auth/login', { email: 'lin@school.example', password: PASSWORD })
  // Three names and the flag: as many projects as both pupils have saved together.
  expect(await library()).toHaveLength(4)
})

test('a class project that was opened before its pupil signed in stays as it was handed out', async () => {
  await leaveWork()
  await load(ridge())
  // Another id than in the test before, so the copies saved there play no part.
  const project = { ...(await projSnapshot('山脊')), id: 'p0' }
  projWipeAll()
  // The browser's private folder gives a real file handle that can be written to, without a
  // dialog. The replaced picker hands it over, so a save could reach the file.
  const folder = await navigator.storage.getDirectory()
  const handle = await folder.getFileHandle(`${crypto.randomUUID()}.tolvane`, { create: true })
  const stream = await handle.createWritable()
  await stream.write(JSON.stringify(project))
  await stream.close()
  Object.assign(window, { showOpenFilePicker: async () => [handle] })

  expect(await projOpenFile()).toBe(true)
  await enterClass('李小山')
  await save('李小山')
  expect(await (await handle.getFile()).text()).toBe(JSON.stringify(project))
  // Not awaited yet: it ends only after the question is answered below, and awaiting it here would
  // block the test.
  const again = projOpenFile()
  await expect.poll(() => buttons().length).toBe(3)
  press(buttons().find(({ textContent }) => textContent === '打开项目库里的')!)
  expect([await again, S.layers[0].name]).toEqual([true, '李小山'])
})
