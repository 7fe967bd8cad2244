import { shallowRef } from 'vue'
import { showError } from '@/api'
import { tellFailure } from './blocked'

/**
 * What a page asks for as it opens, or when `when` says so: `onShow`, `useOpenTill`. `LoadingOrFailed` stands there until
 * it has come.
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
