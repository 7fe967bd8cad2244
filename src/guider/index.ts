/**
 * The shopping guide who works on this device: their record, their rights, and their customers. The pages are in `pages/guider`,
 * each behind `GuiderGuard`.
 */
export * from './customers'
export { default as AnswerCard } from './AnswerCard.vue'
export { default as ChoiceLine } from './ChoiceLine.vue'
export { default as CustomerFace } from './CustomerFace.vue'
export { default as CustomerLine } from './CustomerLine.vue'
export { default as GuiderCards } from './GuiderCards.vue'
export { default as OwnFigures } from './OwnFigures.vue'
export { default as PersonLine } from './PersonLine.vue'
export { default as RowCard } from './RowCard.vue'
export { default as RowLine } from './RowLine.vue'
export { default as SectionHead } from './SectionHead.vue'
export {
  codeOf,
  functionText,
  guiderFunctions,
  openAllowed,
  openFunction,
  shortcuts,
  type GuiderFunction,
} from './functions'
export type { MessageItem } from './items'
export * from './mailboxes'
export { mall } from './mall'
export { guide, selectArea, type GuideAccount } from './session'
export { customDays, customQuery, orderPeriods, type ChosenRange } from './customDays'
export { courseChart, incomeAxis, risingAxis } from './charts'
export { earningsPeriod, untilToday } from './periods'
export { chatBridge, openChat, weCom } from './weCom'
export { employeeShops, firstShopCode, selectShop, workShops, type GuideShop, type WorkShop } from './shops'
export * from './tags'
export * from './assumed'
export { uploadPicture } from './media'
export { default as MessageCard } from './MessageCard.vue'
export { default as CouponCard } from './CouponCard.vue'
export { thresholdText, validityText, valueText } from './coupons'
