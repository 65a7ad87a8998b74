/*
 * Drives a crew of two with fake workers that only note their questions, so the test itself
 * decides when and in which order replies come.
 */
import { expect, test } from 'vitest'
import { Crew } from './crew'

/** Workers that answer when they are told to. */
const made: { worker: Worker; asked: unknown[] }[] = []

function make() {
  const asked: unknown[] = []
  const worker = { postMessage: (question: unknown) => asked.push(question), terminate() {} }
  made.push({ worker: worker as unknown as Worker, asked })
  return made.at(-1)!.worker
}

const reply = (at: number, data: object) =>
  made[at].worker.onmessage!(new MessageEvent('message', { data }))

test('a crew works side by side, each on one thing; a failure is of that alone, until one breaks', async () => {
  const crew = new Crew<number, string>(make, 2)
  // Failures become strings here, so that `Promise.all` can collect every outcome.
  const ends = [1, 2, 3, 4, 5].map((question) =>
    crew.ask(question).catch(({ message }: Error) => `failed: ${message}`),
  )
  expect(made.map(({ asked }) => asked)).toEqual([[1], [2]])
  reply(1, { answer: 'two' })
  reply(0, { error: 'damaged' })
  // Worker 1 was free first and took 3; the failure of 1 still frees worker 0 for 4.
  expect(made.map(({ asked }) => asked)).toEqual([[1, 4], [2, 3]]) // biome-ignore format: pairs
  reply(0, { answer: 'four' })
  // Worker 1 still holds 3 and worker 0 has gone on to 5: both fail, as does 6, asked afterwards.
  made[1].worker.onerror!(new ErrorEvent('error'))
  const late = crew.ask(6).catch(({ message }: Error) => `failed: ${message}`)
  expect(await Promise.all([...ends, late])).toEqual([
    ...['failed: damaged', 'two', 'failed: no worker', 'four'],
    ...['failed: no worker', 'failed: no worker'],
  ])
})
