import { computed, ref, shallowReactive } from 'vue'
import { stockStorageTipsResult, type ScanRow } from '@/bills/questions'
import { useBillTexts } from '@/bills/texts'
import { usePagedList } from '@/components'
import { useTyped } from '@/changes'
import { events, toast, usePage } from '@/platform'
import { salesInvConfig } from '../kept'
import { askSalesAndInv, type ProductSales, type SkuSales } from './salesAndInv'

/** The sales and the stock of both warehouses of a request, with the pieces that are to be asked for. */
export function useSalesAndInv() {
  const { stack, isShown, onShow, onLeave } = usePage()
  const t = useBillTexts()
  const config = salesInvConfig.get()
  const searchText = ref('')
  const list = usePagedList<ProductSales, string>({
    pageSize: 25,
    query: () => searchText.value,
    fetch: async ({ query, skip, take, signal }) =>
      config
        ? askSalesAndInv(
            { ...config.question, productCodeOrProductName: query, skipCount: skip, maxResultCount: take },
            { signal },
          )
        : { items: [], totalCount: 0 },
  })
  onShow(() => list.items.value.length || list.refresh())

  const typedBySku = shallowReactive(new Map<number, ScanRow>())
  const unsaved = useTyped({
    about: () => config && String(config.question.billId),
    held: () => (typedBySku.size ? [...typedBySku.values()] : undefined),
    t,
    question: false,
  })
  const restoreRows = (storedRows?: ScanRow[]) => storedRows?.forEach((row) => typedBySku.set(row.skuId, row))
  restoreRows(unsaved.takeOwn())
  void unsaved.resume().then(restoreRows)
  const rows = computed(() => [...typedBySku.values()])

  /** The rows that were last passed to the bill, and whether the bill has saved them. */
  let passedRows: ScanRow[] | undefined
  let passedAt = 0
  let isSaved = false
  const leave = () => void (isSaved && isShown.value && stack.back())
  events.on('fastSaveEnd', () => {
    isSaved = !!passedRows
    leave()
  })
  onShow(() => {
    // A user who comes back from the stock tips page may try again at once.
    passedAt = -Infinity
    leave()
  })
  /** Whether the bill has the goods, or gets them now because the user has made a choice on the stock tips page. */
  const isSettled = () => passedRows === rows.value && (isSaved || !!stockStorageTipsResult.get())
  onLeave(() => isSettled() || unsaved.mayReplace())

  return {
    t,
    config,
    list,
    searchText,
    pieces: computed(() => rows.value.reduce((sum, { qty }) => sum + qty, 0)),
    qtyOf: ({ skuId }: SkuSales) => typedBySku.get(skuId)?.qty ?? 0,
    setQty(
      {
        outInvQty: _out,
        inInvQty: _in,
        outSalesQty: _outSales,
        inSalesQty: _inSales,
        reqQty: _requested,
        ...sku
      }: SkuSales,
      qty: number,
    ) {
      if (qty) typedBySku.set(sku.skuId, { ...sku, qty })
      else typedBySku.delete(sku.skuId)
    },
    finish() {
      // A second tap must not bring the same goods into the request twice.
      if (passedRows === rows.value && performance.now() - passedAt < 3000) return
      passedRows = rows.value
      passedAt = performance.now()
      if (!events.emit('fastSave', passedRows, 'applicationForAllocationDetail'))
        toast(t('openerGone', '单据已关闭，请返回后从单据中重新打开'))
    },
  }
}
