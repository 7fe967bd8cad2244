import type { RegisterSWOptions } from 'vite-plugin-pwa/types'

/** Activates the version that is waiting, if there is one. */
let take: (() => void) | undefined
let taking = false
let look = () => {}
/** In ms. The first page is shown again and again, and each look downloads the service worker. */
const betweenLooks = 3_600_000

/** Starts watching for new versions of the web app. */
export function watchForNewVersion(register: (options: RegisterSWOptions) => () => Promise<void>) {
  const activate = register({
    onNeedRefresh() {
      take = () => {
        void activate()
        // A window older than the first service worker isn't notified when a new one takes control.
        setTimeout(() => location.reload(), 2000)
      }
    },
    // Another window has activated it: this one reloads at the next call of `takeNewVersion`.
    onNeedReload: () => (taking ? location.reload() : (take = () => location.reload())),
    onRegisteredSW(_address, registration) {
      // Registering has looked already.
      let looked = performance.now()
      look = () => {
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
  else if (!taking) {
    taking = true
    take()
  }
  return taking
}

/** Whether the server has a newer version than this window, whose page files are then gone. */
export async function isOutdated() {
  // The first module script holds polyfills for older web views and stays the same; the app's own changes with each version.
  const own = [...document.querySelectorAll('script[type="module"][src]')].map((script) => script.getAttribute('src')!)
  if (!own.length) return false
  const reply = await fetch(location.pathname, { cache: 'no-store' }).catch(() => undefined)
  if (!reply?.ok) return false
  const now = await reply.text()
  return own.some((script) => !now.includes(script))
}
