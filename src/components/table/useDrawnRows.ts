import { computed, nextTick, ref, watch, type Ref } from 'vue'

/** Up to here a table is drawn whole: the browser finds its columns' widths, and its search every row. */
const few = 60
const ahead = 12
/** So many of a longer one at first: a screen full, and some ahead. */
const atFirst = 24
// Without a layout, as in tests, nothing would be visible.
const drawAll = import.meta.env.MODE === 'test'

/**
 * Of a long table only the rows in sight are drawn, and some ahead; the others are taken to be as high as these are on
 * average. What one reads stays where it is when they turn out otherwise.
 */
export function useDrawnRows<T>(scroller: Readonly<Ref<HTMLElement | null>>, rows: () => readonly T[]) {
  const height = ref(44)
  const first = ref(0)
  const isLong = computed(() => !drawAll && rows().length > few)
  const count = ref(atFirst)
  const from = computed(() => (isLong.value ? Math.max(0, Math.min(first.value, rows().length - count.value)) : 0))
  const until = computed(() => (isLong.value ? from.value + count.value : rows().length))
  const room = ref(0)
  /** The room that the others would take, in pixels. */
  const above = computed(() => (from.value ? room.value : 0))
  const below = computed(() => Math.max(0, rows().length - until.value) * height.value)

  /** Where the drawn rows begin and end, and each of them, in what is scrolled. */
  function places() {
    const body = scroller.value?.querySelector('tbody')
    const drawn = [...(body?.querySelectorAll<HTMLElement>('tr:not(.table-gap)') ?? [])]
    // A table that isn't seen has no places.
    if (!body?.offsetParent || !drawn.length) return undefined
    const begin = (body.offsetParent as HTMLElement).offsetTop - scroller.value!.offsetTop
    const topOf = (index: number) => begin + drawn[index].offsetTop
    const last = drawn.length - 1
    return { body: begin + body.offsetTop, drawn, topOf, top: topOf(0), end: topOf(last) + drawn[last].offsetHeight }
  }

  /** The first row in sight, and where it stands. */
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
  /** Draws others only once the drawn ones nearly end: each change lays the table out anew. */
  async function follow() {
    const now = isLong.value && !isDrawing ? places() : undefined
    if (!now) return
    const { scrollTop, clientHeight } = scroller.value!
    const enough = 3 * height.value
    const isAmple =
      (!from.value || scrollTop - now.top > enough) &&
      (until.value >= rows().length || now.end - scrollTop - clientHeight > enough)
    if (isAmple) return
    const { index, at } = inSight(now)
    count.value = Math.ceil(clientHeight / height.value) + 2 * ahead
    // What comes behind the last row must not move those that are drawn.
    first.value = Math.max(0, Math.min(index - ahead, rows().length - count.value))
    room.value = from.value * height.value
    isDrawing = true
    await nextTick()
    isDrawing = false
    const there = places()
    const place = Math.min(index, rows().length - 1) - from.value
    if (!there?.drawn[place]) return
    const moved = there.topOf(place) - at
    const before = above.value
    room.value = Math.max(0, before - moved)
    const rest = moved - (before - above.value)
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
    from,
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
