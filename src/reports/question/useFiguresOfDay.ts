import { usePage } from '@/platform'

/** Loads the figures again whenever somebody looks at the page again, since others may have sold something. A new day is noticed anyway. */
export function useFiguresOfDay(ask: () => unknown) {
  let isFirst = true
  usePage().onLook(() => {
    if (!isFirst) ask()
    isFirst = false
  })
}
