import type { Ref } from 'vue'
import { useTyped } from '@/changes'
import type { Bill, BillHeader } from './kind'
import { unwatched } from './lines/unwatched'
import type { typedOnBill } from './typedOnBill'

/** What a bill holds until it is saved is nowhere else: it outlives a reload of the page. `amount` is what the bill came to when it was loaded. */
export function heldBill<H extends BillHeader>(
  bill: Bill<H>,
  amount: Ref<number>,
  typing: ReturnType<typeof typedOnBill<H>>,
  tellOpen: () => unknown,
) {
  const typed = useTyped({
    held() {
      const { id, header, totalCount, totalQty, savedQty, totals, isModify, isDtlModify, delUniqueIdData } = bill
      const isHeld = isModify || isDtlModify
      if (!isHeld) return undefined
      const lines = unwatched(bill.lines)
      const sums = { totalCount, totalQty, savedQty, totals, amount: amount.value }
      return { id, header, lines, ...sums, isModify, isDtlModify, delUniqueIdData, began: typing.began() }
    },
    sign: () => [bill.isModify, bill.isDtlModify, bill.lines.length, bill.totalQty, { ...bill.header }],
    t: bill.t,
    part: 'bill ',
  })
  /** Puts it onto the bill, and answers whether there was any. */
  function takeUp(left: ReturnType<typeof typed.own>) {
    if (!left) return false
    const { began, amount: sum, ...held } = left
    Object.assign(bill, held, { version: 1 })
    amount.value = sum ?? 0
    typing.resume(began)
    tellOpen()
    return true
  }
  return {
    takeOwn: () => takeUp(typed.own()),
    /** What another window has left is offered first. */
    resume: () => typed.resume().then(takeUp),
  }
}
