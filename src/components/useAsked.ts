import { ref, shallowRef } from 'vue'
import { showError } from '@/api'

/** What a page asks for as it opens. `LoadingOrFailed` stands there until it has come. */
export function useAsked<T>(ask: () => Promise<T>) {
  const found = shallowRef<T>()
  const failed = ref(false)
  async function load() {
    failed.value = false
    try {
      found.value = await ask()
    } catch (error) {
      showError(error)
      failed.value = found.value === undefined
    }
  }
  void load()
  return { found, failed, load }
}
