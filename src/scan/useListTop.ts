import { nextTick } from 'vue'

/**
 * Scrolls a list back to its first row, which shows the goods of the last scan. `scrolled` receives the list's scroll
 * event: reading the scroll position, or scrolling needlessly, would cause another layout of the whole page for each
 * scan.
 */
export function useListTop() {
  let scrolledList: Element | undefined
  return {
    scrolled({ target }: Event) {
      const list = target as Element
      scrolledList = list.scrollTop > 0 ? list : undefined
    },
    showTop: () => nextTick(() => scrolledList?.scrollTo({ top: 0 })),
  }
}
