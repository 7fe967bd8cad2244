import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { shownToast } from '@/platform/feedback/toast'
import { startBeside } from './companions'

beforeEach(() => {
  vi.useFakeTimers()
  vi.spyOn(console, 'warn').mockImplementation(() => {})
})
afterEach(() => void vi.useRealTimers())
const minutes = (count: number) => vi.advanceTimersByTimeAsync(count * 60_000)

test('a failed service beside the sale is named once and retried until it works, and others go on', async () => {
  const stopped: string[] = []
  const display = vi.fn(() => () => void stopped.push('display'))
  display.mockImplementationOnce(() => {
    throw new Error('no screen')
  })
  display.mockImplementationOnce(() => {
    throw new Error('still none')
  })
  const channels = vi.fn().mockRejectedValueOnce(new Error('no network')).mockResolvedValue(undefined)
  const orders = vi.fn((life: AbortSignal) => life.addEventListener('abort', () => stopped.push('orders')))
  const stop = startBeside([
    { name: ['', '客显屏'], start: display },
    { name: ['', '扫码收款'], start: channels },
    { start: vi.fn().mockRejectedValue(new Error('nobody notices')) },
    { start: orders },
  ])
  await vi.advanceTimersByTimeAsync(600)
  expect(shownToast.now?.text).toBe('客显屏、扫码收款暂时不可用，稍后自动重试')
  await minutes(1)
  expect([display, channels, orders].map(({ mock }) => mock.calls.length)).toEqual([2, 2, 1])
  expect(shownToast.now).toBeUndefined()
  await minutes(60)
  expect([display, channels].map(({ mock }) => mock.calls.length)).toEqual([3, 2])
  stop()
  expect(stopped.sort()).toEqual(['display', 'orders'])
})

test('no service starts after the till is left, and one that comes up late is stopped at once', async () => {
  const stopped = vi.fn()
  const failing = vi.fn().mockRejectedValue(new Error('no network'))
  const stop = startBeside([{ start: failing }, { start: () => new Promise((up) => setTimeout(up, 1000, stopped)) }])
  await vi.advanceTimersByTimeAsync(10)
  stop()
  await minutes(60)
  expect(failing).toHaveBeenCalledTimes(1)
  expect(stopped).toHaveBeenCalledTimes(1)
})
