/*
 * Sets faults on a test service and checks what `ask` and `askJson` make of them: the request that
 * arrives, the error for each kind of fault, and when slow or cancelled requests end. `disturb`
 * decides how the service answers next, so it is awaited before anything is asked. `beforeEach`
 * clears it, so that no fault reaches into the next test.
 */
import { beforeEach, expect, test } from 'vitest'
import { address, disturb, requests } from '../../../test/services/own-services'
import type { Faults } from '../../../test/services/setting'
import { AskError, ask, askJson } from './net'

const place = `${address}/api/?q=江苏`
/**
 * Swaps the outcome: the error becomes the value, and a success becomes a string, which fails the
 * checks below.
 */
const failure = (asking: Promise<unknown>): Promise<AskError> =>
  asking.then(String, (error) => error)

beforeEach(() => disturb({}))

test('a request carries method, headers and body', async () => {
  const headers = { 'Content-Type': 'application/x-www-form-urlencoded' }
  // No method is named: the body alone makes it a POST.
  await ask(`${address}/api/interpreter`, { headers, body: 'data=none' })
  const [asked] = await requests('interpreter')
  expect(asked).toMatchObject({ method: 'POST', body: 'data=none' })
  expect(asked.headers['content-type']).toBe(headers['Content-Type'])
  expect(asked.headers.referer).toBeUndefined()
})

/**
 * The last value is the status that the error must carry. It is missing where no refusal came: the
 * login page fails only when its text is parsed as JSON.
 */
const faults: [string, Faults, string, number?][] = [
  ['refuses the key', { status: 401 }, '登录或密钥', 401],
  ['forbids it', { status: 403 }, '拒绝', 403],
  ['lacks what is asked for', { status: 404 }, '没有这份内容', 404],
  ['is asked too often', { status: 429 }, '太频繁', 429],
  ['is broken', { status: 503 }, '服务器出错', 503],
  ['stands behind a login page', { page: true }, '登录校园网'],
  ['ends in the middle', { body: 'cut' }, '网络不通'],
  ['falls silent at once', { delay: 3000 }, '没有回应'],
  ['falls silent in the middle', { body: 'stalled' }, '没有回应'],
]

test.each(faults)('a service that %s ends in a true message', async (_, fault, words, status) => {
  await disturb(fault)
  const error = await failure(askJson(place, { limit: 400 }))
  expect(error).toBeInstanceOf(AskError)
  expect(error.message).toContain(words)
  expect(error.status).toBe(status)
})

test('a slow answer that goes on is waited for, a cancelled one ends at once', async () => {
  await disturb({ delay: 1500 })
  const cancel = new AbortController()
  const started = performance.now()
  const cancelled = failure(ask(place, { signal: cancel.signal }))
  cancel.abort()
  expect(await cancelled).toBe(cancel.signal.reason)
  expect(performance.now() - started).toBeLessThan(500)
  // The delay of 1500 ms still holds, but lies far below the usual limit of 25 seconds.
  expect(await askJson(place)).toHaveProperty('features')
})
