import { onScopeDispose, watch } from 'vue'
import type { Stored } from '../stored'

/**
 * Keeps what a page holds for as long as the page is open, and answers what was there. In "session" only a reload can have
 * left it, in "large" a closed window too.
 */
export function keepOverReload<T>(kept: Stored<T>, held: () => NoInfer<T> | undefined): T | undefined {
  const left = kept.get()
  watch(held, (value) => kept.set(value))
  onScopeDispose(kept.remove)
  return left
}
