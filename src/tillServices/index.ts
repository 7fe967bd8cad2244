/**
 * Services that are sold beside the sale, such as top-ups, gift cards and vouchers: their customer, their money and what is
 * done for it.
 */
export { serviceCalls } from './addresses'
export { askToReload } from './askToReload'
export { createService, type Service } from './createService'
export type { ServiceWork } from './useServicePayment'
export { otherMemberDetail } from './otherMember'
export { serviceKinds } from './servicePurse'
export { serviceSalesman } from './serviceSalesman'
export { tillOfOtherService, unfinishedService } from './unfinishedService'
export { findRecords, paymentNumber, printRecord, type RechargeRecord } from './topUpRecords'
export {
  forgetReversal,
  forgetRefundedTopUp,
  lookForReversals,
  moneyOf,
  oweMoney,
  reversalOf,
  reversed,
  type Reversed,
} from './reversals'
