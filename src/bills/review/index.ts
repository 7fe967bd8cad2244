/**
 * What may happen to a bill next, and who may do it: its state, its buttons, the rights, sending and auditing. Begin with
 * `useReview.ts`; `status.ts` names the states.
 */
export { hasGoods } from './allowedActions'
export { hasWarehouse, isSound } from './faultOf'
export { reviewLog, type ReviewStep } from './reviewLog'
export { SET_BTN_STATUS, SET_BUTTONS, type BillButton, type ReviewEvent } from './buttons'
export { CHECK_MONTH_BALANCE, CHECK_SD0086 } from './newBillChecks'
export { default as LogisticsPopup } from './LogisticsPopup.vue'
export { default as InvSeal } from './InvSeal.vue'
export { isWithMaker, seals, statusColor, statusTagClass, statusText, type Status } from './status'
export { useDeletion } from './useDeletion'
export { fewWithoutQty, linesToName, useZeroQuantities } from './useZeroQuantities'
export { useReview, type Review } from './useReview'
