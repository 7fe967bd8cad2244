import { onScopeDispose } from 'vue'
import { usePage } from '@/platform'

const pause = 15_000

/**
 * For work that several do side by side: reads it anew every few seconds while the page is seen, so that nobody packs
 * what a colleague has packed. `show` gets what was read, unless something has been done here meanwhile.
 */
export function useColleagues<T>(
  codes: { whileIdle: <F>(read: () => Promise<F>) => Promise<F | undefined> },
  read: () => Promise<T | undefined>,
  show: (found: T) => unknown,
) {
  const page = usePage()
  let isReading = false

  async function look() {
    if (isReading || !page.shown.value || document.visibilityState === 'hidden') return
    isReading = true
    // Without a network the page's own work says so.
    const found = await codes.whileIdle(read).catch(() => undefined)
    isReading = false
    if (found !== undefined) show(found)
  }

  const timer = setInterval(look, pause)
  document.addEventListener('visibilitychange', look)
  onScopeDispose(() => {
    clearInterval(timer)
    document.removeEventListener('visibilitychange', look)
  })
}
