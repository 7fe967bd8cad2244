import { add } from '@/common/posArithmetic'
import { MemberPositivePriceCoupons } from '../cart/regularPrice'
import { dropBenefits } from '../members/applyBenefits'
import { dropOutsideCoupons } from '../coupons/outsideCoupons'
import { paymentsOfReturn } from '../returns/paymentsOfReturn'
import { returnsGoods, splitPayments } from '../returns/beginReturn'
import { followGiftCards, releaseBalances } from '../payment/balances'
import { settledBy } from '../payment/money'
import { sale } from '../sale/state'
import { checkout, isLocked } from '../sale/checkout'
import { paymentKinds, type Payment } from '../sale/payment'

/** Begins to give money back, the way the returned goods were paid. */
export function beginRefund() {
  if (returnsGoods() && !checkout.payments.length && !checkout.order)
    checkout.payments = paymentsOfReturn(splitPayments())
}

const isEntered = ({ payTypeid, ofReturn }: Payment) => !ofReturn && paymentKinds.typed.includes(payTypeid)
/** How much of the sale is paid by amounts entered by hand. */
export const enteredMoney = () =>
  checkout.payments.filter(isEntered).reduce((sum, payment) => add(sum, settledBy(payment)), 0)

/** Removes only what was entered by hand: wallets and cards have been charged. */
export function takeBackEntered() {
  checkout.payments = checkout.payments.filter((payment) => !isEntered(payment))
}

/**
 * Coupons can't be dropped if goods get cheaper without them and money was entered already: it would be too much.
 * Returned goods keep their coupons, which are given back with them, and not alone.
 */
export const mayDropBenefits = () =>
  !returnsGoods() && !isLocked() && (!checkout.payments.length || !MemberPositivePriceCoupons())

/** The customer keeps all points and coupons for another day, also those that came in at payment. */
export function dropAllBenefits() {
  dropOutsideCoupons()
  dropBenefits()
  sale.freedBenefits = null
}

/** Back to the goods: nothing is paid, and they cost what they did before. */
export function leavePayment() {
  releaseBalances()
  checkout.payments = []
  dropOutsideCoupons()
  followGiftCards()
}
