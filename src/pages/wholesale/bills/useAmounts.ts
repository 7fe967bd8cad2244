import { computed } from 'vue'
import type { Bill } from '@/bills/bill'
import { FLOAT_CALC } from '@/common'
import type { SaleHeader } from './saleHeader'
import { amountKeys, type SaleAmountKey, type SaleLine } from './saleLine'

type Amounts = Partial<Record<SaleAmountKey, number>>

/**
 * The amounts of all lines of a bill, with what has been changed since it was loaded. A total that the back end doesn't give
 * is left out.
 */
export const useAmounts = (bill: Bill<SaleHeader>) =>
  computed((): Amounts => {
    const loadedTotals = bill.totals as Amounts
    const changedLines = bill.lines.filter((line) => line.rowStatus)
    const difference = (line: SaleLine, key: SaleAmountKey) =>
      FLOAT_CALC.subtract(line.rowStatus === 'del' ? 0 : Number(line[key] ?? 0), line.loaded?.[key] ?? 0)
    return Object.fromEntries(
      amountKeys
        .filter((key) => loadedTotals[key] !== undefined)
        .map((key) => [
          key,
          changedLines.reduce((sum, line) => FLOAT_CALC.add(sum, difference(line, key)), Number(loadedTotals[key])),
        ]),
    )
  })
