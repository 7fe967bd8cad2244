/**
 * Which promotions apply to the cart, and how they change its prices.
 * Begin with `repricing.ts`, which requests prices after each change of the cart.
 */
export { default as ActivityList } from './ActivityList.vue'
export { default as PromotionSheet } from './PromotionSheet.vue'
export { goodsOfActivity, groupsOfActivity, type ActivitySku, type GoodsKind, type ProductGroup } from './activityGoods'
export { activitiesToChoose } from './choice'
export { followPromotions } from './follow'
export { jointGiftData, jointGiftOpen, jointGiftsAreUnknown, selectJointGift, type JointGift } from './jointGifts'
export { isInquiryActivity, lineActivity } from './lineActivity'
export { ConfirmNotify, Notify, type PriceNotice } from './notices'
export { offerAgain } from './offerAgain'
export { promote } from './promote'
export { choosePromotion, promotionQuestion } from './question'
export { awaitPrices, promotionPrices, salesPromotionCalculation } from './repricing'
export {
  GetBestWholeAct,
  replaceActivities,
  satisfiedActivities,
  selectWholeOrderActivity,
  wholeOrderActivity,
  wholeOrderIsMet,
  wholeOrderQuestion,
} from './wholeOrder'
