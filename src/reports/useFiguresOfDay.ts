import { usePage } from '@/platform'

/** Asks again whenever the page is seen once more: others may have sold meanwhile. A new day is noticed without it. */
export function useFiguresOfDay(ask: () => unknown) {
  let isFirst = true
  usePage().onShow(() => {
    if (!isFirst) ask()
    isFirst = false
  })
}
