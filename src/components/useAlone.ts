import { ref } from 'vue'
import { showError } from '@/api'

/** One deed after the other: a second tap before the end of the first does nothing. What goes wrong is told. */
export function useAlone() {
  const busy = ref(false)
  async function alone(deed: () => unknown) {
    if (busy.value) return
    busy.value = true
    try {
      await deed()
    } catch (error) {
      showError(error)
    } finally {
      busy.value = false
    }
  }
  return { busy, alone }
}
