import { billsOf } from '../engine/bills'
import type { Bill, BillKind } from '../engine/kind'
import { owns, mustWrite } from '../engine/ownership'
import { applyStep, take } from '../engine/review'
import { mustHave } from '../engine/rights'
import type { Request } from '../service'

/** Counted bills of the chain's own clerks take effect without another user's review. */
export function takeEffect(bill: Bill, kind: BillKind, { user, world }: Request) {
  const atOnce = { ...kind, needsTwo: undefined }
  const step = owns({ user, world }, { isChains: true }) ? applyStep : take
  mustWrite({ user, world }, kind, bill)
  step('send', bill, atOnce, { user, world, input: {} })
  step('audit', bill, atOnce, { user, world, input: {} })
}

/** Adds a new bill that takes effect at once. If that is refused, the bill isn't kept. */
export function book(request: Request, kind: BillKind, bill: Bill) {
  mustHave(request.user, kind.pageKey, 'Create')
  kind.checkLines?.(bill, request.world)
  takeEffect(bill, kind, request)
  billsOf(request.world, kind).push(bill)
  return { billCode: bill.billCode }
}
