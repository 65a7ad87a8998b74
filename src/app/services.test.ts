import { rmSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { afterAll, beforeAll, expect, inject, test } from 'vitest'
import { buildProgram, newComputer } from '../../test/host'
import { type Faults, settingFor } from '../../test/services/setting'

const { http, https, certificate } = inject('services')
const own = `/for/${crypto.randomUUID()}`
let program: string
let computer: ReturnType<typeof newComputer>

beforeAll(() => {
  program = buildProgram()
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
  await computer.end()

  computer.start()
  const page = await computer.openPage()
  const status = page.locator('#cnStat')
  await expect.poll(() => status.textContent()).toContain('HTTP 429')
  await disturb({})
  await page.locator('#cnProv').dispatchEvent('pointerdown')
  await expect.poll(() => status.textContent()).toContain('已加载 34 个')
})
