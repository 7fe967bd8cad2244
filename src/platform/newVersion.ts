import type { RegisterSWOptions } from 'vite-plugin-pwa/types'
import { withLoading } from './feedback/loading'

/** Activates the version that is waiting, if there is one. */
let activateVersion: (() => void) | undefined
let isUpdating = false
let lookForVersion = () => {}
/** In ms. The first page is shown often, and each check downloads the service worker. */
const betweenLooks = 3_600_000
/** In ms. If the page hasn't reloaded by then, the user can go on working. */
const longestReload = 20_000

/** Starts watching for new versions of the web app. */
export function watchForNewVersion(register: (options: RegisterSWOptions) => () => Promise<void>) {
  const takeWaiting = () => {
    // Before the new service worker is in control, a reload would load the same version again.
    navigator.serviceWorker.addEventListener('controllerchange', () => location.reload())
    // Repeated, because browsers keep the old service worker if they are told to switch while it answers requests. The
    // page has just been opened, and needs a moment.
    setInterval(activate, 2000)
    setTimeout(() => location.reload(), longestReload / 2)
  }
  const activate = register({
    onNeedRefresh: () => (activateVersion = takeWaiting),
    // Another window has activated the new version, so this one reloads at the next call of `takeNewVersion`.
    onNeedReload: () => (activateVersion = () => location.reload()),
    onRegisteredSW(_address, registration) {
      // Registering has already checked for a new version.
      let lookedAt = performance.now()
      lookForVersion = () => {
        // After an interrupted download, `onNeedRefresh` isn't called for the next one.
        if (registration?.waiting) activateVersion = takeWaiting
        if (performance.now() - lookedAt < betweenLooks) return
        void registration?.update().then(
          () => (lookedAt = performance.now()),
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
  if (!activateVersion) lookForVersion()
  if (activateVersion && !isUpdating) {
    isUpdating = true
    // The page stays open for some seconds, so the mask keeps the user from starting work that the reload would
    // interrupt.
    void withLoading('正在更新应用', () => new Promise((end) => setTimeout(end, longestReload)))
    activateVersion()
  }
  return isUpdating
}

/** Whether the server has a newer version than this window, whose page files then no longer exist. */
export async function isOutdated() {
  // The app's own script has another name in each version.
  const ownScripts = [...document.querySelectorAll('script[type="module"][src]')].map((script) =>
    script.getAttribute('src')!,
  )
  if (!ownScripts.length) return false
  // The service worker answers requests for the plain address with its own copy.
  const reply = await fetch(`index.html?now=${Date.now()}`, { cache: 'no-store' }).catch(() => undefined)
  if (!reply?.ok) return false
  const serverHtml = await reply.text()
  return ownScripts.some((script) => !serverHtml.includes(script))
}
