import { nextTick, onScopeDispose, watch, type Ref } from 'vue'

/**
 * Brings the line that a piece went into into sight, whole: its offers and sizes come after it, and so does what the whole
 * order may have, below the list. Whoever scrolls meanwhile looks for something else.
 */
export function useLineInSight(list: Ref<HTMLElement | undefined>, index: () => number) {
  let follows = false
  const sizes = new ResizeObserver(() => follows && line()?.scrollIntoView({ block: 'nearest' }))
  const line = () => list.value?.children[index()]
  const leave = () => void (follows = false)

  async function show() {
    await nextTick()
    sizes.disconnect()
    if (!line()) return
    follows = true
    for (const element of [list.value!, line()!]) sizes.observe(element)
  }
  watch(index, show)
  watch(list, (now) => ['pointerdown', 'wheel'].forEach((type) => now?.addEventListener(type, leave, { passive: true })))
  onScopeDispose(() => sizes.disconnect())
  return () => void show()
}
