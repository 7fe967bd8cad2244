import { computed, nextTick, ref, watch, type Ref } from 'vue'

/** Up to here a table is drawn whole: the browser finds its columns' widths, and its search every row. */
const few = 60
const ahead = 12
/** So many of a longer one at first: a screen full, and some ahead. */
const atFirst = 24
// Without a layout, as in tests, nothing would be visible.
const drawAll = import.meta.env.MODE === 'test'

/** Of a long table only the rows in sight are drawn, and some ahead. All rows are of one height. */
export function useDrawnRows<T>(scroller: Readonly<Ref<HTMLElement | null>>, rows: () => readonly T[]) {
  const height = ref(44)
  const first = ref(0)
  const isLong = computed(() => !drawAll && rows().length > few)
  const count = ref(atFirst)
  const from = computed(() => (isLong.value ? Math.max(0, Math.min(first.value, rows().length - count.value)) : 0))
  const until = computed(() => (isLong.value ? from.value + count.value : rows().length))

  const body = () => scroller.value?.querySelector('tbody')
  /** Draws others only once the drawn ones nearly end: each change lays the table out anew. */
  function follow() {
    const place = body()
    if (!isLong.value || !place) return
    const inSight = Math.ceil(scroller.value!.clientHeight / height.value)
    const top = Math.floor((scroller.value!.scrollTop - place.offsetTop) / height.value)
    const isAmple =
      (top - from.value > 3 || !from.value) && (until.value - top - inSight > 3 || until.value === rows().length)
    if (isAmple) return
    count.value = inSight + 2 * ahead
    first.value = Math.max(0, top - ahead)
  }
  async function measure() {
    await nextTick()
    const row = body()?.querySelector<HTMLElement>('tr:not(.table-gap)')
    if (row?.offsetHeight) height.value = row.offsetHeight
    follow()
  }
  watch(() => rows().length, measure)
  return {
    isLong,
    from,
    drawn: computed(() => (isLong.value ? rows().slice(from.value, until.value) : rows())),
    /** The room that the others would take, in pixels. */
    above: computed(() => from.value * height.value),
    below: computed(() => Math.max(0, rows().length - until.value) * height.value),
    follow,
    async scrollTo(index: number) {
      await measure()
      const place = body()
      if (place) scroller.value!.scrollTop = place.offsetTop + index * height.value - scroller.value!.clientHeight / 2
    },
  }
}
