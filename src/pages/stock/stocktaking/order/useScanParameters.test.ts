import { expect, test, vi } from 'vitest'
import { storage } from '#test/storage'
import { useScanParameters } from './useScanParameters'

vi.mock('@/api', async (original) => ({
  ...(await original<object>()),
  GET_SYSTEM_PARAMS: () => new Promise(() => {}),
}))

test("a count begins with another organisation's settings if the back end gives no answer", async () => {
  storage.set('systemParamsForScan', { Sys0001: '0' })
  storage.set('scanParametersOf', 3)
  vi.useFakeTimers()
  const begun = vi.fn()
  void useScanParameters({ header: { ouId: 4 } })
    .ready()
    .then(begun)
  await vi.advanceTimersByTimeAsync(4000)
  expect(begun).not.toHaveBeenCalled()
  await vi.advanceTimersByTimeAsync(2000)
  expect(begun).toHaveBeenCalled()
  vi.useRealTimers()
})
