/**
 * The lines of the cart: what they cost, and all that changes them. Totals and coupons follow each change.
 * Begin with `cart.ts`, the only way to write to the cart, and `price.ts`, which prices a line.
 */
export { default as CartSum } from './CartSum.vue'
export { default as NumberEntry, type NumberBox } from './NumberEntry.vue'
export type { Activity } from './activity'
export {
  clickBatchChange,
  iSsourceBillNo,
  returnbatchChangeCheckbox,
  returnSingleChoiceBatch,
  type ChosenBatch,
} from './batches'
export { benefitsInUse } from './benefitKinds'
export { addition, changeSalesman, isAddOn, removeLine, subtraction } from './cart'
export { groupTerms, isLimitedToAgreedGoods } from './groupTerms'
export {
  AmountCalculation,
  atTypedPrice,
  discountDecimals,
  discountedPrice,
  isChangePrice,
  isPriceTooHigh,
} from './priceChange'
export {
  flavorTabs,
  hasSeveralSellers,
  refundReasons,
  returnRefundReasons,
  saveFlavorModification,
  selectsalesman,
  type FlavorTab,
  type ReturnReason,
} from './lineNotes'
export { staysOf } from './returnRules'
export { deleteUniqueCode } from './uniqueCodes'
export { giftNames } from './surplusGifts'
export { freeOf, qtyInCart, splitCommodityBySku } from './totals'
export { useCartLine } from './useCartLine'
