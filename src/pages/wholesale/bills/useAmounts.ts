import { computed } from 'vue'
import type { Bill } from '@/bills/bill'
import type { BillLine } from '@/bills/lines'
import { FLOAT_CALC } from '@/common'
import { amountKeys } from './saleBill'
import type { SaleHeader } from './saleHeader'

type AmountKey = (typeof amountKeys)[number]
type Amounts = Partial<Record<AmountKey, number>>

/**
 * The amounts of all lines of a bill, with what has been changed since it was loaded. A total that the back end doesn't give
 * is left out.
 */
export const useAmounts = (bill: Bill<SaleHeader>) =>
  computed((): Amounts => {
    const loaded = bill.totals as Amounts
    const changed = bill.lines.filter((line) => line.rowStatus)
    const difference = (line: BillLine, key: AmountKey) =>
      FLOAT_CALC.subtract(
        line.rowStatus === 'del' ? 0 : Number(line[key] ?? 0),
        (line.loaded as Amounts | undefined)?.[key] ?? 0,
      )
    return Object.fromEntries(
      amountKeys
        .filter((key) => loaded[key] !== undefined)
        .map((key) => [
          key,
          changed.reduce((sum, line) => FLOAT_CALC.add(sum, difference(line, key)), Number(loaded[key])),
        ]),
    )
  })
