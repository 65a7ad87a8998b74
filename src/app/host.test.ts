/*
 * Runs the built program as a whole and drives its page through a browser, while files, exit codes
 * and opened addresses are checked from outside. All tests share one program folder and one
 * computer with its home folder, so settings and stored files last from one test to the next.
 * Several tests don't start the program themselves and use the run that an earlier one began, so
 * the order matters.
 */
import { existsSync, mkdirSync, readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import { createServer } from 'node:http'
import type { AddressInfo } from 'node:net'
import { delimiter, join } from 'node:path'
import type { Page } from 'playwright'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { buildProgram, newComputer } from '../../test/host'

/** The real host with the built document; the installed browser stands in for the desktop platform. */
let program: string
let computer: ReturnType<typeof newComputer>

/** A small screen whose system shows everything larger. */
const SMALL_SCREEN = '--screen-info={1366x768 devicePixelRatio=1.25}'

beforeAll(() => {
  program = buildProgram()
  // Stands in for the system's opener: each address becomes a line of a file in the home folder,
  // which the test of links reads.
  writeFileSync(join(program, 'xdg-open'), '#!/bin/sh\necho "$1" >> "$HOME/opened"', {
    mode: 0o755,
  })
  // The program folder comes first, so its opener is found before one of the system.
  const PATH = `${program}${delimiter}${process.env.PATH}`
  computer = newComputer(program, { PATH, LC_ALL: 'C' })
})

afterAll(async () => {
  await computer.remove()
  rmSync(program, { recursive: true })
})

const file = (name: string, text: string) => {
  const path = join(computer.home, name)
  writeFileSync(path, text)
  return path
}

/**
 * Gives the path straight to the bridge, without a dialog, so the host alone decides whether it
 * may be written.
 */
const save = (page: Page, path: string) =>
  page.evaluate((filePath) => window.Tolvane!.writeProjectFile('{"saved":true}', filePath), path)

/** Answers a dialog of the host, once it shows this text. */
async function answer(page: Page, text: string, button: string) {
  await page.getByText(text).waitFor()
  await page.getByRole('button', { name: button, exact: true }).click()
}

test('a project opened outside is handed over, can be saved back, also after a restart', async () => {
  // A lone brace is not valid JSON. The complaint about a damaged project thus shows that the file
  // reached the document, and the host has remembered its path by then.
  const first = file('一.tolvane', '{')
  const second = file('二.tolvane', '{')
  const other = file('别的.tolvane', '{')
  const running = computer.start(first)
  const page = await computer.openPage()
  await page.getByText('课堂项目已损坏，打不开').waitFor()

  // Puts the name of the next project into the page, where a locator can wait for it.
  await page.evaluate(() => {
    window.Tolvane!.onOpenProject(({ fileName }) => {
      document.body.dataset.handed = fileName
    })
  })
  // The second start ends by itself with code 0, and the running one receives its file.
  expect(await computer.start(second)).toBe(0)
  await page.locator('[data-handed="二.tolvane"]').waitFor()

  await page.evaluate(() => {
    // The write takes 300 ms, so its mark is found after the restart only if closing waited for
    // it.
    const write = async () => {
      await new Promise((resolve) => setTimeout(resolve, 300))
      localStorage.setItem('last-write', 'done')
    }
    Object.assign(window, { projAutosave: write })
    window.Tolvane!.winControl('close')
  })
  expect(await running).toBe(0)

  // No file is given this time, so the right to write the first one must come from what the host
  // stored.
  computer.start()
  const next = await computer.openPage()
  expect(await next.evaluate(() => localStorage.getItem('last-write'))).toBe('done')
  expect(await save(next, first)).toEqual({ ok: true, filePath: first })
  expect(readFileSync(first, 'utf8')).toBe('{"saved":true}')
  // This file was never opened or chosen, so the write is refused and its content stays.
  expect(await save(next, other)).toMatchObject({ ok: false })
  expect(readFileSync(other, 'utf8')).toBe('{')

  // A browser that has just started has no more room for large terrain on its way to the database.
  await next.evaluate(() => {
    // 32 times 16,000,000 and 20 times 1,000,000 bytes make 532,000,000. They hang on the window
    // so that they aren't collected before the save.
    const sizes = [...Array(32).fill(16_000_000), ...Array(20).fill(1_000_000)]
    Object.assign(window, { full: sizes.map((size) => new Blob([new Uint8Array(size)])) })
  })
  // The character takes three bytes in UTF-8, so the file gets 3,000,000 bytes.
  const long = '山'.repeat(1_000_000)
  const write = ([text, path]: string[]) => window.Tolvane!.writeProjectFile(text, path)
  expect(await next.evaluate(write, [long, second])).toEqual({ ok: true, filePath: second })
  // Comparing to a boolean keeps a failure from printing a million characters.
  expect(readFileSync(second, 'utf8') === long).toBe(true)
  await computer.end()
})

test('work that is written nowhere is not closed without a question', async () => {
  const running = computer.start()
  const page = await computer.openPage()
  await page.click('#btnStart')
  await page.click('#ptAuto')
  await page.click('#spAdd')
  // The same call is used twice: it brings the question after the first click on #ptAuto, and ends
  // the program without one after the second.
  const close = () => page.evaluate(() => window.Tolvane!.winControl('close'))
  await close()
  await answer(page, '有内容还没有保存', '返回')
  // Going back from the question must leave the work as it was, with both pages.
  expect(await page.textContent('#ptPageAll')).toBe('2')
  await page.click('#ptAuto')
  await close()
  expect(await running).toBe(0)
})

test('files are stored without replacing others, and what fails is said', async () => {
  // A folder with the name of a project can't be read as a file, so the host has to say so and
  // show its path.
  const folder = join(computer.home, '打不开.tolvane')
  mkdirSync(folder)
  computer.start(folder, SMALL_SCREEN)
  const page = await computer.openPage()
  await answer(page, folder, '好')

  const place = join(computer.home, 'Downloads')
  // The same name is handed out twice. The first time it is free; the second time it is taken, and
  // counting from 1 gives "图 (1).txt".
  for (const name of ['图.txt', '图 (1).txt']) {
    await page.evaluate(() => {
      const link = document.createElement('a')
      link.href = URL.createObjectURL(new Blob(['高程']))
      link.download = '图.txt'
      link.click()
    })
    await answer(page, join(place, name), '好')
    expect(readFileSync(join(place, name), 'utf8')).toBe('高程')
  }

  // A host that can't write down what it remembers, as on a full disk, still saves elsewhere.
  mkdirSync(join(computer.home, 'settings', 'host.json.new'))
  // The folder made above has the name of the half-written settings, so writing them fails. The
  // chosen path is held in memory before that, which is enough for this save. The promise isn't
  // awaited yet, because it settles only after the dialog is answered.
  const saved = page.evaluate(() => window.Tolvane!.saveProjectFile('{}', '地形/剖面:1'))
  await answer(page, '项目另存为', '保存')
  // The slash and the colon can't stand in a file name, so each becomes an underscore.
  const filePath = join(computer.home, '地形_剖面_1.tolvane')
  expect(await saved).toEqual({ ok: true, filePath })
  expect(existsSync(filePath)).toBe(true)

  const canceled = page.evaluate(() => window.Tolvane!.openProjectFile())
  await answer(page, '打开项目文件', '取消')
  expect(await canceled).toEqual({ canceled: true })
})

test('the whole window is in sight, also on a small screen', async () => {
  // Nothing is started here: the window is that of the test before, which set the small screen.
  const page = await computer.openPage()
  const measure = () => [screenX, screenY, screenX + outerWidth, screenY + outerHeight]
  const [left, top, right, bottom] = await page.evaluate(measure)
  expect(Math.min(left, top)).toBeGreaterThanOrEqual(0)
  // 1366 / 1.25 is 1092.8 and 768 / 1.25 is 614.4 in units of the page; 2 more are tolerated.
  expect(right).toBeLessThan(1366 / 1.25 + 2)
  expect(bottom).toBeLessThan(768 / 1.25 + 2)
})

/** Hands out a file, asks for windows and goes on to a site, when it has loaded and at each press. */
const MODEL = `<body style="height:100vh"><script>
  const act = () => {
    const link = document.createElement('a')
    link.href = URL.createObjectURL(new Blob(['气温']))
    for (link.download of ['气温.csv', '更新.exe']) link.click()
    const blank = open('')
    if (blank) blank.location = 'https://blank.example/'
    open('https://frame.example/')
  }
  act()
  onclick = act
</script><iframe src="mailto:unasked@model.example">`

test('links open outside, and what a model hands out waits for a press in it', async () => {
  const page = await computer.openPage()
  // The file doesn't exist until the first address is opened, which counts as an empty list.
  const opened = () => {
    const path = join(computer.home, 'opened')
    return existsSync(path) ? readFileSync(path, 'utf8').trim().split('\n') : []
  }
  await page.evaluate((srcdoc) => {
    const frame = document.createElement('iframe')
    // The sandbox permits popups and downloads, so what stops them must be the host.
    frame.sandbox.add('allow-scripts', 'allow-popups', 'allow-downloads')
    Object.assign(frame, { srcdoc, title: '水循环' })
    // The frame covers the whole window, so the clicks below land in it.
    frame.style.cssText = 'position:fixed;inset:0;z-index:9999;width:100%;height:100%'
    document.body.append(frame)
  }, MODEL)
  const links = ['https://page.example/', 'mailto:teacher@school.example', 'tel:+861012345678']
  // The last address is no web, mail or phone address, so it must be missing from the list.
  for (const link of [...links, 'file:///etc/hostname']) {
    await page.evaluate((address) => window.Tolvane!.openOutside(address), link)
  }
  await expect.poll(opened, { timeout: 10_000 }).toEqual(links)
  // The model has already tried everything once while loading; without a press no question may
  // appear.
  expect(await page.locator('dialog[open]').count()).toBe(0)

  // The host hears of presses a moment after the model is there.
  while (!(await page.getByText('模型「水循环」要保存一个文件').isVisible())) {
    // A press makes the model hand out both files again, but it lets just one through: the
    // question is for the first, and the second is dropped.
    await page.mouse.click(300, 300)
    await page.waitForTimeout(400)
  }
  await page.getByRole('button', { name: '保存', exact: true }).click()
  const stored = () => readdirSync(join(computer.home, 'Downloads'))
  await expect.poll(stored).toContain('气温.csv')
  await page.locator('iframe[title=水循环]').evaluate((frame) => frame.remove())
  expect(stored()).not.toContain('更新.exe')
  // Blank windows that the model opened must be gone, since their opener is a frame.
  expect(page.context().pages()).toEqual([page])
  // Neither the model's site nor the mail address in its inner frame may have been opened.
  expect(opened()).toEqual(links)
})

test('a model of the web finds again what it kept', async () => {
  const page = await computer.openPage()
  // The page counts its visits in its own storage and shows the number as its title: 1 + 0 at
  // first, then 1 + 1.
  const visits =
    '<script>document.title = localStorage.n = 1 + Number(localStorage.n ?? 0)</script>'
  const server = createServer((_request, response) => {
    response.setHeader('content-type', 'text/html').end(visits)
  })
  await new Promise<void>((resolve) => server.listen(0, '127.0.0.1', resolve))
  const { port } = server.address() as AddressInfo
  for (const visit of ['1', '2']) {
    await page.evaluate((address) => {
      const frame = document.createElement('iframe')
      // Without its own origin the frame couldn't use localStorage at all.
      frame.sandbox.add('allow-scripts', 'allow-same-origin')
      Object.assign(frame, { src: address, title: '气候' })
      document.body.append(frame)
    }, `http://127.0.0.1:${port}/`)
    const frame = page.locator('iframe[title=气候]')
    await expect.poll(() => frame.contentFrame().locator('title').textContent()).toBe(visit)
    // The next round builds a new frame at the same address, so only stored data can carry the
    // count over.
    await frame.evaluate((element) => element.remove())
  }
  server.close()
})

test('map tiles can be drawn into pictures, whatever their server says', async () => {
  // The answer has no header that lets other origins read it, so by itself the browser would
  // refuse it to the page.
  const server = createServer((_request, response) => response.end('tile'))
  await new Promise<void>((resolve) => server.listen(0, '127.0.0.1', resolve))
  const { port } = server.address() as AddressInfo
  const page = await computer.openPage()
  const get = (path: string) =>
    page.evaluate(
      (address) =>
        fetch(address).then(
          ({ status }) => status,
          () => 'refused',
        ),
      `http://127.0.0.1:${port}/${path}`,
    )
  expect(await get('appmaptile?x=1&y=2&z=3')).toBe(200)
  // The same server at another path stays unreadable: the exception holds for tiles, not for a
  // whole host.
  expect(await get('account')).toBe('refused')
  server.close()
})

test('the document stays in its window, and frames have no way to the host', async () => {
  const page = await computer.openPage()
  const address = page.url()
  // Neither going back nor the file address below may take the window away from the document.
  await page.evaluate(() => history.back())
  const found = await page.evaluate(async () => {
    location.href = 'file:///etc/hostname'
    // An empty frame has the origin of the document, so its global names can be listed from here.
    const frame = document.createElement('iframe')
    document.body.append(frame)
    const states: boolean[] = []
    window.Tolvane!.onWinState((isMaximized) => states.push(isMaximized))
    window.Tolvane!.winControl('max')
    // The window changes its size some time after the call, so its state needs a moment to arrive.
    await new Promise((resolve) => setTimeout(resolve, 600))
    window.Tolvane!.winControl('max')
    await new Promise((resolve) => setTimeout(resolve, 600))
    const refused = await window.Tolvane!.getText('http://127.0.0.1/')
    const inFrame = Object.keys(frame.contentWindow!).filter((name) => /Tolvane|toHost/.test(name))
    return { states, refused, inFrame }
  })
  expect(page.url()).toBe(address)
  // It began maximized, since the screen is small.
  expect(found.states).toEqual([false, true])
  // The host answers with a refusal instead of an exception, since the address isn't https.
  expect(found.refused).toEqual({ ok: false, error: '仅支持 https 地址' })
  expect(found.inFrame).toEqual([])
})
