import { computed, nextTick, onScopeDispose, ref, watch, type Ref } from 'vue'

/** Tables up to this length are rendered whole: the browser can size their columns, and its search finds every row. */
const maxWholeRows = 60
const extraRows = 12
/** The rows of a longer table that are rendered at first: a screenful and some more. */
const initialCount = 24
// In tests, which have no layout, nothing would be visible.
const drawAll = import.meta.env.MODE === 'test'

/**
 * Renders only the visible rows of a long table, and some more. The other rows are assumed to have the average height
 * of the rendered ones. If that turns out to be wrong, the visible rows still keep their position.
 */
export function useDrawnRows<T>(scroller: Readonly<Ref<HTMLElement | null>>, rows: () => readonly T[]) {
  const height = ref(44)
  const firstIndex = ref(0)
  const isLong = computed(() => !drawAll && rows().length > maxWholeRows)
  const count = ref(initialCount)
  const drawnFrom = computed(() =>
    isLong.value ? Math.max(0, Math.min(firstIndex.value, rows().length - count.value)) : 0,
  )
  const drawnUntil = computed(() => (isLong.value ? drawnFrom.value + count.value : rows().length))
  /** After a jump, the rendered rows are reused for others: the offset between their keys and their positions. */
  let keyOffset = 0
  const spaceAbove = ref(0)
  /** The height of the rows that aren't rendered, in pixels. */
  const above = computed(() => (drawnFrom.value ? spaceAbove.value : 0))
  const below = computed(() => Math.max(0, rows().length - drawnUntil.value) * height.value)

  /** The positions of the rendered rows within the scrolled content. */
  function readPositions() {
    const body = scroller.value?.querySelector('tbody')
    const drawn = [...(body?.querySelectorAll<HTMLElement>('tr:not(.table-gap)') ?? [])]
    // A hidden table has no positions.
    if (!body?.offsetParent || !drawn.length) return undefined
    const tableTop = (body.offsetParent as HTMLElement).offsetTop - scroller.value!.offsetTop
    const topOf = (index: number) => tableTop + drawn[index].offsetTop
    const last = drawn.length - 1
    return { body: tableTop + body.offsetTop, drawn, topOf, top: topOf(0), end: topOf(last) + drawn[last].offsetHeight }
  }

  /** The first visible row, and its position. */
  function findFirstVisible({ body, drawn, topOf, top, end }: NonNullable<ReturnType<typeof readPositions>>) {
    const { scrollTop } = scroller.value!
    if (scrollTop < top) {
      const index = Math.floor((drawnFrom.value * Math.max(0, scrollTop - body)) / (top - body || 1))
      return { index, at: index ? scrollTop : body }
    }
    if (scrollTop >= end)
      return { index: drawnUntil.value + Math.floor((scrollTop - end) / height.value), at: scrollTop }
    const place = drawn.findIndex((row, index) => topOf(index) + row.offsetHeight > scrollTop)
    return { index: drawnFrom.value + place, at: topOf(place) }
  }

  let isDrawing = false
  let jumpTimer: ReturnType<typeof setTimeout> | undefined
  onScopeDispose(() => clearTimeout(jumpTimer))
  /** Changes the rendered rows only when their end comes near: each change needs a new layout. */
  async function follow() {
    const positions = isLong.value && !isDrawing ? readPositions() : undefined
    if (!positions) return
    const { scrollTop, clientHeight } = scroller.value!
    const minMargin = jumpTimer ? 0 : 3 * height.value
    const isAmple =
      (!drawnFrom.value || scrollTop - positions.top > minMargin) &&
      (drawnUntil.value >= rows().length || positions.end - scrollTop - clientHeight > minMargin)
    if (isAmple) return
    const { index, at } = findFirstVisible(positions)
    // After a jump the visible rows are rendered first, and those around them a moment later.
    const isElsewhere = scrollTop >= positions.end || scrollTop + clientHeight <= positions.top
    const around = isElsewhere ? 1 : extraRows
    const fromBefore = drawnFrom.value
    count.value = Math.ceil(clientHeight / height.value) + 2 * around
    // Rows added at the end must not move those that are rendered.
    firstIndex.value = Math.max(0, Math.min(index - around, rows().length - count.value))
    clearTimeout(jumpTimer)
    jumpTimer = undefined
    if (isElsewhere) {
      keyOffset += drawnFrom.value - fromBefore
      jumpTimer = setTimeout(() => {
        jumpTimer = undefined
        void follow()
      }, 100)
    }
    // Keeps the visible row in its place. If the table became shorter, the browser would scroll back from its end.
    spaceAbove.value = Math.max(0, at - positions.body - (index - drawnFrom.value) * height.value)
    isDrawing = true
    await nextTick()
    isDrawing = false
    const newPositions = readPositions()
    const place = Math.min(index, rows().length - 1) - drawnFrom.value
    if (!newPositions?.drawn[place]) return
    const shift = newPositions.topOf(place) - at
    const aboveBefore = above.value
    spaceAbove.value = Math.max(0, aboveBefore - shift)
    const remainingShift = shift - (aboveBefore - above.value)
    if (remainingShift) {
      await nextTick()
      scroller.value!.scrollTop += remainingShift
    }
  }

  async function measure() {
    await nextTick()
    const positions = readPositions()
    if (positions && positions.end > positions.top)
      height.value = (positions.end - positions.top) / positions.drawn.length
    return follow()
  }
  watch(() => rows().length, measure)
  return {
    isLong,
    /** The key of a rendered row in a long table. */
    keyOf: (index: number) => drawnFrom.value + index - keyOffset,
    drawn: computed(() => (isLong.value ? rows().slice(drawnFrom.value, drawnUntil.value) : rows())),
    above,
    below,
    follow,
    async scrollTo(index: number) {
      await measure()
      const positions = readPositions()
      if (positions)
        scroller.value!.scrollTop = positions.body + index * height.value - scroller.value!.clientHeight / 2
    },
  }
}
