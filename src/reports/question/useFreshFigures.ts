import { usePage } from '@/platform'

/**
 * Loads the figures again whenever the user returns to the page, since others may have sold something. A new day is
 * noticed by `useAnswer` and `useRows` themselves.
 */
export function useFreshFigures(ask: () => unknown) {
  let isFirst = true
  usePage().onLook(() => {
    if (!isFirst) ask()
    isFirst = false
  })
}
