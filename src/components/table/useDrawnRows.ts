import { computed, nextTick, onScopeDispose, ref, watch, type Ref } from 'vue'

/** Tables up to this length are rendered whole: the browser can size their columns, and its search finds every row. */
const few = 60
const ahead = 12
/** The rows of a longer table that are rendered at first: a screenful and some more. */
const atFirst = 24
// In tests, which have no layout, nothing would be visible.
const drawAll = import.meta.env.MODE === 'test'

/**
 * Renders only the visible rows of a long table, and some more. The other rows are assumed to have the average height
 * of the rendered ones. If that turns out to be wrong, the visible rows still keep their position.
 */
export function useDrawnRows<T>(scroller: Readonly<Ref<HTMLElement | null>>, rows: () => readonly T[]) {
  const height = ref(44)
  const first = ref(0)
  const isLong = computed(() => !drawAll && rows().length > few)
  const count = ref(atFirst)
  const from = computed(() => (isLong.value ? Math.max(0, Math.min(first.value, rows().length - count.value)) : 0))
  const until = computed(() => (isLong.value ? from.value + count.value : rows().length))
  /** After a jump, the rendered rows are reused for others: the offset between their keys and their positions. */
  let renamed = 0
  const room = ref(0)
  /** The height of the rows that aren't rendered, in pixels. */
  const above = computed(() => (from.value ? room.value : 0))
  const below = computed(() => Math.max(0, rows().length - until.value) * height.value)

  /** The positions of the rendered rows within the scrolled content. */
  function places() {
    const body = scroller.value?.querySelector('tbody')
    const drawn = [...(body?.querySelectorAll<HTMLElement>('tr:not(.table-gap)') ?? [])]
    // A hidden table has no positions.
    if (!body?.offsetParent || !drawn.length) return undefined
    const begin = (body.offsetParent as HTMLElement).offsetTop - scroller.value!.offsetTop
    const topOf = (index: number) => begin + drawn[index].offsetTop
    const last = drawn.length - 1
    return { body: begin + body.offsetTop, drawn, topOf, top: topOf(0), end: topOf(last) + drawn[last].offsetHeight }
  }

  /** The first visible row, and its position. */
  function inSight({ body, drawn, topOf, top, end }: NonNullable<ReturnType<typeof places>>) {
    const { scrollTop } = scroller.value!
    if (scrollTop < top) {
      const index = Math.floor((from.value * Math.max(0, scrollTop - body)) / (top - body || 1))
      return { index, at: index ? scrollTop : body }
    }
    if (scrollTop >= end) return { index: until.value + Math.floor((scrollTop - end) / height.value), at: scrollTop }
    const place = drawn.findIndex((row, index) => topOf(index) + row.offsetHeight > scrollTop)
    return { index: from.value + place, at: topOf(place) }
  }

  let isDrawing = false
  let later: ReturnType<typeof setTimeout> | undefined
  onScopeDispose(() => clearTimeout(later))
  /** Changes the rendered rows only when their end comes near: each change needs a new layout. */
  async function follow() {
    const now = isLong.value && !isDrawing ? places() : undefined
    if (!now) return
    const { scrollTop, clientHeight } = scroller.value!
    const enough = later ? 0 : 3 * height.value
    const isAmple =
      (!from.value || scrollTop - now.top > enough) &&
      (until.value >= rows().length || now.end - scrollTop - clientHeight > enough)
    if (isAmple) return
    const { index, at } = inSight(now)
    // After a jump the visible rows are rendered first, and those around them a moment later.
    const isElsewhere = scrollTop >= now.end || scrollTop + clientHeight <= now.top
    const around = isElsewhere ? 1 : ahead
    const before = from.value
    count.value = Math.ceil(clientHeight / height.value) + 2 * around
    // Rows added at the end must not move those that are rendered.
    first.value = Math.max(0, Math.min(index - around, rows().length - count.value))
    clearTimeout(later)
    later = undefined
    if (isElsewhere) {
      renamed += from.value - before
      later = setTimeout(() => {
        later = undefined
        void follow()
      }, 100)
    }
    // Keeps the visible row in its place. If the table became shorter, the browser would scroll back from its end.
    room.value = Math.max(0, at - now.body - (index - from.value) * height.value)
    isDrawing = true
    await nextTick()
    isDrawing = false
    const there = places()
    const place = Math.min(index, rows().length - 1) - from.value
    if (!there?.drawn[place]) return
    const moved = there.topOf(place) - at
    const taken = above.value
    room.value = Math.max(0, taken - moved)
    const rest = moved - (taken - above.value)
    if (rest) {
      await nextTick()
      scroller.value!.scrollTop += rest
    }
  }

  async function measure() {
    await nextTick()
    const now = places()
    if (now && now.end > now.top) height.value = (now.end - now.top) / now.drawn.length
    return follow()
  }
  watch(() => rows().length, measure)
  return {
    isLong,
    /** The key of a rendered row in a long table. */
    keyOf: (index: number) => from.value + index - renamed,
    drawn: computed(() => (isLong.value ? rows().slice(from.value, until.value) : rows())),
    above,
    below,
    follow,
    async scrollTo(index: number) {
      await measure()
      const now = places()
      if (now) scroller.value!.scrollTop = now.body + index * height.value - scroller.value!.clientHeight / 2
    },
  }
}
