import { onScopeDispose } from 'vue'
import { takeWindowLock } from '@/platform'

/** Waits until this window stands on the screen. */
const isSeen = () =>
  new Promise<void>((resolve) => {
    if (document.visibilityState !== 'hidden') return resolve()
    document.addEventListener('visibilitychange', () => resolve(), { once: true })
  })

/**
 * One window of a browser sells. Another one says so, and gets the till once that is free; but not while nobody sees
 * it, or a forgotten window would take the till from a cashier who has left it for a moment. Answers false to a page
 * that is closed meanwhile.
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
