import { onScopeDispose, watch } from 'vue'
import { call, showError } from '@/api'
import { severalLinesOf } from '@/batches'
import type { Bill } from '@/bills/bill'
import type { BillLine } from '@/bills/lines'
import { DEBOUNCE, FLOAT_CALC } from '@/common'
import type { PurchaseHeader, PurchaseKind } from './kind'
import { path } from './purchaseBill'
import { sentLine, sumsOf, type Sums } from './purchaseLines'

export const typedLines = ({ lines }: Pick<Bill, 'lines'>) => lines.filter((line) => line.rowStatus === 'upd')

/**
 * Asks what typed quantities change in discounts and settlement prices. A discount may go by the product's total, and change
 * its other sizes too.
 */
async function follow(kind: PurchaseKind, { id, lines }: Bill<PurchaseHeader>, isLast: () => boolean) {
  const products = new Set(typedLines({ lines }).map((line) => line.productId))
  const asking = [...products].map(async (productId) => {
    const sizes = lines.filter((line) => line.productId === productId)
    const asked = {
      id,
      skuIds: [...new Set(sizes.map((line) => line.skuId))],
      dtlUpdateList: typedLines({ lines: sizes }).map(sentLine),
    }
    const quantities = sizes.map((line) => line.qty)
    const answer = await call
      .post<{ dtlUpdateList?: Partial<BillLine>[] } | null>(kind.service, path(kind, 'PreModSupDisByApp'), asked, {
        quiet: true,
      })
      .catch(() => null)
    const isOneOfSeveral = severalLinesOf(sizes)
    for (const [at, line] of isLast() ? sizes.entries() : []) {
      const row = answer?.dtlUpdateList?.find(({ skuId }) => skuId === line.skuId)
      if (!row || line.qty !== quantities[at]) continue
      const { discount, settlementPrice, settlementAmount } = row
      Object.assign(line, {
        discount,
        settlementPrice,
        // The service counts a SKU once, in however many batches it stands here.
        settlementAmount: isOneOfSeveral(line)
          ? FLOAT_CALC.multiply(Number(settlementPrice), Number(line.qty))
          : settlementAmount,
      })
    }
  })
  await Promise.all(asking)
}

/**
 * The sums of the bill. The back end calculates them with the typed quantities, whenever the answered function is called.
 */
export function useSums(kind: PurchaseKind, bill: Bill<PurchaseHeader>, state: { sums: Sums }) {
  let round = 0
  let isLeft = false
  onScopeDispose(() => (isLeft = true))
  const reckon = DEBOUNCE(async () => {
    const now = ++round
    const { version } = bill
    const lines = typedLines(bill)
    if (!lines.length || isLeft) return
    try {
      if (kind.lines.hasPreview) await follow(kind, bill, () => now === round)
      const rows = lines.map(sentLine)
      const sums = sumsOf(
        await call.post(kind.service, path(kind, 'GetTotalOfBillByApp'), kind.lines.totals(bill.id, rows)),
      )
      // The bill may have been saved meanwhile.
      if (now === round && version === bill.version) state.sums = sums
    } catch (error) {
      showError(error)
    }
  })

  // The sums follow the totals that are shown. A look at the bill behind a save or a step changes nothing on the page.
  watch(
    () => bill.totals,
    (totals) => {
      Object.assign(state.sums, totals)
      // Typed quantities may be back on the bill, after a reload or over a colleague's changes: they count too.
      reckon()
    },
    { flush: 'sync', immediate: true },
  )
  return reckon
}
