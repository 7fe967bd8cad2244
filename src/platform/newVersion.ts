import type { RegisterSWOptions } from 'vite-plugin-pwa/types'

/** Takes the version that waits, if there is one. */
let take: (() => void) | undefined
let taking = false
let look = () => {}

/** Begins to watch for new versions of the web app. */
export function watchForNewVersion(register: (options: RegisterSWOptions) => () => Promise<void>) {
  const activate = register({
    onNeedRefresh() {
      take = () => {
        void activate()
        // A window as old as the very first worker never hears that a new one has taken over.
        setTimeout(() => location.reload(), 2000)
      }
    },
    // When another window has taken it, this one follows once no work is open in it.
    onNeedReload: () => (taking ? location.reload() : (take = () => location.reload())),
    onRegisteredSW: (_address, registration) => (look = () => void registration?.update().catch(() => {})),
  })
}

/**
 * Takes a waiting version, which loads the app anew; false when there is none. Only for moments in which
 * no work is open. Since an app may run for weeks, this is also when it looks for the next one.
 */
export function takeNewVersion() {
  if (!take) look()
  else if (!taking) {
    taking = true
    take()
  }
  return taking
}

/** Whether the host has gone on to another version than this window's, whose pages are no longer there. */
export async function isOutdated() {
  // The first of them only fills in what older web views lack, and stays the same.
  const own = [...document.querySelectorAll('script[type="module"][src]')].map((script) => script.getAttribute('src')!)
  if (!own.length) return false
  const reply = await fetch(location.pathname, { cache: 'no-store' }).catch(() => undefined)
  if (!reply?.ok) return false
  const now = await reply.text()
  return own.some((script) => !now.includes(script))
}
