import { onScopeDispose } from 'vue'
import { heldBills } from '../kept'
import type { Bill, BillHeader } from '../kind'

/** A long bill is not written with each change, but when the window may go. */
const leaving = ['visibilitychange', 'beforeunload']

/**
 * What a bill holds until it is saved whole is nowhere else: a reload must not be its end. Answers whether there was
 * something, which the bill then has again.
 */
export function keepHeld<H extends BillHeader>(bill: Bill<H>) {
  const held = heldBills.of(bill.kind.pageKey)
  const left = held.get()
  function keep() {
    const { id, header, lines, totalCount, totalQty, savedQty, isModify, isDtlModify } = bill
    held.set(isModify || isDtlModify ? { id, header, lines, totalCount, totalQty, savedQty, isModify, isDtlModify } : undefined)
  }
  for (const event of leaving) window.addEventListener(event, keep)
  onScopeDispose(() => {
    for (const event of leaving) window.removeEventListener(event, keep)
    held.remove()
  })
  if (left?.id !== bill.id) return false
  Object.assign(bill, left, { version: 1 })
  return true
}
