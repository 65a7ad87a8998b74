/*
 * Tests the comparison of versions, the version dialog and the switch for updates, with a made-up
 * desktop host and a test server whose answers `disturb` sets. The host refuses each update and
 * writes down what it is told. Both the page and the `told` list are shared, so a test that
 * exchanges the host must put it back.
 */
import { beforeAll, expect, test } from 'vitest'
import { address, disturb } from '../../test/services/own-services'
import { key, openHome, press, readable } from '../../test/workbench'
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
  // `hotReport` and `hotAllow` write into the same list, so the order between addresses and
  // permissions can be tested as well.
  const hot = { hotCheckNow: async () => hostAnswer, hotReport: tell, hotAllow: tell }
  window.Tolvane = { isDesktop: true, ...hot } as unknown as TolvaneBridge
  openHome()
  changeServer(`${address}/api`)
})

/** What the dialog tells, whether by a good sign, and which buttons can be pressed. */
const seen = () => {
  const buttons = [...$('verMask').querySelectorAll<HTMLButtonElement>('.dialog-foot button')]
  // Buttons that a view doesn't offer are hidden, and one without an action is disabled; both are
  // left out.
  const able = buttons.filter((button) => button.checkVisibility() && !button.disabled)
  const isGood = !!$('verState').querySelector('svg')
  return [readable('verState'), isGood, ...able.map(readable)]
}

test('versions are compared as numbers, and the host’s reasons are told in words', () => {
  expect(compareVersions('5.10.0', '5.9.3')).toBeGreaterThan(0)
  // A missing part counts as zero.
  expect(compareVersions('5.1', '5.1.0')).toBe(0)
  expect(compareVersions('4.9.9', '5.0.0')).toBeLessThan(0)
  expect(hotWhy('HTTP 404')).toContain('更新接口')
  expect(hotWhy('HTTP 503')).toBe('服务器暂时出错，稍后再试')
  // A reason without words of its own comes back unchanged.
  expect(hotWhy('busy')).toBe('busy')
})

test('the dialog tells of a newer version and why the host didn’t bring it in', async () => {
  // Set before the dialog opens, because the first opening starts a check by itself.
  await disturb({ status: 503 })
  press('homeVerBtn')
  await expect.poll(seen).toEqual(['暂时连不上服务器，稍后再试。', false, '检查更新'])

  // The same version as the local one, so its date becomes the release date shown.
  await disturb({ json: { version: '5.1.28', released: '2027-01-02' } })
  press('verCheck')
  await expect.poll(seen).toEqual(['已是最新版本', true, '检查更新'])
  expect(['verBadge', 'verCur', 'verRel'].map(readable)).toEqual([
    'v5.1.28',
    'v5.1.28',
    '2027-01-02',
  ])

  await disturb({ json: { version: '99.0', released: '2027-03-05' } })
  press('verCheck')
  const news = expect.stringMatching(/^发现新版本 v99.0 发布日期 2027-03-05 点「立即更新」/)
  await expect.poll(seen).toEqual([news, false, '检查更新', '稍后再说', '立即更新'])
  press('verGo')
  const why = expect.stringMatching('自动更新没成功 .*界面自动更新')
  // A refusal offers no "稍后再说", and its action is the website instead of another try.
  await expect.poll(seen).toEqual([why, false, '检查更新', '前往官网下载'])
  // Still the date of the local version: that of 99.0 appears only in the news.
  expect($('verRel').textContent).toBe('2027-01-02')

  const host = window.Tolvane
  for (const [hasWindow, way, label] of [
    [true, /桌面版需要下载新的安装包/, '前往官网下载'],
    [false, /重新载入页面即可用上最新版本/, '立即更新'],
  ] as const) {
    // Neither case has `hotCheckNow`: first a desktop host that needs an installer, then a plain
    // browser. Only a new check paints the words that fit.
    window.Tolvane = hasWindow ? ({ isDesktop: true } as TolvaneBridge) : undefined
    press('verCheck')
    const words = expect.stringMatching(way)
    await expect.poll(seen).toEqual([words, false, '检查更新', '稍后再说', label])
  }
  window.Tolvane = host
  key('Escape')
  expect($('verMask')).toBeNull()
})

test('the host hears where newer versions are, unless the user wants none', () => {
  // Start and earlier steps may have told the host something already.
  told.length = 0
  announce('user')
  expect(told).toEqual([`${address}/api`])
  runCommand('hotToggle')
  announce('user')
  runCommand('hotToggle')
  // Switching off tells `false`, and the announcement after it reports no address. Switching on
  // again tells `true` alone; the address would follow with the next announcement.
  expect(told.slice(1)).toEqual([false, true])
})
