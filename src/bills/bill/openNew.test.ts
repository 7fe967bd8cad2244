import { expect, test, vi } from 'vitest'
import { loadingText, stopWaiting } from '@/platform/feedback/loading'
import type { Bill } from './kind'
import { openNew } from './openNew'

test('a user can stop waiting and leave a new bill when the network hangs', async () => {
  vi.useFakeTimers()
  const leave = vi.fn(async () => true)
  const bill = { t: (_key: string, text: string) => text, isFresh: async () => true, leave }
  const opening = openNew(bill as unknown as Bill, () => new Promise(() => {}))
  await vi.advanceTimersByTimeAsync(5000)
  vi.useRealTimers()
  stopWaiting.value?.()
  await opening
  expect([leave.mock.calls.length, loadingText.value]).toEqual([1, undefined])
})
