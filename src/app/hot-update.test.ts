import { createHash } from 'node:crypto'
import { appendFileSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import { createServer, type Server } from 'node:https'
import type { AddressInfo } from 'node:net'
import { join } from 'node:path'
import type { Page } from 'playwright'
import { generate } from 'selfsigned'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { buildProgram, newComputer } from '../../test/host'

let program: string
let computer: ReturnType<typeof newComputer>
let server: Server
let base: string

/** What the server announces, and what it serves. */
const offer = { rev: '', body: '' }

const rev = (text: string) => createHash('sha1').update(text).digest('hex').slice(0, 16)

async function startServer(certificate: string) {
  const altNames = [{ type: 7, ip: '127.0.0.1' } as const]
  const { private: key, cert } = await generate([{ name: 'commonName', value: 'localhost' }], {
    extensions: [{ name: 'subjectAltName', altNames }],
  })
  writeFileSync(certificate, cert)
  server = createServer({ key, cert }, ({ url }, response) => {
    if (url === '/api/app/version?page=index.html') {
      response.end(JSON.stringify({ rev: offer.rev, ver: '9.9.9' }))
    } else if (url === '/api/app/html?page=index.html') response.end(offer.body)
    else response.writeHead(404).end()
  })
  await new Promise<void>((resolve) => server.listen(0, '127.0.0.1', resolve))
  return `https://127.0.0.1:${(server.address() as AddressInfo).port}`
}

beforeAll(async () => {
  program = buildProgram()
  const certificate = join(program, 'server.pem')
  computer = newComputer(program, { NODE_EXTRA_CA_CERTS: certificate })
  base = await startServer(certificate)
})

afterAll(async () => {
  server.close()
  await computer.remove()
  rmSync(program, { recursive: true })
})

test('a newer document is fetched, checked and used; what is not sound leaves the shipped one', async () => {
  const shipped = readFileSync(join(program, 'app.html'), 'utf8')
  const newer = shipped.replace(/(id="homeVer"[^>]*>\s*)v[\d.]+/, '$1v9.9.9')
  computer.start()
  const page = await computer.openPage()
  const check = () => page.evaluate(() => window.Tolvane!.hotCheckNow())
  expect(await check()).toMatchObject({ ok: false, why: 'no-base' })

  Object.assign(offer, { rev: rev(newer), body: '<html>请先登录校园网' })
  await page.click('#btnStart')
  await page.click('#spAdd')
  await page.keyboard.press('F5')
  await page.waitForSelector('.teach-mode')
  await page.evaluate((address) => window.Tolvane!.hotReport(address), base)
  const retry = page.getByRole('button', { name: '重试' })
  await expect(retry.waitFor({ timeout: 3000 })).rejects.toThrow()
  await page.keyboard.press('Escape')
  await retry.click()
  await page.getByRole('button', { name: '先用现在的版本' }).click()
  await page.click('#spAdd')
  offer.body = `${newer} `
  expect(await check()).toMatchObject({ ok: false, why: 'bad-digest', must: false })

  await page.evaluate(() => window.Tolvane!.hotAllow(false))
  expect(await check()).toMatchObject({ ok: false, why: 'hot-off' })
  await page.evaluate(() => {
    window.Tolvane!.hotAllow(true)
    for (const edition of ['', '.student']) {
      localStorage.setItem(`tolvane.tok.v1${edition}`, 'signed in')
    }
  })

  offer.body = newer
  expect(await check()).toEqual({ ok: true, updated: true, ver: '9.9.9' })
  const closed = page.waitForEvent('close')
  await page.getByRole('button', { name: '立即更新' }).click()
  await closed

  const updated = await computer.openPage()
  const signIns = () =>
    updated.evaluate('Object.keys(localStorage).filter((key) => /tok/.test(key))')
  await expect.poll(signIns).toEqual([])
  await expect.poll(() => updated.locator('#homeVer').textContent()).toContain('v9.9.9')
  await updated.evaluate(() => localStorage.setItem('tolvane.tok.v1', 'signed in again'))
  await computer.end()

  computer.start()
  const again = await computer.openPage()
  expect(await again.evaluate(() => localStorage.getItem('tolvane.tok.v1'))).toBe('signed in again')
  const { file, cached } = await again.evaluate(() => window.Tolvane!.hotInfo())
  expect(cached).toBe(true)
  await again.evaluate(() => window.Tolvane!.hotAllow(false))
  await computer.end()

  computer.start()
  const unchanging = await computer.openPage()
  expect(await unchanging.evaluate(() => window.Tolvane!.hotInfo())).toMatchObject({
    cached: false,
  })
  await unchanging.evaluate(() => window.Tolvane!.hotAllow(true))
  await computer.end()

  appendFileSync(file, '<!-- changed -->')
  computer.start()
  const last = await computer.openPage()
  expect(await last.evaluate(() => window.Tolvane!.hotInfo())).toMatchObject({ cached: false })
  expect(await last.locator('#homeVer').textContent()).not.toContain('v9.9.9')
})

test('a document that fails as it starts gives way to the shipped one, and is not fetched again', async () => {
  const shipped = readFileSync(join(program, 'app.html'), 'utf8')
  const release = (version: string, firstLine: string) =>
    shipped
      .replace(/(id="homeVer"[^>]*>\s*)v[\d.]+/, `$1v${version}`)
      .replace('<script id="tolvaneProgram">', `$&${firstLine};`)
  const take = async (page: Page, body: string) => {
    Object.assign(offer, { rev: rev(body), body })
    const check = () => window.Tolvane!.hotCheckNow()
    await page.evaluate((address) => window.Tolvane!.hotReport(address), base)
    await page.evaluate(check)
    const closed = page.waitForEvent('close')
    await page.getByRole('button', { name: '立即更新' }).click()
    await closed
  }
  const runs = async (version: string) => {
    const page = await computer.openPage()
    await page.waitForFunction(() => 'S' in window)
    expect(await page.locator('#homeVer').textContent()).toContain(version)
    return page
  }
  const [version] = /v[\d.]+(?= · 专注)/.exec(shipped)!
  const signIn = () => localStorage.setItem('tolvane.tok.v1', 'signed in just now')

  await computer.end()
  computer.start()
  const page = await runs(version)
  await page.evaluate(signIn)
  await take(page, release('9.9.1', 'throw new Error("first line")'))
  const healthy = await runs(version)
  expect(await healthy.evaluate(() => localStorage.getItem('tolvane.tok.v1'))).toBe(
    'signed in just now',
  )
  await healthy.evaluate((address) => window.Tolvane!.hotReport(address), base)
  await expect
    .poll(() => healthy.evaluate(() => window.Tolvane!.hotCheckNow()))
    .toMatchObject({ ok: false, why: 'put-aside' })

  await take(healthy, release('9.9.2', 'for (;;);'))
  const state = join(computer.home, 'settings', 'host.json')
  for (const starts of [1, 2]) {
    const tried = () => JSON.parse(readFileSync(state, 'utf8')).trial
    await expect.poll(tried, { timeout: 20000 }).toMatchObject({ starts })
    // Nobody can ask a window that hangs to close.
    computer.signal('SIGKILL')
    computer.start()
  }
  const third = await runs(version)
  await take(third, release('9.9.3', ''))
  await runs('v9.9.3')
})
