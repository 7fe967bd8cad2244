import { shallowRef } from 'vue'
import { showError } from '@/api'
import { tellFailure } from './blocked'

/**
 * Loads what a page needs when it opens, or when `when` says so: `onShow`, `useOpenTill`. `LoadingOrFailed` is shown
 * until the data has arrived. Only the result of the last request is used.
 */
export function useAsked<T>(ask: () => Promise<T>, when: (load: () => unknown) => unknown = (load) => load()) {
  const found = shallowRef<T>()
  const failed = shallowRef<unknown>()
  let last = 0
  async function load() {
    const own = ++last
    failed.value = undefined
    try {
      const answer = await ask()
      if (own === last) found.value = answer
    } catch (error) {
      if (own !== last) return
      if (found.value !== undefined) return showError(error)
      failed.value = error
      tellFailure(error)
    }
  }
  void when(load)
  return { found, failed, load }
}
