import { nextTick } from 'vue'

/**
 * Brings a list back to its first row, where the goods of the last scan stand. `scrolled` takes the list's own event: to ask whether it
 * is scrolled, or to scroll it in vain, would have the whole page laid out once more for each scan.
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
