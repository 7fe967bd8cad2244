import { ref } from 'vue'

const dayOf = () => new Date().toDateString()
/** The device's day: it changes at midnight, and as soon as a device that slept over it is looked at again. */
export const today = ref(dayOf())

export const updateToday = () => void (today.value = dayOf())
setInterval(updateToday, 60_000)
if (typeof document !== 'undefined') document.addEventListener('visibilitychange', updateToday)
