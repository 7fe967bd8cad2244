import { onScopeDispose, watch } from 'vue'
import { call, showError } from '@/api'
import { isRepeatedIn } from '@/batches'
import type { Bill } from '@/bills/bill'
import type { BillLine } from '@/bills/lines'
import { DEBOUNCE, FLOAT_CALC, patch } from '@/common'
import type { PurchaseHeader, PurchaseKind } from './kind'
import { path } from './purchaseBill'
import { sentLine, sumsOf, type Sums } from './purchaseLines'

export const typedLines = ({ lines }: Pick<Bill, 'lines'>) => lines.filter((line) => line.rowStatus === 'upd')

/** Whether lines of one SKU have different prices: then they were ordered at different times, and each keeps its own. */
function ownPricesIn(lines: readonly BillLine[]) {
  const prices = new Map<number, Set<number>>()
  for (const { skuId, settlementPrice, rowStatus } of lines)
    if (rowStatus !== 'del') prices.set(skuId, (prices.get(skuId) ?? new Set()).add(Number(settlementPrice)))
  return ({ skuId }: BillLine) => (prices.get(skuId)?.size ?? 0) > 1
}

/**
 * Asks how typed quantities change discounts and settlement prices. A discount may depend on the product's total, and
 * so change its other sizes too.
 */
function useDiscounts(kind: PurchaseKind, bill: Bill<PurchaseHeader>) {
  /** For each product the quantities that were asked about last. */
  const requestsByProduct = new Map<number, { quantities: string; done: Promise<unknown> }>()

  async function ask(sizes: BillLine[], isLast: () => boolean) {
    const answer = await call.post<{ dtlUpdateList?: Partial<BillLine>[] } | null>(
      kind.service,
      path(kind, 'PreModSupDisByApp'),
      {
        id: bill.id,
        skuIds: [...new Set(sizes.map((line) => line.skuId))],
        dtlUpdateList: typedLines({ lines: sizes }).map(sentLine),
      },
      { quiet: true },
    )
    if (!isLast()) return false
    const isOneOfSeveral = isRepeatedIn(sizes)
    const hasOwnPrice = ownPricesIn(sizes)
    for (const line of sizes) {
      const row = answer?.dtlUpdateList?.find(({ skuId }) => skuId === line.skuId)
      if (!row || hasOwnPrice(line)) continue
      const { discount, settlementPrice, settlementAmount } = row
      patch(line, {
        discount,
        settlementPrice,
        // The service counts a SKU once, even if it stands here in several batches.
        settlementAmount: isOneOfSeveral(line)
          ? FLOAT_CALC.multiply(Number(settlementPrice), Number(line.qty))
          : settlementAmount,
      })
    }
    return true
  }

  return {
    forget: () => requestsByProduct.clear(),
    /** Products whose quantities haven't changed since the last request aren't requested again. */
    async follow() {
      const products = new Set(typedLines(bill).map((line) => line.productId))
      for (const productId of products) {
        const sizesNow = () => bill.lines.filter((line) => line.productId === productId)
        const quantitiesNow = () => JSON.stringify(sizesNow().map(({ id, qty }) => [id, qty]))
        const quantities = quantitiesNow()
        if (requestsByProduct.get(productId)?.quantities === quantities) continue
        const request = { quantities, done: Promise.resolve() as Promise<unknown> }
        requestsByProduct.set(productId, request)
        const isLast = () => requestsByProduct.get(productId) === request && quantitiesNow() === quantities
        // An answer that came too late, or not at all, is asked for again once the same quantities are back.
        const drop = () => void (requestsByProduct.get(productId) === request && requestsByProduct.delete(productId))
        request.done = ask(sizesNow(), isLast).then((isTaken) => isTaken || drop(), drop)
      }
      await Promise.all([...requestsByProduct.values()].map(({ done }) => done))
    },
  }
}

/** The sums of the bill. The back end calculates them with typed quantities when the returned function is called. */
export function useSums(kind: PurchaseKind, bill: Bill<PurchaseHeader>, state: { sums: Sums }) {
  const discounts = useDiscounts(kind, bill)
  let latestRequestNo = 0
  let isPageLeft = false
  onScopeDispose(() => (isPageLeft = true))
  const updateSums = DEBOUNCE(async () => {
    const requestNo = ++latestRequestNo
    const { version } = bill
    const lines = typedLines(bill)
    if (!lines.length || isPageLeft) return
    try {
      if (kind.lines.hasPreview) await discounts.follow()
      const rows = lines.map(sentLine)
      const sums = sumsOf(
        await call.post(kind.service, path(kind, 'GetTotalOfBillByApp'), kind.lines.totals(bill.id, rows)),
      )
      // The bill may have been saved meanwhile.
      if (requestNo === latestRequestNo && version === bill.version) state.sums = sums
    } catch (error) {
      showError(error)
    }
  })

  // The sums follow the totals that are shown. Reading the bill again after a save changes nothing on the page.
  watch(
    () => bill.totals,
    (totals) => {
      Object.assign(state.sums, totals)
      discounts.forget()
      // Typed quantities may be back on the bill after a reload or a colleague's changes, and count too.
      updateSums()
    },
    { flush: 'sync', immediate: true },
  )
  return updateSums
}
