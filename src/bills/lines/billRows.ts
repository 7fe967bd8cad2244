import { computed, ref, shallowRef, watch } from 'vue'
import { showError } from '@/api'
import type { PagedList } from '@/components'
import type { Bill } from '../bill/kind'
import type { BillLine, QtyKey } from './line'

/** What the list of a bill's lines needs of it. */
export interface LinesOfBill extends Pick<
  Bill,
  | 'id'
  | 'version'
  | 'lines'
  | 'totalCount'
  | 'totalQty'
  | 'isModifiable'
  | 'isModified'
  | 'isDtlModify'
  | 'delUniqueIdData'
  | 'loadDtlData'
  | 'loadData'
> {
  kind: { pageKey: string; qtyKey: QtyKey }
  /** Missing where a bill always has its number. */
  draft?: string
  /** Missing where all lines are there from the start. */
  loadAll?: Bill['loadAll']
  /** Missing where nobody is kept from seeing prices. */
  sees?: Bill['sees']
}

/** A bill's lines in the form that an `AppList` takes. The next lines are loaded as the user scrolls to them. */
export function billRows(bill: LinesOfBill): PagedList<BillLine> {
  const items = computed(() => bill.lines.filter((line) => line.rowStatus !== 'del'))
  const loading = ref(false)
  const failed = shallowRef<unknown>()
  async function loadMore() {
    if (loading.value) return
    loading.value = true
    failed.value = undefined
    try {
      await bill.loadDtlData()
    } catch (error) {
      failed.value = error
      showError(error)
    } finally {
      loading.value = false
    }
  }
  watch(
    () => bill.version,
    () => (failed.value = undefined),
  )
  return {
    items: items as unknown as PagedList<BillLine>['items'],
    total: computed(() => bill.totalCount) as unknown as PagedList<BillLine>['total'],
    loading,
    failed,
    hasMore: computed(() => bill.lines.length < bill.totalCount),
    isEmpty: computed(
      () => bill.lines.length >= bill.totalCount && bill.lines.every((line) => line.rowStatus === 'del'),
    ),
    // Pulling down must not throw away what is not saved.
    refresh: async () => void (bill.id && !bill.isModified && (await bill.loadData())),
    retry: loadMore,
    loadMore,
  }
}
