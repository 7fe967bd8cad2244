import { expect, test, vi } from 'vitest'
import { ReportedError, ServerError } from '@/api'
import { onlineOrLocal } from './onlineOrLocal'

const silence = new ReportedError('网络连接异常！', 'unknown', 0)
test.each([
  ['the back end answers', async () => ['office'], ['device'], ['office']],
  ['the back end is silent', () => Promise.reject(silence), ['device'], ['device']],
  ['the back end takes long', () => new Promise<string[]>(() => {}), ['device'], ['device']],
  ['the device knows nothing either', () => Promise.reject(silence), [], silence],
  ['the back end says no', () => Promise.reject(new ServerError('没有权限')), ['device'], new ServerError('没有权限')],
])('a look-up for a count returns the right answer when %s', async (_case, ask, own, answer) => {
  vi.useFakeTimers()
  const found = onlineOrLocal<string[]>(
    ask,
    async () => own,
    (rows) => rows.length > 0,
  ).catch((error: unknown) => error)
  await vi.advanceTimersByTimeAsync(5000)
  vi.useRealTimers()
  expect(await found).toEqual(answer)
})
