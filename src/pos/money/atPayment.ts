import { dropOutsideCoupons } from '../members/outsideCoupons'
import { paymentsOfReturn } from '../returns/paymentsOfReturn'
import { returnsGoods, splitPayments } from '../returns/handOver'
import { followGiftCards, releaseBalances } from './balances'
import { checkout } from './checkout'
import { paymentKinds } from './payment'

/** What the returned goods were paid with goes back the same way. */
export function beginRefund() {
  if (returnsGoods() && !checkout.payments.length && !checkout.order)
    checkout.payments = paymentsOfReturn(splitPayments())
}

/** Takes back what was entered by hand, and nothing else: wallets and cards have paid. */
export function takeBackEntered() {
  const byHand = [paymentKinds.cash, paymentKinds.other]
  checkout.payments = checkout.payments.filter(({ payTypeid, ofReturn }) => !!ofReturn || !byHand.includes(payTypeid))
}

/** The customer goes back to his goods: nothing is paid, and they cost what they did before. */
export function leavePayment() {
  releaseBalances()
  checkout.payments = []
  dropOutsideCoupons()
  followGiftCards()
}
