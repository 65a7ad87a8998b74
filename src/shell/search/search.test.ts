/*
 * Types into the search field as a user or an input method would, and checks the list, the
 * requests for places and what a chosen result does. The tests share one workbench and wait longer
 * than the field's typing pause of 180 ms where a search should have begun.
 */
import { beforeAll, expect, test } from 'vitest'
import { asked, disturb } from '../../../test/services/own-services'
import { isOnTop, key, openWorkbench, press, readable } from '../../../test/workbench'
import { pause } from '../../core/basics/timing'
import { $ } from '../../core/markup/element'
import { S } from '../../core/state/state'
import { toggleSlideBg } from '../../lesson/deck/pages'
import { slideOf } from '../../lesson/records/state'
import { viewToLonLat } from '../../mapview/view/view'

beforeAll(openWorkbench)

const field = () => $<HTMLInputElement>('gsInput')
const names = () =>
  [...document.querySelectorAll('#gsMenu b')].map(({ textContent }) => textContent)

/**
 * Sets the whole text at once; `isComposing` marks it as not yet finished by the input method.
 */
function type(text: string, isComposing = false) {
  field().value = text
  field().dispatchEvent(new InputEvent('input', { isComposing }))
}

/** Types a word by its sounds, and takes what the input method offers. */
async function compose(sounds: string, word: string) {
  // Sends w, wa, wan and so on, as the field holds them during the composition.
  for (let end = 1; end <= sounds.length; end++) type(sounds.slice(0, end), true)
  // Longer than the typing pause: if unfinished text were searched, the list would be there by
  // now.
  await pause(250)
  // This Enter belongs to the input method and must not run a result.
  key('Enter', { isComposing: true })
  expect(names()).toEqual([])
  type(word, true)
  field().dispatchEvent(new CompositionEvent('compositionend', { data: word }))
}

test('a word that an input method composes is searched once, and runs what it finds', async () => {
  press('gsOpen')
  expect(isOnTop(document.querySelector('[data-tab="help"]')!)).toBe(true)
  // The pause after this letter isn't over when the next word begins.
  type('网')
  await compose('wangge', '网格')
  await expect.poll(names).toEqual(['网格'])
  expect($('gsMenu').textContent).toContain('视图 · 显示')
  const questions = await asked('/api/?')
  // A single request in all, for the finished word; the sounds were never sent.
  expect(questions.map((address) => decodeURIComponent(address.split('q=')[1]))).toEqual(['网格'])
  key('Enter')
  expect([$('gsMenu'), $('ptGridBtn').classList.contains('on')]).toEqual([null, true])
})

test('a place moves the map, and a late answer to an older word changes nothing', async () => {
  await disturb({ only: encodeURIComponent('山东'), delay: 700 })
  press('gsOpen')
  type('山东')
  // Long enough for the request for the first word to leave before the second word is typed.
  await pause(250)
  type('安徽')
  await expect.poll(names).toContain('安徽省')
  const found = names()
  // By the end of this pause the delayed answer has arrived, and the list must be unchanged.
  await pause(700)
  expect(names()).toEqual(found)
  // With nothing marked yet, either arrow marks the first row, which Enter then presses.
  key('ArrowUp')
  key('Enter')
  const [lon, lat] = viewToLonLat(S.view.x, S.view.y)!
  expect([lon, lat].map(Math.round)).toEqual([117, 32])
  expect([$('gsMenu'), document.activeElement]).toEqual([null, document.body])

  // A blank page has no map: where the place is then, is said.
  const isTold = () => $('toast').textContent.includes('这一页是空白页面')
  // Checked before the page turns blank, so that a message from earlier can't pass for the new
  // one.
  expect(isTold()).toBe(false)
  toggleSlideBg(slideOf()!)
  press('gsOpen')
  type('安徽')
  await expect.poll(() => readable('gsMenu')).toContain('安徽省 地名')
  key('Enter')
  expect(isTold()).toBe(true)
  toggleSlideBg(slideOf()!)
})

test('what menus hold is found, and without a network it is said that places are not', async () => {
  await disturb({ only: '/api/', status: 503 })
  press('gsOpen')
  type('视频')
  await expect.poll(names).toEqual(['视频'])
  type('武汉')
  await expect.poll(() => $('gsMenu').textContent).toContain('现在查不了地名')
  // The notice about the failed request replaces the line for no matches.
  expect($('gsMenu').textContent).not.toContain('没有匹配的')
  await disturb({})
  key('Escape')
})

test('what cannot be run now is not offered, and what is typed stays text', async () => {
  press('gsOpen')
  type('<b>撤销')
  await expect.poll(() => $('gsMenu')?.textContent).toContain('没有匹配的“<b>撤销”')
  type('导出')
  await expect.poll(names).toContain('导出图片')
  // The marks go to rows 0, 1, 0, 0 and 1: at the top a further step up stays there.
  for (const name of ['ArrowDown', 'ArrowDown', 'ArrowUp', 'ArrowUp', 'ArrowDown']) key(name)
  const marked = [...document.querySelectorAll('#gsMenu .at b')]
  expect(marked.map(({ textContent }) => textContent)).toEqual([names()[1]])
  // The line for no matches has no `b` element, so `names` is empty although the list is open.
  type('保存 DEM')
  await expect.poll(names).toEqual([])
  key('Escape')
  expect($('gsMenu')).toBe(null)
})
