import { keepOverReload, storage } from '@/platform'
import type { Bill, BillHeader } from '../kind'

storage.place('session', 'heldBill:')

/**
 * What a bill holds until it is saved whole is nowhere else: a reload must not be its end. Answers whether there was
 * something, which the bill then has again.
 */
export function keepHeld<H extends BillHeader>(bill: Bill<H>) {
  const left = keepOverReload(`heldBill:${bill.kind.pageKey}`, () => {
    if (!bill.isModify && !bill.isDtlModify) return undefined
    const { id, header, lines, totalCount, totalQty, savedQty, isModify, isDtlModify } = bill
    return { id, header: { ...header }, lines: lines.map((line) => ({ ...line })), totalCount, totalQty, savedQty, isModify, isDtlModify }
  })
  if (left?.id !== bill.id) return false
  Object.assign(bill, left, { version: 1 })
  return true
}
