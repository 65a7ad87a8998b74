/*
 * Checks how `askChange` settles whether a change was made when the answer is foreign, broken,
 * refused or late. Each case sets a fault for the request and passes a `look` that tells how
 * things stand, or fails itself. Changes left in doubt are remembered by method and path across
 * calls, so the order of the steps counts.
 */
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

const STRANGE = '收到的不是服务器的回答'
const UNCLEAR = '还不知道服务器收到了没有'

test.each<[string, Faults, string]>([
  ['nothing', { status: 200 }, STRANGE],
  ['foreign JSON', { json: { code: 0, msg: 'ok' } }, STRANGE],
  ['a login page', { page: true }, STRANGE],
  ['an error of the server', { status: 500 }, '请求失败（500）'],
  ['half an answer', { json: { name: '七年级' }, body: 'cut' }, UNCLEAR],
  ['no answer to a proxy', { status: 504 }, UNCLEAR],
  ['no answer in time', { delay: 2000 }, UNCLEAR],
])('after %s, how it stands decides whether a change was made', async (_, fault, why) => {
  await disturb(fault)
  const change = (look: () => Promise<{ name?: string }>) =>
    askChange<{ name: string }>(
      '/classes/1',
      { method: 'PATCH', limit: 400 },
      { isMade: ({ name }) => name === '七年级', look },
    ).then(
      ({ name }) => name,
      ({ message }) => message,
    )
  // The same fault is met three times: a look that finds the new name makes it a success, one that
  // finds the old name leaves the first failure to be told, and one that fails leaves the change
  // in doubt.
  expect(await change(async () => ({ name: '七年级' }))).toBe('七年级')
  expect(await change(async () => ({ name: '六年级' }))).toContain(why)
  expect(await change(silence)).toBe('还不知道服务器收到了没有：网络不通')
})

test('a change that is refused is looked for only when an earlier try may have made it', async () => {
  const end = (look: () => Promise<object>) =>
    askChange('/classes/1', { method: 'DELETE' }, { isMade: () => true, look, isMute: true })
  const refusal = { status: 404, json: { error: { message: '没有这个班级' } } }
  // Nothing is in doubt yet, so the 404 is final and `look` isn't asked, though it would say that
  // the class is gone.
  await disturb(refusal)
  await expect(end(async () => ({}))).rejects.toThrow('没有这个班级')
  await disturb({ body: 'cut' })
  await expect(end(silence)).rejects.toThrow(UNCLEAR)
  // The cut answer left the deletion in doubt, so the same 404 now may mean that the first try
  // worked. Only a look can tell: when it fails the doubt stays, when it succeeds the doubt is
  // cleared, and the last 404 is final again.
  await disturb(refusal)
  await expect(end(silence)).rejects.toThrow(UNCLEAR)
  expect(await end(async () => ({}))).toEqual({})
  await expect(end(async () => ({}))).rejects.toThrow('没有这个班级')
})
