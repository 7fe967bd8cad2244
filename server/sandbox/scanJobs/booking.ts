import { billsOf } from '../engine/bills'
import type { Bill, BillKind } from '../engine/kind'
import { owns, mustWrite } from '../engine/own'
import { goOn, take } from '../engine/review'
import { mustHave } from '../engine/rights'
import type { Request } from '../service'

/** What one of the chain's clerks has counted needs nobody's second yes. */
export function takeEffect(bill: Bill, kind: BillKind, { user, world }: Request) {
  const atOnce = { ...kind, needsTwo: undefined }
  const step = owns({ user, world }, { isChains: true }) ? goOn : take
  mustWrite({ user, world }, kind, bill)
  step('send', bill, atOnce, { user, world, input: {} })
  step('audit', bill, atOnce, { user, world, input: {} })
}

/** Keeps a new bill that is in effect at once. If something stands in its way, there is none. */
export function book(request: Request, kind: BillKind, bill: Bill) {
  mustHave(request.user, kind.pageKey, 'Create')
  kind.checkLines?.(bill, request.world)
  takeEffect(bill, kind, request)
  billsOf(request.world, kind).push(bill)
  return { billCode: bill.billCode }
}
