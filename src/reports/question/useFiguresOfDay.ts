import { usePage } from '@/platform'

/** Loads the figures again whenever the page is shown, since others may have sold something. A new day is noticed anyway. */
export function useFiguresOfDay(ask: () => unknown) {
  let isFirst = true
  usePage().onShow(() => {
    if (!isFirst) ask()
    isFirst = false
  })
}
