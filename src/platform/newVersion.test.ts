import { expect, test, vi } from 'vitest'
import type { RegisterSWOptions } from 'vite-plugin-pwa/types'
import { loadingText } from './feedback/loading'
import { isOutdated, takeNewVersion, watchForNewVersion } from './newVersion'

test('a new version is activated only when asked, also when another window activated it first', () => {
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
  // The user can't start any work in a page that is about to reload.
  expect(loadingText.value).toBe('正在更新应用')
})

test('an unannounced new version is activated repeatedly, and the page reloads only once it takes over', async () => {
  vi.resetModules()
  const fresh = await import('./newVersion')
  vi.useFakeTimers()
  const serviceWorker = new EventTarget()
  vi.stubGlobal('navigator', { serviceWorker })
  const reload = vi.spyOn(location, 'reload').mockImplementation(() => {})
  const activate = vi.fn(async () => {})
  fresh.watchForNewVersion(({ onRegisteredSW }) => {
    queueMicrotask(() => onRegisteredSW!('', { waiting: {} } as ServiceWorkerRegistration))
    return activate
  })
  await Promise.resolve()
  expect(fresh.takeNewVersion()).toBe(true)
  vi.advanceTimersByTime(5000)
  expect(activate.mock.calls.length).toBeGreaterThan(1)
  expect(reload).not.toHaveBeenCalled()
  serviceWorker.dispatchEvent(new Event('controllerchange'))
  expect(reload).toHaveBeenCalledOnce()
  vi.useRealTimers()
  vi.unstubAllGlobals()
})

const start = (version: number) => `<script type="module" src="/assets/index-${version}.js"></script>`

test.each([
  ['the same version', () => new Response(start(1)), false],
  ['another version', () => new Response(start(2)), true],
  ['no network', () => Promise.reject(new TypeError()), false],
])(
  'a window with a missing page is outdated only if its host has another version: it finds %s',
  async (_what, answer, expected) => {
    document.head.innerHTML = start(1)
    // The service worker answers requests for the plain address from its own copy.
    vi.stubGlobal('fetch', async (address: string) => (/\?/.test(address) ? answer() : new Response(start(1))))
    expect(await isOutdated()).toBe(expected)
    document.head.innerHTML = ''
    vi.unstubAllGlobals()
  },
)
