import { computed, onBeforeUnmount, onMounted, ref, useTemplateRef } from 'vue'
import type { PagedList } from '@/components'
import { device } from '@/platform'

/** A list whose rows can be shown as tiles side by side, as many as the element `frame` has room for. A tablet begins with tiles. */
export function useTileRows<T>(list: PagedList<T>) {
  const asTiles = ref(device.isPad)
  const frame = useTemplateRef<HTMLElement>('frame')
  const columns = ref(1)
  const sizes = new ResizeObserver(
    () => (columns.value = Math.max(2, Math.floor((frame.value?.clientWidth ?? 0) / 170))),
  )
  onMounted(() => sizes.observe(frame.value!))
  onBeforeUnmount(() => sizes.disconnect())

  /** Tiles side by side are one row of the list. */
  const rows = {
    ...list,
    items: computed(() => {
      const inRow = asTiles.value ? columns.value : 1
      return Array.from({ length: Math.ceil(list.items.value.length / inRow) }, (_, row) =>
        list.items.value.slice(row * inRow, (row + 1) * inRow),
      )
    }),
  }
  const style = computed(() =>
    asTiles.value ? { gridTemplateColumns: `repeat(${columns.value}, minmax(0, 1fr))` } : undefined,
  )
  return { asTiles, rows, style }
}
