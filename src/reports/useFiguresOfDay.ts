import { onScopeDispose, ref } from 'vue'
import { dateText } from '@/common'
import { usePage } from '@/platform'

const minute = 60_000
const today = () => dateText(new Date(), 'Y-m-d')

/**
 * Asks again whenever the page is seen once more. What shows the figures has the day that it gives as its `key`: a page that
 * stays open after midnight would else show yesterday's as those of today.
 */
export function useFiguresOfDay(ask: () => unknown) {
  const { shown, onShow } = usePage()
  const day = ref(today())
  let isFirst = true
  onShow(() => {
    if (!isFirst && day.value === today()) ask()
    day.value = today()
    isFirst = false
  })
  const timer = setInterval(() => shown.value && (day.value = today()), minute)
  onScopeDispose(() => clearInterval(timer))
  return day
}
