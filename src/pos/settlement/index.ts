/**
 * The end of a sale: the checks before it, payments by wallets, the order, and refunds.
 * Begin with `endSale.ts`, which reads from top to bottom; `checks.ts` lists the checks.
 */
export { default as ScanPaySheet } from './ScanPaySheet.vue'
export { default as WalletPayments } from './WalletPayments.vue'
export {
  beginRefund,
  dropAllBenefits,
  enteredMoney,
  leavePayment,
  mayDropBenefits,
  takeBackEntered,
} from './paymentActions'
export { giveBack, hasTradeNumber, isWallet, methodOf, saleMoney, wasCharged, type Purse } from './collect'
export { endSale, moneyFault, noteRedInvoice } from './endSale'
export {
  forgetLatePayment,
  latePayments,
  leaveOpenPayments,
  lookAfterPayments,
  mayTakeAnother,
  unansweredPaymentText,
  type LatePayment,
} from './latePayments'
export { missingBeforePayment, toPayment } from './toPayment'
export { wallets } from './wallets'
