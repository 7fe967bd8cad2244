import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { ScanQueue } from './scanQueue'

let log: string[]
let held = false
let consume: (code: string) => unknown
let queue: ScanQueue

beforeEach(() => {
  vi.useFakeTimers()
  log = []
  held = false
  consume = () => {}
  queue = new ScanQueue({
    antiRepeatWindow: 1000,
    queueDelay: 10,
    async consume({ code }) {
      log.push(code)
      await consume(code)
      log.push(`${code} done`)
    },
    repeated: ({ code }) => log.push(`${code} again`),
    failed: (error) => log.push((error as Error).message),
    isHeld: () => held,
  })
})
afterEach(() => vi.useRealTimers())

const push = (code: string, timestamp: number) => queue.push({ code, timestamp, source: 'EXTERNAL', at: timestamp })
const slow = () => new Promise((resolve) => setTimeout(resolve, 150))

test('codes are handled one at a time and in order, even if one fails', async () => {
  consume = async (code) => {
    await slow()
    if (code === 'B') throw new Error('B is unknown')
  }
  push('A', 0)
  push('B', 1)
  push('C', 2)
  await vi.advanceTimersByTimeAsync(159)
  expect(log).toEqual(['A', 'A done'])
  await vi.advanceTimersByTimeAsync(1)
  expect(log.at(-1)).toBe('B')
  await vi.runAllTimersAsync()
  expect(log).toEqual(['A', 'A done', 'B', 'B is unknown', 'C', 'C done'])
})

test('a repeat is recognised even while the first scan is waiting; later the same code counts again', async () => {
  consume = slow
  push('A', 0)
  push('B', 100)
  push('B', 300)
  push('B', 1100)
  await vi.runAllTimersAsync()
  expect(log).toEqual(['A', 'B again', 'A done', 'B', 'B done', 'B', 'B done'])
})

test('codes that arrived before the queue was paused wait, and are handled afterwards', async () => {
  consume = () => void (held = true)
  push('A', 0)
  push('B', 1)
  const settled = queue.settled().then(() => log.push('settled'))
  await vi.runAllTimersAsync()
  expect(log).toEqual(['A', 'A done'])
  held = false
  consume = () => {}
  void queue.run()
  await vi.runAllTimersAsync()
  await settled
  expect(log).toEqual(['A', 'A done', 'B', 'B done', 'settled'])
})

test('codes are looked up in parallel, counted in the order of the scans, and a late answer is reported', async () => {
  const late: string[] = []
  const wait: Record<string, number> = { A: 500, B: 100, C: 10 }
  queue = new ScanQueue({
    antiRepeatWindow: 1000,
    queueDelay: 0,
    repeated: () => {},
    isHeld: () => held,
    lookUp: ({ code }) =>
      new Promise((resolve, reject) =>
        setTimeout(() => (code === 'B' ? reject(new Error('B is unknown')) : resolve(`${code}!`)), wait[code]),
      ),
    consume: (_scan, found) => log.push(String(found)),
    failed: (error) => log.push((error as Error).message),
    late: ({ code }) => late.push(code),
  })
  for (const code of ['A', 'B', 'C']) push(code, 0)
  await vi.advanceTimersByTimeAsync(499)
  expect([log, late]).toEqual([[], ['A', 'B', 'C']])
  await vi.advanceTimersByTimeAsync(10)
  expect([log, queue.waiting.length]).toEqual([['A!', 'B is unknown', 'C!'], 0])
})

test("a scan waits for the sound of the one before unless many are queued, and settled() doesn't", async () => {
  const began = Date.now()
  const times: Record<string, number> = {}
  const note = (what: string) => (times[what] = Date.now() - began)
  let silentAt = 0
  queue = new ScanQueue({
    antiRepeatWindow: 0,
    queueDelay: 10,
    soundLeft: () => Math.max(0, silentAt - Date.now()),
    consume({ code }) {
      note(code)
      silentAt = Date.now() + 150
    },
    repeated: () => {},
    failed: () => {},
    isHeld: () => held,
  })
  for (const code of ['A', 'B', 'C']) push(code, 0)
  void queue.settled().then(() => note('settled'))
  await vi.advanceTimersByTimeAsync(200)
  // The last code keeps waiting while a dialog is open.
  held = true
  await vi.advanceTimersByTimeAsync(200)
  held = false
  void queue.run()
  await vi.runAllTimersAsync()
  expect(times).toEqual({ A: 0, B: 150, C: 400, settled: 410 })

  // Only the last four of two hundred are heard one by one.
  for (let at = 0; at < 200; at++) push(`${at}`, 0)
  await vi.runAllTimersAsync()
  expect([times[195] - times[0], times[199] - times[195]]).toEqual([1950, 600])
})
