import { onScopeDispose } from 'vue'
import { takeWindowLock } from '@/platform'

/** Waits until this window is visible. */
const isSeen = () =>
  new Promise<void>((resolve) => {
    if (document.visibilityState !== 'hidden') return resolve()
    document.addEventListener('visibilitychange', () => resolve(), { once: true })
  })

/**
 * Only one window of a browser can sell. Any other one says so, and gets the till once that is free, but not while the
 * window is hidden: a forgotten window would take the till from a cashier who has left it for a moment. Resolves to
 * false when the page is closed meanwhile.
 */
export function lockTill(isElsewhere: () => void) {
  let isClosed = false
  let letGo: (() => void) | undefined
  onScopeDispose(() => {
    isClosed = true
    letGo?.()
  })
  async function take(): Promise<boolean> {
    letGo = await takeWindowLock('till')
    if (isClosed) letGo?.()
    if (isClosed || letGo) return !isClosed
    isElsewhere()
    await isSeen()
    return take()
  }
  return take()
}
