import { onScopeDispose, watch } from 'vue'
import { call, showError } from '@/api'
import type { Bill, BillLine } from '@/bills'
import { DEBOUNCE } from '@/common'
import type { PurchaseHeader, PurchaseKind } from './kind'
import { path } from './purchaseBill'
import { sentLine, sumsOf, type Sums } from './purchaseLines'

export const typedLines = ({ lines }: Pick<Bill, 'lines'>) => lines.filter((line) => line.rowStatus === 'upd')

/** What a typed quantity does to discount and settlement price. */
async function follow(kind: PurchaseKind, id: number, lines: BillLine[], isLast: () => boolean) {
  const asked = { id, skuIds: lines.map((line) => line.skuId), dtlUpdateList: lines.map(sentLine) }
  const answer = await call
    .post<{ dtlUpdateList?: Partial<BillLine>[] } | null>(kind.service, path(kind, 'PreModSupDisByApp'), asked, {
      quiet: true,
    })
    .catch(() => null)
  for (const [at, line] of isLast() ? lines.entries() : []) {
    if (line.qty !== asked.dtlUpdateList[at].qty) continue
    const row = answer?.dtlUpdateList?.find((one) => (one.id ? one.id === line.id : one.skuId === line.skuId))
    if (row)
      Object.assign(line, {
        discount: row.discount,
        settlementAmount: row.settlementAmount,
        settlementPrice: row.settlementPrice,
      })
  }
}

/** What the bill comes to. With what has been typed the back end reckons it, whenever the answer is called. */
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
      if (kind.lines.hasPreview) await follow(kind, bill.id, lines, () => now === round)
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

  // What is looked at behind a save or a step changes nothing on the page.
  watch(
    () => bill.totals,
    (totals) => {
      Object.assign(state.sums, totals)
      // What was typed stands on the bill again, over a colleague's changes or after a reload.
      reckon()
    },
    { flush: 'sync', immediate: true },
  )
  return reckon
}
