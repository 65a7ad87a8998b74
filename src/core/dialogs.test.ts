/*
 * Checks that stacked dialogs leave keys to the top one and settle their promises by button, key
 * or mask press.
 */
import { expect, test } from 'vitest'
import { key, press } from '../../test/workbench'
import { tolConfirm, tolPrompt } from './dialogs'

const button = (text: string) =>
  [...document.querySelectorAll('.dialog .btn')].findLast((other) => other.textContent === text)!

test('the dialog on top answers, by the button that has the focus', async () => {
  const heard: string[] = []
  // This hears keys in the bubbling phase, so one that the dialogs' capturing listener let through
  // would land here.
  window.addEventListener('keydown', (event) => heard.push(event.key))

  const lower = tolConfirm('删除全部图层？')
  const upper = tolConfirm('真的？', '删除')
  key('Enter')
  expect(await upper).toBe(true)
  expect(document.querySelectorAll('.dialog')).toHaveLength(1)

  // Closing the upper dialog gave the focus back to 确定, the last of two stops, so Tab wraps round:
  // (1 + 1) % 2 = 0.
  key('Tab')
  expect(document.activeElement).toBe(button('取消'))
  key('Enter')
  expect(await lower).toBe(false)
  expect(heard).toEqual([])

  const masked = tolConfirm()
  press({ x: 5, y: 5 })
  expect(await masked).toBe(false)
})

test('a line of text is answered as typed', async () => {
  const name = tolPrompt('项目叫什么？', '旧名', '保存项目')
  const field = document.activeElement as HTMLInputElement
  expect(getSelection()?.toString()).toBe('旧名')
  field.value = ''
  press(button('确定'))
  expect(await name).toBe('')

  const given = tolPrompt()
  key('Escape')
  expect(await given).toBeNull()
})
