/**
 * Who the customer is, and the points and coupons that are reserved for this sale.
 * Begin with `member.ts`, where a member joins and leaves; `clearSale.ts` clears the sale for the next one.
 */
export { default as CodeSheet } from './CodeSheet.vue'
export { default as GInputPopUp } from './GInputPopUp.vue'
export { default as MemberCodeSheet } from './MemberCodeSheet.vue'
export { default as ScannedCodeSheet } from './ScannedCodeSheet.vue'
export { default as VerificationSheet } from './VerificationSheet.vue'
export {
  applyBenefits,
  benefitsFault,
  benefitsRefusal,
  couponsPay,
  couponsRefusal,
  dropBenefits,
  pointsRefusal,
} from './applyBenefits'
export {
  automaticMemberCouponIntegralUse,
  benefitPayments,
  isReserved,
  hasBenefits,
  used as usedBenefits,
} from './benefits'
export { freeLostReservations } from './lostReservations'
export {
  bringMember,
  isMemberVerified,
  mayTakeMember,
  member,
  refreshMember,
  removeMembers,
  returnAssociateCardMember,
  searchMemberInfo,
  memberInPerson,
} from './member'
export { clearSale } from './clearSale'
export { cashOutReminder, computingIntegral, mostPoints, pointsFault } from './points'
export { saleName } from './saleName'
export { noMoreReminders, pendingWishes, useWishes, type Wish } from './wishes'
