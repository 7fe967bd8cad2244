import { nextTick, onScopeDispose, watch, type Ref } from 'vue'

export interface ShowingList {
  $el: HTMLElement
  show(index: number): void
}

/**
 * Brings the line that a piece went into into sight, whole: its offers and sizes come after it, and so does what the whole
 * order may have, below the list. Whoever scrolls meanwhile looks for something else.
 */
export function useLineInSight(list: Ref<ShowingList | undefined>, index: () => number) {
  let follows = false
  let isComing = false
  const row = () => document.getElementById(`item-${index()}`)
  function bring() {
    if (!follows) return
    const there = row()
    // The list would scroll to it twice: once more when it knows how high the row is.
    if (there) there.scrollIntoView({ block: 'nearest' })
    else list.value?.show(index())
  }
  const sizes = new ResizeObserver(bring)
  const leave = () => void (follows = false)

  async function show() {
    // A piece in a new line says it twice.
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
