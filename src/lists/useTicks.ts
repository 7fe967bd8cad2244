import { computed, ref } from 'vue'
import type { List } from './kind'

/** The ticked rows of a list, for what is done with several: `<ListFrame v-model:selected="selected">`. */
export function useTicks<Q extends object, Row extends object>(
  { rows, kind }: List<Q, Row>,
  mayTick: (row: Row) => boolean = () => true,
) {
  const selected = ref<string[]>([])
  const idOf = (row: Row) => String(kind.idOf?.(row) ?? (row as { id: number }).id)
  const offered = computed(() => rows.items.value.filter(mayTick))
  const hasAll = computed(() => offered.value.every((row) => selected.value.includes(idOf(row))))
  return {
    selected,
    /** Those that are still listed. */
    ticked: computed(() => offered.value.filter((row) => selected.value.includes(idOf(row)))),
    hasAll,
    tickAll: () => void (selected.value = hasAll.value ? [] : offered.value.map(idOf)),
  }
}
