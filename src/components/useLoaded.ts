import { shallowRef } from 'vue'
import { showError } from '@/api'
import { tellFailure } from './blocked'

/**
 * Loads what a page needs when it opens, or when `when` says so: `onShow`, `useOpenTill`. `LoadingOrFailed` is shown
 * until the data has arrived. Only the result of the last request is used.
 */
export function useLoaded<T>(ask: () => Promise<T>, when: (load: () => unknown) => unknown = (load) => load()) {
  const result = shallowRef<T>()
  const failure = shallowRef<unknown>()
  let latestRequestNo = 0
  async function load() {
    const requestNo = ++latestRequestNo
    failure.value = undefined
    try {
      const answer = await ask()
      if (requestNo === latestRequestNo) result.value = answer
    } catch (error) {
      if (requestNo !== latestRequestNo) return
      if (result.value !== undefined) return showError(error)
      failure.value = error
      tellFailure(error)
    }
  }
  void when(load)
  return { result, failure, load }
}
