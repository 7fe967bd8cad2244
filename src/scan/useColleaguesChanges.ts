import { onScopeDispose } from 'vue'
import { usePage } from '@/platform'

const pause = 15_000

/**
 * For work that several people do at the same time: loads it again every few seconds while the page is visible, so that nobody
 * packs what a colleague has packed. `show` gets the answer, unless something was done here meanwhile.
 */
export function useColleaguesChanges<T>(
  codes: { whileIdle: <F>(read: () => Promise<F>) => Promise<F | undefined> },
  read: () => Promise<T | undefined>,
  show: (found: T) => unknown,
) {
  const page = usePage()
  let isReading = false

  async function look() {
    if (isReading || !page.isShown.value || document.visibilityState === 'hidden') return
    isReading = true
    // Errors are ignored here. Without a network, the page's own requests show the error.
    const found = await codes.whileIdle(read).catch(() => undefined)
    isReading = false
    if (found !== undefined) show(found)
  }

  const timer = setInterval(look, pause)
  page.onWake(look)
  onScopeDispose(() => clearInterval(timer))
}
