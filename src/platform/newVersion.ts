import type { RegisterSWOptions } from 'vite-plugin-pwa/types'
import { withLoading } from './feedback/loading'

/** Activates the version that is waiting, if there is one. */
let take: (() => void) | undefined
let taking = false
let look = () => {}
/** In ms. The first page is shown again and again, and each look downloads the service worker. */
const betweenLooks = 3_600_000
/** In ms. Whoever is still here after that may go on. */
const longestReload = 20_000

/** Starts watching for new versions of the web app. */
export function watchForNewVersion(register: (options: RegisterSWOptions) => () => Promise<void>) {
  const takeWaiting = () => {
    // A reload before the new service worker is in control would bring the same version again.
    navigator.serviceWorker.addEventListener('controllerchange', () => location.reload())
    // Browsers keep the old one if they are asked while it answers requests: the page has just been opened, and needs a moment.
    setInterval(activate, 2000)
    setTimeout(() => location.reload(), longestReload / 2)
  }
  const activate = register({
    onNeedRefresh: () => (take = takeWaiting),
    // Another window has activated it: this one reloads at the next call of `takeNewVersion`.
    onNeedReload: () => (take = () => location.reload()),
    onRegisteredSW(_address, registration) {
      // Registering has looked already.
      let looked = performance.now()
      look = () => {
        // After a download that broke off, nobody is notified of the next one.
        if (registration?.waiting) take = takeWaiting
        if (performance.now() - looked < betweenLooks) return
        void registration?.update().then(
          () => (looked = performance.now()),
          () => {},
        )
      }
    },
  })
}

/**
 * Activates a waiting version, which reloads the app; returns false when there is none. Call it only while no work is
 * open. Since an app may run for weeks, a call also checks for the next version, once an hour.
 */
export function takeNewVersion() {
  if (!take) look()
  if (take && !taking) {
    taking = true
    // The page lives on for some seconds: nobody shall begin in it what the reload would interrupt.
    void withLoading('正在更新应用', () => new Promise((end) => setTimeout(end, longestReload)))
    take()
  }
  return taking
}

/** Whether the server has a newer version than this window, whose page files are then gone. */
export async function isOutdated() {
  // The first module script holds polyfills for older web views and stays the same; the app's own changes with each version.
  const own = [...document.querySelectorAll('script[type="module"][src]')].map((script) => script.getAttribute('src')!)
  if (!own.length) return false
  // To the plain address the service worker answers with its own copy.
  const reply = await fetch(`index.html?now=${Date.now()}`, { cache: 'no-store' }).catch(() => undefined)
  if (!reply?.ok) return false
  const now = await reply.text()
  return own.some((script) => !now.includes(script))
}
