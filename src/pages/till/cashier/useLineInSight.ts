import { nextTick, onScopeDispose, watch, type Ref } from 'vue'

export interface ShowingList {
  $el: HTMLElement
  show(index: number): void
}

/**
 * Scrolls the line that a piece was added to fully into view. Its offers and sizes load later, and so do the whole
 * order's promotions below the list, so it keeps following the line until the user scrolls.
 */
export function useLineInSight(list: Ref<ShowingList | undefined>, index: () => number) {
  let follows = false
  let isComing = false
  const row = () => document.getElementById(`item-${index()}`)
  function bring() {
    if (!follows) return
    const there = row()
    // The list's own `show` would scroll twice: again once it knows the row's height.
    if (there) there.scrollIntoView({ block: 'nearest' })
    else list.value?.show(index())
  }
  const sizes = new ResizeObserver(bring)
  const leave = () => void (follows = false)

  async function show() {
    // A piece in a new line triggers this twice.
    if (isComing) return
    isComing = true
    sizes.disconnect()
    await nextTick()
    isComing = false
    if (!list.value) return
    follows = true
    bring()
    // A line far away is drawn once it is in sight.
    await new Promise(requestAnimationFrame)
    for (const element of [list.value?.$el, row()]) if (element) sizes.observe(element)
  }
  watch(index, show)
  watch(list, (now) =>
    ['pointerdown', 'wheel'].forEach((type) => now?.$el.addEventListener(type, leave, { passive: true })),
  )
  onScopeDispose(() => sizes.disconnect())
  return () => void show()
}
