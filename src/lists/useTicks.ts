import { computed, ref } from 'vue'
import { confirmDespiteChanges, differences } from '@/changes'
import { withLoading } from '@/platform'
import type { List } from './kind'

/** Leaves out the addresses of pictures when rows are compared, since these may change with each request. */
const withoutAddresses = (_field: string, value: unknown) =>
  typeof value === 'string' && /^https?:/.test(value) ? undefined : value

/** The ticked rows of a list, for actions on several: `<ListFrame v-model:selected="selected">`. */
export function useTicks<Q extends object, Row extends object>(
  { rows, kind, t }: List<Q, Row>,
  mayTick: (row: Row) => boolean = () => true,
) {
  const selected = ref<string[]>([])
  const idOf = (row: Row) => String(kind.idOf?.(row) ?? (row as { id: number }).id)
  const tickableRows = computed(() => rows.items.value.filter(mayTick))
  const hasAll = computed(() => tickableRows.value.every((row) => selected.value.includes(idOf(row))))
  const ticked = computed(() => tickableRows.value.filter((row) => selected.value.includes(idOf(row))))

  /** Loads as many rows again as the user has seen. */
  async function listAgain() {
    const count = rows.items.value.length
    await rows.refresh()
    if (!rows.failed.value && rows.items.value.length < count) await rows.loadAll(count)
    return !rows.failed.value
  }

  return {
    selected,
    /** The ticked rows that are still listed. */
    ticked,
    /**
     * Whether the user wants to go on with an action: loads the rows again, and shows which of them a colleague has changed.
     * Rows that are gone are unticked.
     */
    async accepts(action: string, nameOf: (row: Row) => unknown) {
      const seenRows = ticked.value
      if (!(await withLoading(t('checking', '正在核对'), listAgain))) return false
      const factOf = (row: Row) => ({
        key: idOf(row),
        label: String(nameOf(row)),
        text: JSON.stringify(row, withoutAddresses),
        isWordless: true,
      })
      const currentFacts = ticked.value.map(factOf)
      const seenFacts = seenRows.map(factOf).filter(({ key }) => currentFacts.some((fact) => fact.key === key))
      const found = differences(seenFacts, currentFacts)
      return !found.length || confirmDespiteChanges(found, action, t)
    },
    hasAll,
    tickAll: () => void (selected.value = hasAll.value ? [] : tickableRows.value.map(idOf)),
  }
}
