/*
 * Runs the built program against the test services and reads from its page what the user is told,
 * first when a service fails and then works again, then for each chat case. Both tests share one
 * computer, and the second opens its page on the start that the first left running, so their order
 * matters.
 */
import { rmSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { afterAll, beforeAll, expect, inject, test } from 'vitest'
import { buildProgram, newComputer } from '../../test/host'
import { CHAT_CASES } from '../../test/services/chat-cases'
import { type Faults, settingFor } from '../../test/services/setting'

const { http, https, certificate } = inject('services')
const own = `/for/${crypto.randomUUID()}`
let program: string
let computer: ReturnType<typeof newComputer>

beforeAll(() => {
  program = buildProgram()
  // Node reads extra certificates as a process starts, so the file has to exist before the program
  // is started with its path.
  const file = join(program, 'services.pem')
  writeFileSync(file, certificate)
  computer = newComputer(program, { NODE_EXTRA_CA_CERTS: file })
})

afterAll(async () => {
  await computer.remove()
  rmSync(program, { recursive: true })
})

const disturb = (faults: Faults) =>
  fetch(http + own, { method: 'PUT', body: JSON.stringify(faults) })

test('the document asks services through the host, and says truly why one brings nothing', async () => {
  await disturb({ only: 'bound', status: 429 })
  const setting = JSON.stringify(settingFor(https + own))
  computer.start()
  const first = await computer.openPage()
  await first.evaluate(
    ([key, text]) => localStorage.setItem(key, text),
    ['tolvane.services.v1', setting],
  )
  // The setting was stored while the document already ran; the next start loads it with the
  // setting there from the beginning.
  await computer.end()

  computer.start()
  const page = await computer.openPage()
  const status = page.locator('#cnStat')
  await expect.poll(() => status.textContent()).toContain('HTTP 429')
  await disturb({})
  await page.locator('#cnProv').dispatchEvent('pointerdown')
  await expect.poll(() => status.textContent()).toContain('已加载 34 个')
})

test('a chat model is asked through the host, and its refusals are told', async () => {
  const page = await computer.openPage()
  await page.click('#btnPrep')
  await page.fill('#aiUrl', https + own)
  for (const [, model, key, tested, answered] of CHAT_CASES) {
    await page.fill('#aiModel', model)
    await page.fill('#aiKey', key)
    await page.click('#aiTest')
    await expect.poll(() => page.textContent('#toast')).toMatch(tested)
    await page.click('#pwAiOpen')
    await page.fill('#aiInput', '为什么山脉能挡住水汽？')
    await page.click('#aiSend')
    // Matches nothing while the last entry is `.typing` or `.u`, so the poll waits for another
    // kind of entry.
    const last = page.locator('#aiList > :last-child:not(.typing, .u)')
    await expect.poll(() => last.textContent()).toMatch(answered)
    await page.click('#btnAiTop')
    await page.evaluate(() => document.getElementById('ptHomeBtn')!.click())
    await page.click('#btnPrep')
  }
})
