import { ref } from 'vue'
import { serverTime } from '@/common'
import { device } from '@/platform'

const dayOf = () => serverTime().toDateString()
/** The server's date: updated at midnight, and when a device that was asleep is used again. */
export const today = ref(dayOf())
/** The same for what a service is asked for: a phone is often awake before its network, and this date waits for that. */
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
