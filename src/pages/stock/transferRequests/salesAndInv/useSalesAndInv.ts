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
  const { stack, shown, onShow, onLeave } = usePage()
  const t = useBillTexts()
  const config = salesInvConfig.get()
  const searched = ref('')
  const list = usePagedList<ProductSales, string>({
    pageSize: 25,
    query: () => searched.value,
    fetch: async ({ query, skip, take, signal }) =>
      config
        ? askSalesAndInv(
            { ...config.question, productCodeOrProductName: query, skipCount: skip, maxResultCount: take },
            { signal },
          )
        : { items: [], totalCount: 0 },
  })
  onShow(() => list.items.value.length || list.refresh())

  const typed = shallowReactive(new Map<number, ScanRow>())
  const unsaved = useTyped({
    about: () => config && String(config.question.billId),
    held: () => (typed.size ? [...typed.values()] : undefined),
    t,
    question: false,
  })
  const takeUp = (left?: ScanRow[]) => left?.forEach((row) => typed.set(row.skuId, row))
  takeUp(unsaved.own())
  void unsaved.resume().then(takeUp)
  const rows = computed(() => [...typed.values()])

  /** The rows that were last passed to the bill, and whether the bill has saved them. */
  let given: ScanRow[] | undefined
  let givenAt = 0
  let isTaken = false
  const leave = () => void (isTaken && shown.value && stack.back())
  events.on('fastSaveEnd', () => {
    isTaken = !!given
    leave()
  })
  onShow(() => {
    // A user who comes back from the stock tips page may try again at once.
    givenAt = -Infinity
    leave()
  })
  /** Whether the bill has the goods, or gets them now because the user has made a choice on the stock tips page. */
  const isSettled = () => given === rows.value && (isTaken || !!stockStorageTipsResult.get())
  onLeave(() => isSettled() || unsaved.mayReplace())

  return {
    t,
    config,
    list,
    searched,
    pieces: computed(() => rows.value.reduce((sum, { qty }) => sum + qty, 0)),
    qtyOf: ({ skuId }: SkuSales) => typed.get(skuId)?.qty ?? 0,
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
      if (qty) typed.set(sku.skuId, { ...sku, qty })
      else typed.delete(sku.skuId)
    },
    finish() {
      // A second tap must not bring the same goods into the request twice.
      if (given === rows.value && performance.now() - givenAt < 3000) return
      given = rows.value
      givenAt = performance.now()
      if (!events.emit('fastSave', given, 'applicationForAllocationDetail'))
        toast(t('openerGone', '单据已关闭，请返回后从单据中重新打开'))
    },
  }
}
