/*
 * Puts models, which are web pages in frames, into lessons and checks how they are stored, found,
 * loaded and kept from taking the keyboard. A test inserts a page or a window, waits until its
 * frame is there, and then acts with the mouse and the keys of a real browser. Small models
 * written here report by `postMessage`, and their messages gather in the one list `told`, which is
 * emptied before a step whose answers are compared. The sign-in, the lesson and the user's own
 * models are shared, so later tests also meet what earlier ones left.
 */
import { beforeAll, expect, test, vi } from 'vitest'
import { userEvent } from 'vitest/browser'
import { pause } from '../src/core/basics/timing'
import { runCommand } from '../src/core/joints/commands'
import { changeServer, signOut, trySignIn } from '../src/core/outside/server'
import { insertModelPage } from '../src/embeds/models/insert'
import { insertModelWindow } from '../src/embeds/models/insert-window'
import {
  addOwnModel,
  deleteOwnModel,
  getOwnModel,
  listOwnModels,
  modelsLeftOut,
} from '../src/embeds/models/own-models'
import { enterMapWorkspace, lessonStartTeach } from '../src/lesson/deck/modes'
import { addSlide, lessonApply } from '../src/lesson/deck/pages'
import { renderObjects } from '../src/lesson/page/draw-objects'
import { lessonSel, selectObjects } from '../src/lesson/page/selection'
import { picturePages } from '../src/lesson/pictures/picture-pages'
import { LESSON } from '../src/lesson/records/state'
import { setView } from '../src/mapview/hand/tools'
import { projRestore } from '../src/project/workspace/restore'
import { projSnapshot } from '../src/project/workspace/snapshot'
import { address, foreignAddress, foreignRequests, requests } from './services/own-services'
import { PASSWORD } from './services/school/people'
import { doublePress, drag, enter, openWorkbench, press, redo, undo } from './workbench'

const $$ = <E extends Element = HTMLElement>(selector: string) => [
  ...document.querySelectorAll<E>(selector),
]
/**
 * Searches the shown page alone. The frame of a page that was left can stay in `#modelPage`, so
 * without `.on` the frame of another page could be found.
 */
const onPage = (selector: string) => $$(`#modelPage .on ${selector}`)[0]
const shownFrame = () => onPage('iframe') as HTMLIFrameElement | undefined
/**
 * Undefined when no card is on the page; the test of the arrow keys waits for this before it
 * presses the model.
 */
const card = () => onPage('.model-card')?.textContent

/** What models told. Nobody can look into their frames. */
const told: unknown[] = []
window.addEventListener('message', ({ data }) => told.push(data))

beforeAll(async () => {
  await openWorkbench()
  await changeServer(`${address}/school/api`)
  await trySignIn('/auth/login', { email: 'lin@school.example', password: PASSWORD })
  // The server greets whoever comes for the first time.
  const greeting = () => $$('.dialog-mask #npLater')[0]
  await vi.waitUntil(greeting, 9000)
  greeting().click()
})

/** "阶地" in GBK, as an older page is saved. */
const NAME = new Uint8Array([0xbd, 0xd7, 0xb5, 0xd8])
/**
 * The title stands in the file as raw bytes, so it reads 阶地 only if the charset that the page
 * names is obeyed. Its script stores one value by `setItem` and one as a property, and then
 * presses its own link: the new hash sets off the message. `parentPage` stays `closed` when
 * reading the title of the parent throws.
 */
const own = new File(
  [
    '<html><head><meta charset="gb2312"><title>',
    NAME,
    `</title></head><body><a href="#end">end</a><p id="end"></p><script>
      localStorage.setItem('step', 3)
      localStorage.more = 'x'
      let parentPage = 'closed'
      try { parentPage = parent.document.title } catch {}
      onhashchange = () => parent.postMessage(
        [document.title, localStorage.getItem('step'), localStorage.length, location.hash, parentPage], '*')
      document.querySelector('a').click()
    </script></body></html>`,
  ],
  '阶地.HTML',
)

/**
 * A `DataTransfer` is the way for a script to get a `FileList`. Setting `files` raises no event,
 * so the change is sent by hand, and it bubbles for listeners further up.
 */
function choose(field: Element, file: File) {
  const files = new DataTransfer()
  files.items.add(file)
  Object.assign(field, { files: files.files })
  field.dispatchEvent(new Event('change', { bubbles: true }))
}

/**
 * In order: the title, the stored step, the number of stored entries, the hash and the parent's
 * title. The step is the text '3' though the number 3 was set, as the storage keeps text; the 2
 * counts `step` and `more`.
 */
const RAN = ['阶地', '3', 2, '#end', 'closed']

test('an own model runs as in a browser, is not in the file, and gets its file back elsewhere', async () => {
  const empty = JSON.stringify(await projSnapshot())
  // Opens the empty lesson first and clears `told` in between, so that a message found later comes
  // from the lesson in `text` and not from a frame that was there before.
  const open = async (text: string) => {
    await projRestore(JSON.parse(empty))
    told.length = 0
    await projRestore(JSON.parse(text))
  }
  press($$('.mw-tab')[0])
  choose($$('#mwFile')[0], own)
  await expect.poll(() => $$('#mwMine .mw-card b')[0]?.textContent).toBe('阶地')
  // The platform's models, which may have come by now, have such buttons, too.
  const [insert] = $$('#mwMine .mw-card .primary')
  insert.scrollIntoView({ block: 'center' })
  press(insert)
  press($$('#mwPages .btn')[0])
  // The dialog is closed, and the model took index 0, in front of the only page there was.
  expect([$$('#modelWorld').length, LESSON.cur, LESSON.slides.length]).toEqual([0, 0, 2])
  await expect.poll(() => told).toContainEqual(RAN)

  const saved = JSON.stringify(await projSnapshot())
  // This word occurs in the code of the model, so finding it would mean that the file itself was
  // written into the lesson.
  expect(saved).not.toContain('onhashchange')
  const [{ id }] = await listOwnModels()
  expect(modelsLeftOut()).toEqual([{ id, name: '阶地' }])

  // A model deleted like this still runs when a saved lesson that uses it is opened. Its file is
  // asked for only after the whole database is gone, as the next step shows.
  await deleteOwnModel(id)
  await open(saved)
  await expect.poll(() => told).toContainEqual(RAN)

  // The browser reports success only when no connection to the database is open any more, so the
  // lesson is not opened before the files are really gone.
  await new Promise((resolve) => {
    indexedDB.deleteDatabase('tolvane.models.v1').onsuccess = resolve
  })
  await open(saved)
  await expect.poll(card).toContain('还没有这个模型的文件')
  told.length = 0
  choose(onPage('input'), own)
  await expect.poll(() => told).toContainEqual(RAN)
  // The file chosen again is kept under the id that the lesson names, so its pages find it without
  // being changed.
  expect((await listOwnModels())[0].id).toBe(id)
})

test('a page keeps its picture when a model comes before it', async () => {
  addSlide()
  const page = LESSON.slides[LESSON.cur]
  await expect.poll(() => page.thumb, { timeout: 5000 }).toBeDefined()
  const { thumb } = page
  const lookAt = async () => {
    // Longer than a page that is only leafed past.
    await pause(800)
    renderObjects()
  }
  await lookAt()
  // The model takes the index of the page, which moves up by one. A picture that is still on its
  // way and is filed by index would now land at the wrong page.
  const model = insertModelPage(
    { name: '模型', url: `${address}/school/models/sun.html` },
    LESSON.cur,
    'before',
  )!
  // Only when the model has its own picture can it be told whether that one replaced the picture
  // of the page.
  await expect.poll(() => model.thumb, { timeout: 5000 }).toBeDefined()
  expect(page.thumb).toBe(thumb)
  undo()
  await lookAt()
  redo()
  await pause(800)
  expect([LESSON.slides[LESSON.cur], page.thumb]).toEqual([model, thumb])
})

test('models of the world are found by words and lines, and come to stand where it was asked', async () => {
  runCommand('models')
  // The count comes first and then a name for each card, so the five models give a list of six.
  const found = () => [
    $$('#mwCount')[0].textContent,
    ...$$('#mwGrid b').map((name) => name.textContent),
  ]
  await expect.poll(found).toHaveLength(6)
  const all = found()
  expect(all[0]).toBe('5 / 5')
  enter('mwSearch', '阶地')
  await expect.poll(found).toEqual(['1 / 5', '河流阶地的形成'])
  enter('mwSearch', '')
  press($$('[data-line=pel]')[0])
  await expect.poll(found).toEqual(['1 / 5', '用地规划沙盘'])
  press($$('[data-line=""]')[0])
  await expect.poll(found).toEqual(all)

  // Both buttons of the second page are tried. The plain one inserts before it, which gives index
  // 1, and the primary one after it, which gives index 2: `1 + n` in both rounds. The undo puts
  // the lesson back, so that the second round starts from the same pages.
  for (const [n, side] of ['.btn:not(.primary)', '.primary'].entries()) {
    runCommand('models')
    await expect.poll(found).toEqual(all)
    const [insert] = $$('#mwGrid .primary')
    insert.scrollIntoView({ block: 'center' })
    press(insert)
    // Just one page carries a note, and it is the one marked as current.
    expect($$('#mwPages small').map((note) => note.closest('li')!.className)).toEqual(['on'])
    press($$(`#mwPages li:nth-child(2) ${side}`)[0])
    const { title } = LESSON.slides[LESSON.cur]
    expect([LESSON.cur, title]).toEqual([1 + n, '正午太阳高度与影子'])
    undo()
  }
  // One that is tried alone can be put in from there, also beside the lesson.
  enterMapWorkspace()
  runCommand('models')
  await expect.poll(found).toEqual(all)
  press($$('#mwGrid .mw-cover')[0])
  expect($$('#mwViewName')[0].textContent).toBe('正午太阳高度与影子')
  press('mwViewInsert')
  press($$('#mwPages .btn')[0])
  // Inserting from the map workspace leads back into preparation, with the model as the first
  // page.
  expect([LESSON.mode, LESSON.slides[0].title]).toEqual(['prep', '正午太阳高度与影子'])
  undo()
})

test('the token goes to the guarded pages alone, no script of a project runs, and cards say what is missing', async () => {
  const show = (url: string) => insertModelPage({ name: '模型', url })
  show(`${address}/school/quenby.html?gt=old`)
  // A token that came with the address must not stay in the record of the page, since that is what
  // gets saved.
  expect(JSON.stringify(LESSON.slides)).not.toContain('gt=')
  const guarded = async () =>
    (await requests('quenby')).filter(({ method }) => method === 'GET').map((one) => one.address)
  // The first of the two requests has to carry a token of at least eight characters. The `old` of
  // the given address has three, so it can't pass for one.
  await expect.poll(guarded).toEqual([expect.stringMatching(/\?gt=\w{8,}$/), expect.anything()])

  // Such a page could read the sign-in, which the same website keeps.
  const trusted = () => shownFrame()?.sandbox.contains('allow-same-origin')
  const brought = `${address}/school/models/terraces.html?brought`
  for (const [url, isTrusted] of [
    [`${address}/school/quenby.html`, true],
    [brought, false],
  ] as const) {
    show(url)
    await expect.poll(trusted).toBe(isTrusted)
  }

  // Users can have put a page there.
  show(`${address}/school/models/sun.html`)
  const sun = async () => (await requests('sun.html')).map((one) => one.address)
  // Waits for a second request, so that the check below doesn't pass merely because it looked too
  // early.
  await expect.poll(async () => (await sun()).length).toBeGreaterThan(1)
  expect(new Set(await sun())).toEqual(new Set(['/school/models/sun.html']))

  // Inserting takes the token out of an address, so it is written into the record afterwards, and
  // `lessonApply` then shows the page as if it had been saved that way.
  const old = insertModelPage({ name: '旧文件', url: `${foreignAddress}/quenby.html` })!
  const { model } = old as { model: { url: string } }
  model.url += '?gt=old'
  lessonApply(LESSON.cur)
  const seen = async () => (await foreignRequests()).filter((one) => one.address.includes('seen'))
  await expect.poll(seen).not.toEqual([])
  const all = JSON.stringify(await foreignRequests())
  expect(all).not.toMatch(/gt=|tolvane|Tolvane/)

  // Each address fails in its own way: a script instead of a page, a port where nothing is
  // expected to answer, and a file that the server doesn't have.
  const missing = {
    'javascript:parent.postMessage(localStorage.length,"*")': '不能在课件里打开',
    'http://127.0.0.1:9/model.html': '暂时连不上',
    [`${address}/school/models/gone.html`]: '已经没有这个模型',
  }
  told.length = 0
  for (const [url, why] of Object.entries(missing)) {
    show(url)
    await expect.poll(card).toContain(why)
  }
  // Had the script in the first address run, `told` would hold a number.
  expect([shownFrame(), told]).toEqual([undefined, []])
})

/** Tells how often it was pressed, and takes the keys when it has loaded. */
const STEPS = `<body style="height:100vh" tabindex="0"><script>
  let step = 0
  onload = () => document.body.focus()
  onclick = () => parent.postMessage(++step, '*')
</script>`

/** Puts that model among the user's own. */
async function stepsModel() {
  const own = await addOwnModel('steps', STEPS)
  return { name: own.name, modelId: own.id }
}

/**
 * Presses a model until it answers: it loads for a while. On a busy machine a single press into a frame
 * can take longer than a poll may.
 */
async function pressTill(element: Element, count: number) {
  // Emptied first, so that only answers to this call count. An answer that comes late can lead to
  // one press more, so there may be more than `count` in the end.
  told.length = 0
  while (told.length < count) await userEvent.click(element)
}

test('a model in a window is moved as all objects are, until it is entered', async () => {
  addSlide()
  const object = insertModelWindow(await stepsModel())!
  // With nothing selected, a selection seen later can only come from the click.
  selectObjects([])
  await expect.poll(() => $$('.model-window iframe').length).toBe(1)
  // Its middle is that of the page.
  const page = $$('#pageWrap')[0]
  // The mouse of the test finds it by this.
  page.dataset.testid = 'page'
  // The click has to select the object and must not reach the model, which would answer with a
  // number.
  const isMoved = async () => {
    told.length = 0
    await userEvent.click(page)
    return lessonSel() === object && !told.length
  }
  expect(await isMoved()).toBe(true)
  // The double press enters the model, and from then on presses go to it. The exit button gives
  // them back to the page, which the last check proves.
  await userEvent.dblClick(page)
  await pressTill(page, 2)
  await userEvent.click($$('.model-exit')[0])
  expect(await isMoved()).toBe(true)
})

/** Tries to take the keys when it is told to, by two ways, and tells when it gets or loses them. */
const GREEDY = `<body tabindex="0"><script>
  onmessage = () => {
    document.body.focus()
    window.focus()
    parent.postMessage(document.hasFocus(), '*')
  }
  onfocus = onblur = ({ type }) => parent.postMessage(type, '*')
</script>`

test('a model that was pressed keeps the keys, one that takes them unasked does not', async () => {
  const { id: modelId } = await addOwnModel('greedy', GREEDY)
  addSlide()
  insertModelWindow({ name: 'greedy', modelId })
  // `:only-child` matches when nothing else stands beside the frame, which is taken here as the
  // sign that it has loaded.
  const loaded = () => $$<HTMLIFrameElement>('.model-window [title=greedy]:only-child')[0]
  await expect.poll(loaded).toBeTruthy()
  const frame = loaded()
  press('btnAiTop')
  const [field] = $$('#aiInput')
  await userEvent.type(field, '1')
  told.length = 0
  frame.contentWindow!.postMessage('', '*')
  // The model tried both ways and then told that it has no focus. No `focus` came before that, so
  // neither way worked even for a moment.
  await expect.poll(() => told).toEqual([false])
  // Pages of the web can't be kept from it.
  frame.focus()
  // Here the frame does get the keys, but loses them again, and the field has them back without a
  // press by the user.
  await expect.poll(() => told).toEqual([false, 'focus', 'blur'])
  await expect.poll(() => document.activeElement).toBe(field)
  press('btnAiTop')

  lessonStartTeach()
  told.length = 0
  await userEvent.click(frame)
  // After a real press the model keeps the keys: no `blur` follows, also not when the objects are
  // drawn again.
  await expect.poll(() => told).toEqual(['focus'])
  renderObjects()
  // Moving the mouse off the model, onto a button of the lesson, ends its hold on the keys.
  await userEvent.hover($$('#teachExit')[0])
  await expect.poll(() => told).toEqual(['focus', 'blur'])
  // The press is over, though the browser remembers it for some seconds.
  frame.contentWindow!.postMessage('', '*')
  await expect.poll(() => told).toEqual(['focus', 'blur', false])
  await userEvent.click($$('#teachExit')[0])
})

test('a model that keeps taking the keys from somebody who types is stopped', async () => {
  const { id: modelId } = await addOwnModel('thief', GREEDY)
  addSlide()
  insertModelWindow({ name: 'thief', modelId })
  const thief = () => $$<HTMLIFrameElement>('.model-window [title=thief]:only-child')[0]
  await expect.poll(thief).toBeTruthy()
  press('btnAiTop')
  const [field] = $$('#aiInput')
  // Each round takes the keys right after a letter was typed. Twice the field gets them back and
  // the model stays; after the third time its frame is gone, and a message stands in the window.
  for (const letter of '123') {
    await userEvent.type(field, letter)
    thief().focus()
    await expect.poll(() => document.activeElement).toBe(field)
  }
  expect(thief()).toBeUndefined()
  expect($$('.model-window')[0].textContent).toContain('抢走键盘')
  press('btnAiTop')
})

test('a model can not take the keys from a field below the mouse, and gets them by its second press', async () => {
  const { id: modelId } = await addOwnModel('near', GREEDY)
  insertModelPage({ name: 'near', modelId })
  await expect.poll(() => onPage('iframe:only-child')).toBeTruthy()
  press('btnAiTop')
  const [field] = $$('#aiInput')
  await userEvent.click(field)
  const model = onPage('.model-box')
  // The mouse lies over the model without having pressed it, which must not count as asking for
  // it.
  await userEvent.hover(model)
  // Somebody reads what is asked, or looks for a key.
  await pause(500)
  told.length = 0
  shownFrame()!.focus()
  await expect.poll(() => told).toEqual(['focus', 'blur'])
  await expect.poll(() => document.activeElement).toBe(field)
  await userEvent.click(model)
  // The first press only leaves the field, so the keys belong to nobody. The second one gives them
  // to the model, hence the third message.
  expect(document.activeElement).toBe(document.body)
  await userEvent.click(model)
  await expect.poll(() => told).toEqual(['focus', 'blur', 'focus'])
  // The poll is content with a moment of focus. After the pause it shows whether the model has
  // kept it.
  await pause(100)
  expect(document.activeElement).toBe(shownFrame())
  press('btnAiTop')
})

test('a model that ends a text by taking the keys does not get what is typed on', async () => {
  const { id: modelId } = await addOwnModel('near', GREEDY)
  insertModelPage({ name: 'near', modelId })
  await expect.poll(() => onPage('iframe:only-child')).toBeTruthy()
  runCommand('prepAddText')
  const text = () => $$('#decoObjects > g')[0]
  await expect.poll(text).toBeTruthy()
  doublePress(text())
  await userEvent.keyboard('a')
  told.length = 0
  // The list grows by a `focus` and a `blur` per round, so two messages are expected first and
  // four in the end. The second try comes when the text may have ended already, and must fail as
  // well.
  for (const times of [1, 2]) {
    shownFrame()!.focus()
    await expect.poll(() => told).toEqual(['focus', 'blur', 'focus', 'blur'].slice(0, 2 * times))
  }
  expect(LESSON.slides[LESSON.cur].deco).toMatchObject([{ text: 'a' }])
})

test('whoever has opened a dialog and thinks before typing keeps the keys', async () => {
  insertModelPage(await stepsModel())
  await expect.poll(() => onPage('iframe:only-child')).toBeTruthy()
  await userEvent.click($$('#btnCloudAcc')[0])
  // Whatever the dialog itself put the focus on; nothing is typed, so the model can't be refused
  // because of a key pressed just now.
  const field = document.activeElement
  await pause(500)
  shownFrame()!.focus()
  await expect.poll(() => document.activeElement).toBe(field)
  await userEvent.keyboard('{Escape}')
})

test('a window that names no model takes a file, and has it in the saved lesson', async () => {
  addSlide()
  const object = insertModelWindow({ name: '旧课件' })!
  const chooser = () => $$('.model-window input')[0]
  await expect.poll(chooser).toBeTruthy()
  told.length = 0
  choose(chooser(), own)
  await expect.poll(() => told).toContainEqual(RAN)
  expect(await getOwnModel(object.modelId!)).toBeTruthy()
  expect(JSON.stringify(await projSnapshot())).toContain(`"modelId":"${object.modelId}"`)
})

test('a page that names no model takes a file, also when its lesson was opened anew', async () => {
  const old = insertModelPage({ name: '旧课件', modelId: 'unknown' })!
  // The id is taken out after inserting, so that the record has a name alone.
  old.model = { name: '旧课件' }
  lessonApply(LESSON.cur)
  await expect.poll(() => onPage('input')).toBeTruthy()
  await projRestore(JSON.parse(JSON.stringify(await projSnapshot())))
  told.length = 0
  choose(onPage('input'), own)
  await expect.poll(() => told).toContainEqual(RAN)
  // Restoring builds new records, so the page is looked up by its id; `old` is no longer part of
  // the lesson.
  expect(LESSON.slides.find(({ id }) => id === old.id)).toHaveProperty('model.modelId')
})

test('in class the bar and the arrow keys turn pages, and a model stays at its step', async () => {
  // For some seconds the browser can't tell such a press from one in the model.
  await userEvent.keyboard('{ArrowLeft}')
  const at = LESSON.slides.indexOf(insertModelPage(await stepsModel())!)
  // Gives the button for the next page somewhere to go. The new page becomes the current one, so
  // `lessonApply` goes back to the model.
  addSlide()
  lessonApply(at)
  lessonStartTeach()
  await expect.poll(shownFrame).toBeTruthy()
  const frame = shownFrame()!
  await expect.poll(card).toBe(undefined)
  // The model asks for the focus as soon as it loads, and must not have got it.
  expect(document.activeElement).toBe(document.body)
  await pressTill(frame, 3)
  const step = told.at(-1) as number
  await expect.poll(() => document.activeElement === frame).toBe(true)
  // Signing out in the middle of a class must not load the model anew, which would set its steps
  // back.
  signOut()
  await userEvent.click($$('#teachNext')[0])
  expect(LESSON.cur).toBe(at + 1)
  await userEvent.keyboard('{ArrowLeft}')
  // The arrow key turned the page although the model had been pressed before, and the frame is
  // still there.
  expect([LESSON.cur, shownFrame()]).toEqual([at, frame])
  await pressTill(frame, 1)
  // Loaded anew it would begin with 1.
  expect(told[0]).toBeGreaterThan(step)
  const reach = () => $$('#teachBar')[0].getBoundingClientRect()
  const { top } = reach()
  // All of it can be pressed.
  expect(frame.getBoundingClientRect().bottom).toBeLessThanOrEqual(top)
  drag(['teachPage', { x: 0, y: 0 }])
  expect(reach().bottom).toBeLessThan(top)
  await userEvent.click($$('#teachExit')[0])
  expect(LESSON.mode).toBe('prep')
})

/**
 * Sounds once it was pressed, and uses some keys itself. Tells whether that sounds, whether a new sound
 * does, and what was typed.
 */
const LIVELY = `<input style="position:fixed;inset:0 auto auto 0;height:200px"><script>
  let sound
  onpointerdown = () => sound = new AudioContext()
  document.onkeydown = ({ key }) => key !== 'PageUp'
  onmessage = async () => {
    const beep = new AudioContext()
    await new Promise((resolve) => setTimeout(resolve, 100))
    const sounds = [sound, beep].map((one) => one?.state === 'running')
    parent.postMessage([...sounds, document.querySelector('input').value], '*')
    beep.close()
  }
</script>`

test('a pressed model leaves the keys of a presenter to the lesson, and is silent on other pages', async () => {
  const { id: modelId } = await addOwnModel('lively', LIVELY)
  const at = LESSON.slides.indexOf(insertModelPage({ name: 'lively', modelId })!)
  addSlide()
  lessonApply(at)
  lessonStartTeach()
  await expect.poll(() => onPage('iframe:only-child')).toBeTruthy()
  const frame = shownFrame()!
  // One message brings one answer, about a tenth of a second later: whether the sound of the last
  // press runs, whether a new one does, and the text of the field.
  const tells = async () => {
    told.length = 0
    frame.contentWindow!.postMessage('', '*')
    await expect.poll(() => told.length).toBe(1)
    return told[0]
  }
  const isDark = () => document.body.matches('.screen-off')
  // This spot lies in the model's input field, so `b` and PageDown belong to what is typed: the
  // screen stays lit and the page stays.
  await userEvent.click(frame, { position: { x: 20, y: 20 } })
  await userEvent.keyboard('ab{PageDown}')
  await expect.poll(tells, { timeout: 5000 }).toEqual([true, true, 'ab'])
  expect([isDark(), LESSON.cur]).toEqual([false, at])

  // A press in the middle, away from the field, so that keys aren't typed. The model still uses
  // PageUp itself by returning `false`, and the page stays; it leaves `b` alone, which darkens the
  // screen.
  await userEvent.click(frame)
  await userEvent.keyboard('{PageUp}')
  await userEvent.keyboard('b')
  await expect.poll(isDark).toBe(true)
  await userEvent.keyboard('b')
  expect([isDark(), LESSON.cur]).toEqual([false, at])
  await userEvent.click(frame)
  await userEvent.keyboard('{PageDown}')
  await expect.poll(() => LESSON.cur).toBe(at + 1)
  // On the next page neither the old sound nor a new one runs. The `ab` is still in the field, so
  // the model was silenced and not loaded anew.
  await expect.poll(tells, { timeout: 5000 }).toEqual([false, false, 'ab'])
  await userEvent.click($$('#teachExit')[0])
})

test('in class a model of the web has the keys as long as it is used', async () => {
  const model = { name: '太阳', url: `${address}/school/models/sun.html` }
  const at = LESSON.slides.indexOf(insertModelPage(model)!)
  addSlide()
  lessonApply(at)
  lessonStartTeach()
  await expect.poll(() => onPage('iframe:only-child')).toBeTruthy()
  const frame = shownFrame()!
  await userEvent.click(frame)
  await expect.poll(() => document.activeElement).toBe(frame)
  // Nothing is pressed meanwhile: the keys come back to the lesson by themselves, and PageDown
  // then turns the page.
  await expect.poll(() => document.activeElement, { timeout: 9000 }).toBe(document.body)
  await userEvent.keyboard('{PageDown}')
  expect(LESSON.cur).toBe(at + 1)
  await userEvent.click($$('#teachExit')[0])
})

test('pictures of all pages leave no model over the page shown', async () => {
  addSlide()
  setView('map')
  insertModelPage({ name: '模型', url: `${address}/school/models/sun.html` })
  addSlide()
  // The page shown last has no model, while one before it has, so a frame left over from taking
  // pictures would be found.
  await picturePages(LESSON.slides, 96, () => {})
  expect(onPage('*')).toBeUndefined()
})

test('the model that was put in last is the first of the list', async () => {
  const ids: string[] = []
  for (const name of ['旧', '新']) {
    // `unshift` puts the later id in front, the order that the list must have. The pause keeps the
    // two from being added within the same millisecond.
    ids.unshift((await addOwnModel(name, '')).id)
    await pause(2)
  }
  expect((await listOwnModels()).slice(0, 2).map(({ id }) => id)).toEqual(ids)
})
