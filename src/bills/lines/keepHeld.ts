import { keepOverReload } from '@/platform'
import { heldBills } from '../kept'
import type { Bill, BillHeader } from '../kind'

/**
 * What a bill holds until it is saved whole is nowhere else: a reload must not be its end. Answers whether there was
 * something, which the bill then has again.
 */
export function keepHeld<H extends BillHeader>(bill: Bill<H>) {
  const left = keepOverReload(
    heldBills.of(bill.kind.pageKey),
    () => {
      const { id, header, lines, totalCount, totalQty, savedQty, isModify, isDtlModify } = bill
      return isModify || isDtlModify
        ? { id, header, lines, totalCount, totalQty, savedQty, isModify, isDtlModify }
        : undefined
    },
    { isLong: true },
  )
  if (left?.id !== bill.id) return false
  Object.assign(bill, left, { version: 1 })
  return true
}
