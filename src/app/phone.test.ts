/*
 * Plays the whole way between the program and a phone: one browser page stands for the phone,
 * while another, opened through the computer helper, drives window.Tolvane. The first two tests
 * share one running program, so its remote state carries over from one to the next. The last test
 * calls lanAddresses directly with made-up interfaces.
 */
import { rmSync } from 'node:fs'
import { type Browser, chromium, type Page } from 'playwright'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { buildProgram, newComputer } from '../../test/host'
import { chromiumPath } from '../../tools/chromium'
import { lanAddresses } from './remote/addresses'

let program: string
let computer: ReturnType<typeof newComputer>
let browser: Browser
let page: Page

beforeAll(async () => {
  program = buildProgram()
  computer = newComputer(program)
  browser = await chromium.launch({ executablePath: chromiumPath() })
  computer.start()
  page = await computer.openPage()
})

// The program's files are deleted last, after the browser has closed and the computer's removal
// has finished.
afterAll(async () => {
  await browser.close()
  await computer.remove()
  rmSync(program, { recursive: true })
})

const startRemote = () => page.evaluate(() => window.Tolvane!.remoteStart())
const isOnline = () => page.evaluate(async () => (await window.Tolvane!.remoteInfo()).online)

test('a phone pairs, asks and reads the answer, until the computer stops', async () => {
  const { ok, port, code } = await startRemote()
  expect(ok).toBe(true)
  await page.evaluate(() => {
    window.Tolvane!.onRemoteAsk(({ id, text }) => {
      const html = `<b>坡陡</b><br/>${text}<script>alert(1)</script><span class="tip">看图</span>`
      window.Tolvane!.remoteAnswer(id, html, '')
    })
  })

  const phone = await browser.newPage({ viewport: { width: 390, height: 780 } })
  await phone.goto(`http://127.0.0.1:${port}/?c=${code}`)
  // Opening the address only fills in the code. Without a token the phone sends no greeting, so it
  // doesn't count as online yet.
  expect(await isOnline()).toBe(false)
  await phone.getByRole('button', { name: '连接' }).click()
  await phone.getByText('连上了。').waitFor()
  expect(await isOnline()).toBe(true)

  await phone.getByPlaceholder('问点什么…').fill('为什么密？')
  await phone.keyboard.press('Enter')
  const answer = phone.locator('.m.a').last()
  // Until the answer arrives, the last such bubble is the welcome, which has a bold part of its
  // own; hence the polling.
  await expect.poll(() => answer.locator('b').textContent()).toBe('坡陡')
  // The script tag isn't among the permitted ones and shows as characters. The line break adds no
  // text, so the question follows the bold word directly.
  expect(await answer.textContent()).toBe('坡陡为什么密？<script>alert(1)</script>看图')
  expect(await answer.locator('span.tip').count()).toBe(1)

  await page.evaluate(() => window.Tolvane!.remoteStop())
  await phone.getByRole('button', { name: '找河流' }).click()
  await phone.getByText('发送失败：网络中断').waitFor()
  const again = await startRemote()
  // The phone's open page posts to the address it was loaded from, so it can reach the new start
  // only on the same port. The new code shows that this is another connection.
  expect(again.port).toBe(port)
  expect(again.code).not.toBe(code)
  await phone.getByRole('button', { name: '找河流' }).click()
  // Losing the connection must also empty the code field, or the phone would offer a code that no
  // longer works. It is checked after a question and after a reload, which take different paths in
  // the page.
  const isLost = async () => {
    await phone.getByText('连接已失效，请重新输入配对码').waitFor()
    expect(await phone.getByLabel('配对码').inputValue()).toBe('')
  }
  await isLost()

  await phone.getByLabel('配对码').fill(again.code!)
  await phone.getByRole('button', { name: '连接' }).click()
  await phone.getByText('连上了。').last().waitFor()
  await page.evaluate(() => window.Tolvane!.remoteStop())
  const { code: next } = await startRemote()
  await phone.reload()
  await isLost()
  // The phone has forgotten its old code and token, so the field can have this value only from the
  // address.
  await phone.goto(`http://127.0.0.1:${port}/?c=${next}`)
  expect(await phone.getByLabel('配对码').inputValue()).toBe(next)
})

test('codes can’t be tried out, and only a phone with a valid token counts as connected', async () => {
  // The first test leaves the remote running with a phone known to it; stopping gives this test a
  // fresh code and nobody online.
  await page.evaluate(() => window.Tolvane!.remoteStop())
  const { port, code = '' } = await startRemote()
  const post = async (route: string, body: object) => {
    const request = { method: 'POST', body: JSON.stringify(body) }
    return (await fetch(`http://127.0.0.1:${port}/api/${route}`, request)).json()
  }
  expect(await post('hello', { token: 'guessed' })).toEqual({ ok: false })
  expect(await isOnline()).toBe(false)
  // A space in the middle, as in "123 456", must not spoil a right code.
  expect(await post('pair', { code: `${code.slice(0, 3)} ${code.slice(3)}` })).toMatchObject({
    ok: true,
  })
  // After ten wrong tries even the right code is turned down, so guessing on gains nothing.
  for (let i = 0; i < 10; i++) await post('pair', { code: '0' })
  expect(await post('pair', { code })).toEqual({
    ok: false,
    msg: '输错次数太多，请半分钟后再试',
  })
})

test('the address that a phone reaches comes first', () => {
  const entry = (address: string, internal = false) => ({ address, internal, family: 'IPv4' })
  const interfaces = {
    lo: [entry('127.0.0.1', true)],
    'vEthernet (WSL)': [entry('192.168.80.1')],
    以太网: [entry('10.0.0.7'), entry('169.254.3.3')],
    WLAN: [entry('192.168.1.5')],
  }
  const found = lanAddresses(interfaces as unknown as Parameters<typeof lanAddresses>[0])
  // The wireless address moves from last to first and the virtual adapter goes to the end. The
  // loopback and the 169.254 address, which a device gives itself when no network assigns one, are
  // left out.
  expect(found.map(({ ip }) => ip)).toEqual(['192.168.1.5', '10.0.0.7', '192.168.80.1'])
})
