import { expect, test, vi } from 'vitest'
import type { RegisterSWOptions } from 'vite-plugin-pwa/types'
import { takeNewVersion, watchForNewVersion } from './newVersion'

test('a new version is taken only when asked, also when another window took it first', () => {
  const reload = vi.spyOn(location, 'reload').mockImplementation(() => {})
  const activate = vi.fn(async () => {})
  let worker: RegisterSWOptions = {}
  watchForNewVersion((options) => ((worker = options), activate))
  expect(takeNewVersion()).toBe(false)

  worker.onNeedRefresh!()
  worker.onNeedReload!()
  expect(reload).not.toHaveBeenCalled()

  expect(takeNewVersion()).toBe(true)
  expect([reload.mock.calls.length, activate.mock.calls.length]).toEqual([1, 0])
})
