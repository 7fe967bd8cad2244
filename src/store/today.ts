import { ref } from 'vue'
import { serverTime } from '@/common'

const dayOf = () => serverTime().toDateString()
/** The server's date: updated at midnight, and when a device that was asleep is used again. */
export const today = ref(dayOf())

export const updateToday = () => void (today.value = dayOf())
setInterval(updateToday, 60_000)
if (typeof document !== 'undefined') document.addEventListener('visibilitychange', updateToday)
