import { shallowRef } from 'vue'
import { showError } from '@/api'
import { tellFailure } from './blocked'

/**
 * Loads what a page needs when it opens, or when `when` says so: `onShow`, `useOpenTill`. `LoadingOrFailed` is shown until it
 * has arrived.
 */
export function useAsked<T>(ask: () => Promise<T>, when: (load: () => unknown) => unknown = (load) => load()) {
  const found = shallowRef<T>()
  const failed = shallowRef<unknown>()
  async function load() {
    failed.value = undefined
    try {
      found.value = await ask()
    } catch (error) {
      if (found.value !== undefined) return showError(error)
      failed.value = error
      tellFailure(error)
    }
  }
  void when(load)
  return { found, failed, load }
}
