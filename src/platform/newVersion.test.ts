import { expect, test, vi } from 'vitest'
import type { RegisterSWOptions } from 'vite-plugin-pwa/types'
import { isOutdated, takeNewVersion, watchForNewVersion } from './newVersion'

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

test.each([
  ['the same version', () => new Response('<script type="module" src="/assets/index-1.js">'), false],
  ['another version', () => new Response('<script type="module" src="/assets/index-2.js">'), true],
  ['no network', () => Promise.reject(new TypeError()), false],
])('a window that a page is missing from finds %s at its host', async (_what, answer, expected) => {
  document.head.innerHTML = '<script type="module" src="/assets/index-1.js"></script>'
  vi.stubGlobal('fetch', async () => answer())
  expect(await isOutdated()).toBe(expected)
  document.head.innerHTML = ''
  vi.unstubAllGlobals()
})
