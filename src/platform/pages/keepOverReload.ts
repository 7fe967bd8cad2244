import { onScopeDispose, watch } from 'vue'
import type { Stored } from '../stored'

/** An unloaded page has no time left when it hears "pagehide", and one in the background may never come back. */
const leaving = ['visibilitychange', 'beforeunload']

/**
 * Keeps what a page holds for as long as the page is open, and answers what was there. In "session" only a reload can have
 * left it, in "large" a closed window too. What is long is not written with each change, but when the window may go.
 */
export function keepOverReload<T>(
  kept: Stored<T>,
  held: () => NoInfer<T> | undefined,
  { isLong = false } = {},
): T | undefined {
  const left = kept.get()
  const keep = () => kept.set(held())
  if (isLong) for (const event of leaving) window.addEventListener(event, keep)
  else watch(held, (value) => kept.set(value))
  onScopeDispose(() => {
    for (const event of leaving) window.removeEventListener(event, keep)
    kept.remove()
  })
  return left
}
