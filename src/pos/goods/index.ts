/**
 * How goods are added to the cart, scanned or chosen, with their packages, gifts and add-ons.
 * Begin with `findGoods.ts`, which looks up a code, and `enterGoods.ts`, which adds what was found.
 */
export { addGoods } from './addGoods'
export { addOnsLeft, addOnActivity, buyAddOn, openAddOns } from './addOns'
export { lookUpOtherSizes } from './lookUpOtherSizes'
export { enterGoods } from './enterGoods'
export { findGoods, goodsNameOf, type FoundGoods, type NotForSale } from './findGoods'
export { findGiftCode, withCodes } from './giftCodes'
export {
  confirmModifyGift,
  giftRows,
  giftsOf,
  hasGifts,
  isGivenBack,
  noteGifts,
  plusSign,
  onePieceLess,
  type GiftRow,
} from './gifts'
export { mayBeGoods } from './goodsQuestions'
export { findStockFor, shareBatchesAnew } from './shortage'
export { chooseProperties, propertyQuestion } from './propertyQuestion'
export { default as PropertySheet } from './PropertySheet.vue'
export { sellToGroup } from './groupSale'
export {
  addPackage,
  handleSpecConfirm,
  unfilledGroup,
  withoutPart,
  totalPrice,
  type OfferedProduct,
  type PackageGroup,
  type PackagePart,
  type ProductPackage,
} from './packages'
