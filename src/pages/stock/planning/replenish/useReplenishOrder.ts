import { computed, reactive } from 'vue'
import { call, showError, useTexts } from '@/api'
import type { BillHeader } from '@/bills/bill'
import { confirmDespiteChanges, differences, mayBeDone, refreshSet, resolve, useTyped } from '@/changes'
import { FLOAT_CALC, patch, safeJsonParse } from '@/common'
import { requireRecord, tellFailure } from '@/components'
import { toast, usePage, withLoading } from '@/platform'
import { kept } from '@/store'
import { replenishSpec } from '../assumed'
import { linePage, type PlannedLine } from '../goodsRow'

/** A line of the system's proposal. */
export interface ReplenishLine extends PlannedLine {
  shopId?: number
  billCode?: string
  /** The proposed quantity. A higher one can't be reached with the + button, but can be typed. */
  suggestQty?: number | ''
}

/** By the id of their line. */
type Quantities = Record<string, number>

const quantitiesOf = (lines: ReplenishLine[]): Quantities =>
  Object.fromEntries(lines.map(({ id, qty }) => [String(id), Number(qty)]))

/** The system's proposal for one shop, which may change the quantities. */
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
    failed: undefined as unknown,
    lines: [] as ReplenishLine[],
    totalCount: 0,
    totalQty: 0,
    version: 0,
    isDtlModify: false,
    delUniqueIdData: [],
    kind: { pageKey: 'replenishmentOrder', qtyKey: 'qty' as const },
    /** A saved order doesn't count as empty while it is loading. */
    isThere: computed((): boolean => !isSaved || !!order.header),
    isModifiable: computed((): boolean => !!order.header),
    isModified: computed((): boolean => order.isDtlModify),
    loadData,
    loadDtlData: async () => {},
  })

  /** The quantities as the user was shown them. */
  let shownQuantities: Quantities = {}
  const names = new Map<string, string>()
  const factsOf = (quantities: Quantities) =>
    Object.entries(quantities).map(([key, qty]) => ({ key, label: names.get(key) ?? '', text: String(qty) }))
  const typed = useTyped({
    about: 'address',
    held: () => (order.isDtlModify ? { shown: shownQuantities, quantities: quantitiesOf(order.lines) } : undefined),
    t,
  })

  function changeQty(line: ReplenishLine, qty: number) {
    order.totalQty = FLOAT_CALC.add(order.totalQty, FLOAT_CALC.subtract(qty, Number(line.qty)))
    line.qty = qty
    order.isDtlModify = true
  }

  const fetchLines = async () =>
    (await call.post<ReplenishLine[] | null>('mPlan', 'ReplenishOrder/GetByApp', { id, shopId })) ?? []

  /** Shows the lines. `quantities` replace those that were loaded. */
  function show(lines: ReplenishLine[], quantities: Quantities = {}, originalQuantities = quantitiesOf(lines)) {
    // The system's proposal is the highest quantity that the + button reaches. If there is none, it is the loaded quantity.
    const proposed = lines.map((line) => ({
      ...line,
      suggestQty: line.suggestQty ?? line.qty,
      qty: quantities[String(line.id)] ?? line.qty,
    }))
    const { items, ...totals } = linePage(proposed, 0, replenishSpec)
    for (const line of items)
      names.set(String(line.id), [line.productName, line.specValueName].filter(Boolean).join(' '))
    shownQuantities = originalQuantities
    const isDtlModify = items.some((line) => Number(line.qty) !== originalQuantities[String(line.id)])
    patch(order, { lines: items, ...totals, isDtlModify, version: order.version + 1 })
  }

  async function loadData() {
    try {
      const [header, lines] = await withLoading(t('loading', '加载中'), () =>
        Promise.all([call.get<BillHeader | null>('mPlan', 'ReplenishOrder/Get', { id }), fetchLines()]),
      )
      requireRecord(header)
      const unsavedChanges = await typed.resume()
      show(lines, unsavedChanges?.quantities, unsavedChanges && { ...quantitiesOf(lines), ...unsavedChanges.shown })
      Object.assign(order, { header, failed: undefined })
      return true
    } catch (error) {
      if (order.header) showError(error)
      else tellFailure((order.failed = error))
      return false
    }
  }
  if (isSaved) void loadData()

  /** Applies the user's quantities to the present lines. Returns whether to submit them now: the user may want to look first. */
  async function isReady() {
    const userQuantities = quantitiesOf(order.lines)
    const shownBefore = shownQuantities
    const lines = await withLoading(t('loading', '加载中'), fetchLines)
    const now = quantitiesOf(lines)
    const merged = await resolve({ shown: shownBefore, typed: userQuantities, now, together: [], factsOf, t })
    if (!merged) return false
    show(lines, merged)
    // Quantities that the user has typed or just chosen needn't be shown again.
    const unread = differences(factsOf(userQuantities), factsOf(merged)).filter(
      ({ key }) => userQuantities[key] === shownBefore[key],
    )
    return !unread.length || (await confirmDespiteChanges(unread, t('Submit', '提交'), t))
  }

  return {
    t,
    order,
    changeQty,
    async save() {
      try {
        if (!(await isReady())) return
        const rows = order.lines.map((line) => ({
          shopId: line.shopId,
          billCode: line.billCode,
          id: line.id,
          qty: Number(line.qty),
          isChange: Number(line.qty) !== shownQuantities[String(line.id)],
        }))
        await withLoading(t('isSaving', '保存中'), () => call.put('mPlan', 'ReplenishOrder/UpdateByApp', rows))
        order.isDtlModify = false
        refreshSet()
        await loadData()
        toast(t('SaveSuccess', '保存成功'))
      } catch (error) {
        if (mayBeDone(error)) refreshSet()
        showError(error)
      }
    },
  }
}
