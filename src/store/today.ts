import { ref } from 'vue'

const dayOf = () => new Date().toDateString()
/** The device's date: updated at midnight, and when a device that was asleep is used again. */
export const today = ref(dayOf())

export const updateToday = () => void (today.value = dayOf())
setInterval(updateToday, 60_000)
if (typeof document !== 'undefined') document.addEventListener('visibilitychange', updateToday)
