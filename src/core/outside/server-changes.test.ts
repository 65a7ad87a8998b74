import { beforeAll, expect, test } from 'vitest'
import { address, disturb } from '../../../test/services/own-services'
import type { Faults } from '../../../test/services/setting'
import { changeServer } from './server'
import { askChange } from './server-changes'

beforeAll(async () => {
  await disturb({ json: {} })
  await changeServer(`${address}/api`)
})

const silence = () => Promise.reject(new Error('网络不通'))

test.each<[string, Faults, string]>([
  ['nothing', { status: 200 }, '校园网'],
  ['foreign JSON', { json: { code: 0, msg: 'ok' } }, '校园网'],
  ['a login page', { page: true }, '校园网'],
  ['half an answer', { json: { name: '七年级' }, body: 'cut' }, '网络不通'],
  ['an error of the server', { status: 502 }, '502'],
])('after %s, how it stands decides whether a change was made', async (_, fault, why) => {
  await disturb(fault)
  const change = (look: () => Promise<{ name?: string }>) =>
    askChange<{ name: string }>(
      '/classes/1',
      { method: 'PATCH' },
      { isMade: ({ name }) => name === '七年级', look },
    ).then(
      ({ name }) => name,
      ({ message }) => message,
    )
  expect(await change(async () => ({ name: '七年级' }))).toBe('七年级')
  expect(await change(async () => ({ name: '六年级' }))).toContain(why)
  expect(await change(silence)).toBe('还不知道服务器收到了没有：网络不通')
})

test('a refused change is not looked for', async () => {
  await disturb({ status: 403, json: { error: { message: '这不是你的班级' } } })
  const asked = askChange('/classes/1', {}, { isMade: () => true, look: silence })
  await expect(asked).rejects.toThrow('这不是你的班级')
})
