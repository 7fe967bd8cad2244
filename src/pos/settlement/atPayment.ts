import { add } from '@/common/posArithmetic'
import { MemberPositivePriceCoupons } from '../cart/positivePrice'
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
/** What was entered by hand has paid so much. */
export const enteredMoney = () =>
  checkout.payments.filter(isEntered).reduce((sum, payment) => add(sum, settledBy(payment)), 0)

/** Takes back what was entered by hand, and nothing else: wallets and cards have paid. */
export function takeBackEntered() {
  checkout.payments = checkout.payments.filter((payment) => !isEntered(payment))
}

/**
 * Money that lies there already stays enough only where goods don't get cheaper without the coupons. What was sold with
 * coupons keeps them: they come back with the goods, and not alone.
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
