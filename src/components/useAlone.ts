import { ref } from 'vue'
import { showError } from '@/api'

/** Runs one action at a time: a second tap before the first action has ended does nothing. Errors are shown. */
export function useAlone() {
  const busy = ref(false)
  async function alone(action: () => unknown) {
    if (busy.value) return
    busy.value = true
    try {
      await action()
    } catch (error) {
      showError(error)
    } finally {
      busy.value = false
    }
  }
  return { busy, alone }
}
