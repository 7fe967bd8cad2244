import { computed, reactive } from 'vue'
import { call, showError, useTexts } from '@/api'
import { refreshSet, type BillHeader, type BillLine } from '@/bills'
import { FLOAT_CALC, safeJsonParse } from '@/common'
import { dialogs, keepOverReload, storedFamily, toast, usePage, withLoading } from '@/platform'
import { kept } from '@/store'
import { linePage } from '../goodsRow'

/** Quantities that were typed and aren't saved, by their lines. */
const typedReplenishment = storedFamily<[line: number, qty: number][]>('typedReplenishment:', {
  in: 'session',
  until: 'signOut',
})

/** What the system proposes for one shop, whose quantities the shop may change. */
export function useReplenishOrder() {
  const page = usePage()
  const t = useTexts('ShopTools')
  const [id, shopId] = [page.query.number('id') || 0, page.query.number('shopId') || 0]
  const isSaved = id !== -1 && shopId !== -1
  const from = isSaved
    ? safeJsonParse<{ ouName?: string; shopName?: string }>(page.query.text('from'), {})
    : { shopName: kept.CurrentShopName.get(), ouName: kept.ouName.get() }

  const order = reactive({
    id,
    from,
    header: undefined as BillHeader | undefined,
    failed: false,
    lines: [] as BillLine[],
    totalCount: 0,
    totalQty: 0,
    version: 0,
    isDtlModify: false,
    delUniqueIdData: [],
    kind: { qtyKey: 'qty' as const },
    isModifiable: computed((): boolean => !!order.header),
    isModified: computed((): boolean => order.isDtlModify),
    loadData,
    loadDtlData: async () => {},
  })

  const typed = () =>
    order.lines
      .filter(({ isChange }) => isChange)
      .map(({ id: line, qty }): [number, number] => [Number(line), Number(qty)])
  let left = keepOverReload(typedReplenishment.of(`${id}/${shopId}`), () => (order.isDtlModify ? typed() : undefined))

  function changeQty(line: BillLine, qty: number) {
    order.totalQty = FLOAT_CALC.add(order.totalQty, FLOAT_CALC.subtract(qty, Number(line.qty)))
    Object.assign(line, { qty, isChange: true })
    order.isDtlModify = true
  }

  async function loadData() {
    try {
      const [header, lines] = await withLoading(t('loading', '加载中'), () =>
        Promise.all([
          call.get<BillHeader>('mPlan', 'ReplenishOrder/Get', { id }),
          call.post<BillLine[]>('mPlan', 'ReplenishOrder/GetByApp', { id, shopId }),
        ]),
      )
      const { items, ...totals } = linePage(lines, 0, 'spec')
      // The system's proposal is the most that a tap leads to. Without it, the quantity as it came.
      const proposed = items.map((line) => ({ ...line, suggestQty: line.suggestQty ?? line.qty }))
      Object.assign(order, {
        header,
        lines: proposed,
        ...totals,
        isDtlModify: false,
        failed: false,
        version: order.version + 1,
      })
      for (const line of order.lines) {
        const [, qty] = left?.find(([own]) => own === Number(line.id)) ?? []
        if (qty !== undefined) changeQty(line, qty)
      }
      left = undefined
      return true
    } catch (error) {
      order.failed = !order.header
      showError(error)
      return false
    }
  }
  if (isSaved) void loadData()

  page.onLeave(() => !order.isDtlModify || dialogs.discard(t('dataNotSaved', '数据未保存,是否退出')))

  return {
    t,
    order,
    changeQty,
    async save() {
      const rows = order.lines.map((line) => ({
        shopId: line.shopId,
        billCode: line.billCode,
        id: line.id,
        qty: Number(line.qty),
        isChange: !!line.isChange,
      }))
      try {
        await withLoading(t('isSaving', '保存中'), () => call.put('mPlan', 'ReplenishOrder/UpdateByApp', rows))
        order.isDtlModify = false
        refreshSet()
        await loadData()
        toast(t('SaveSuccess', '保存成功'))
      } catch (error) {
        showError(error)
      }
    },
  }
}
