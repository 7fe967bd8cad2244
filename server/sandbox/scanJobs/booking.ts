import { billsOf } from '../engine/bills'
import type { Bill, BillKind } from '../engine/kind'
import { take } from '../engine/review'
import { mustHave } from '../engine/rights'
import type { Request } from '../service'

/** What a clerk has counted needs nobody's second yes. */
export function takeEffect(bill: Bill, kind: BillKind, { user, world }: Request) {
  const atOnce = { ...kind, needsTwo: undefined }
  take('send', bill, atOnce, { user, world, input: {} })
  take('audit', bill, atOnce, { user, world, input: {} })
}

/** Keeps a new bill that is in effect at once. If something stands in its way, there is none. */
export function book(request: Request, kind: BillKind, bill: Bill) {
  mustHave(request.user, kind.pageKey, 'Create')
  kind.checkLines?.(bill, request.world)
  takeEffect(bill, kind, request)
  billsOf(request.world, kind).push(bill)
  return { billCode: bill.billCode }
}
