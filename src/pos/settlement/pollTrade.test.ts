import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { ReportedError, ServerError } from '@/api'
import { pollTrade } from './pollTrade'
import type { Trade } from './wallets'

beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

const waiting = { state: 'waiting' } as Trade
const paid = { state: 'paid' } as Trade
const lost = new ReportedError('', 'unknown', 0)

test.each<[string, (Trade | Error)[], number, Trade | undefined]>([
  ['a slow buyer has paid', [waiting, waiting, paid], 3, paid],
  ['a lost connection is asked over', [lost, paid], 2, paid],
  ['nobody waits for ever', Array(12).fill(waiting), 9, undefined],
])('waiting for a payment: %s', async (_case, answers, asked, result) => {
  const query = vi.fn(() => {
    const next = answers.shift()!
    return next instanceof Error ? Promise.reject(next) : Promise.resolve(next)
  })
  const poll = pollTrade({ query, signal: new AbortController().signal })
  await vi.advanceTimersByTimeAsync(45_000)
  expect(await poll).toBe(result)
  expect(query).toHaveBeenCalledTimes(asked)
})

test('a refused request ends the wait for a payment, and so does the cashier', async () => {
  await expect(
    pollTrade({ query: () => Promise.reject(new ServerError('终端未绑定')), signal: new AbortController().signal }),
  ).rejects.toThrow('终端未绑定')
  const stop = new AbortController()
  const poll = pollTrade({ query: () => Promise.resolve(waiting), signal: stop.signal })
  await vi.advanceTimersByTimeAsync(100)
  stop.abort()
  expect(await poll).toBeUndefined()
})
