/**
 * The chain's member system, as the tills and the shopping guides know it. Each operation is a function that returns
 * the answer, or throws the member system's message.
 */
export { ReleaseOccupy } from './addresses'
export * from './cards'
export * from './coupons'
export { depositTotals, type DepositTotal } from './deposits'
export * from './reservations'
export { bindMember, memberOfUser, type GuidedMember } from './memberOfUser'
export * from './members'
export { logCrmCall } from './operation'
export { GetMemberParameters, hasMemberSystem, knowsMembers } from './parameters'
export * from './platforms'
export { couponKinds, type CashRule, type Coupon, type Member } from './records'
