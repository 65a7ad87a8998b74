import { beforeAll, expect, test, vi } from 'vitest'
import { address, disturb } from '../../test/services/own-services'
import { key, openHome, press } from '../../test/workbench'
import type { HotAnswer, TolvaneBridge } from '../app/bridge-types'
import { announce } from '../core/joints/announce'
import { runCommand } from '../core/joints/commands'
import { $ } from '../core/markup/element'
import { changeServer } from '../core/outside/server'
import { compareVersions, hotWhy } from './version'

const hostAnswer: HotAnswer = { ok: false, why: 'hot-off' }
/** What the host was told, in order. */
const told: unknown[] = []
const tell = (fact: unknown) => told.push(fact)

beforeAll(() => {
  const hot = { hotCheckNow: async () => hostAnswer, hotReport: tell, hotAllow: tell }
  window.Tolvane = { isDesktop: true, ...hot } as unknown as TolvaneBridge
  openHome()
  changeServer(`${address}/api`)
})

const says = (text: string) => vi.waitFor(() => expect($('verState').textContent).toContain(text))

test('versions are compared as numbers, and the host’s reasons are told in words', () => {
  expect(compareVersions('5.10.0', '5.9.3')).toBeGreaterThan(0)
  expect(compareVersions('5.1', '5.1.0')).toBe(0)
  expect(compareVersions('4.9.9', '5.0.0')).toBeLessThan(0)
  expect(hotWhy('HTTP 404')).toContain('更新接口')
  expect(hotWhy('HTTP 503')).toBe('服务器暂时出错，稍后再试')
  expect(hotWhy('busy')).toBe('busy')
})

test('the dialog tells of a newer version and why the host didn’t bring it in', async () => {
  await disturb({ status: 503 })
  press('homeVerBtn')
  await says('暂时连不上服务器')

  await disturb({ json: { version: '5.1.28', released: '2027-01-02' } })
  press('verCheck')
  await says('已是最新版本')
  expect($('verRel').textContent).toBe('2027-01-02')

  await disturb({ json: { version: '99.0' } })
  press('verCheck')
  await says('发现新版本 v99.0')
  press('verGo')
  await says('界面自动更新')
  expect($('verGo').textContent).toBe('前往官网下载')

  key('Escape')
  expect($('verMask')).toBeNull()
})

test('the host hears where newer versions are, unless the user wants none', () => {
  told.length = 0
  announce('user')
  expect(told).toEqual([`${address}/api`])
  runCommand('hotToggle')
  announce('user')
  runCommand('hotToggle')
  expect(told.slice(1)).toEqual([false, true])
})
