import { ref } from 'vue'
import { serverTime } from '@/common'
import { device } from '@/platform'

const dayOf = () => serverTime().toDateString()
/** The server's date: updated at midnight, and when a device that was asleep is used again. */
export const today = ref(dayOf())
/**
 * The same date, for requests. It only changes once there is a network, which a phone often gets some time after waking
 * up.
 */
export const todayOnline = ref(today.value)

export function updateToday() {
  today.value = dayOf()
  if (device.online) todayOnline.value = today.value
}
setInterval(updateToday, 60_000)
if (typeof document !== 'undefined') {
  document.addEventListener('visibilitychange', updateToday)
  window.addEventListener('online', updateToday)
}
