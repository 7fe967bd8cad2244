import { ref, shallowRef } from 'vue'
import { showError } from '@/api'
import type { SkcDetail } from './records'

/** The one style that a page shows. */
export function useStyle(ask: () => Promise<SkcDetail>) {
  const skc = shallowRef<SkcDetail>()
  const failed = ref(false)
  async function load() {
    failed.value = false
    try {
      skc.value = await ask()
    } catch (error) {
      showError(error)
      failed.value = true
    }
  }
  void load()
  return { skc, failed, load }
}
