/**
 * What the pages of BI share: the period and shop that one page passes to the next, their header and their menu. Begin with
 * `bi.ts`. Pages about one shop send their requests through `shopQuestion.ts`.
 */
export {
  biAddress,
  biBounds,
  biPeriods,
  dateList,
  dateTypeOf,
  daysInAddress,
  readDays,
  writtenDays,
  type BiQuestion,
} from './bi'
export { default as BiBar } from './BiBar.vue'
export { biModules } from './biModules'
export { goodsDetailsAddress, type GoodsDetailsEntry } from './goodsDetails'
export { onceCurrentShop, onceType, openShopDashboard, dashboardOpenings } from './shopDashboard'
export { hasMembers } from './memberSystem'
export { default as PeriodHeader } from './PeriodHeader.vue'
export { default as ModuleGate } from './ModuleGate.vue'
export { shopMonthAddress, type StoreRetailEntry } from './shopMonth'
export { askShop, dateTypeIdOf, shopAddress, type ShopQuestion } from './shopQuestion'
export { daysOfRecord, fieldsFrom, useHandedRecord, useTurned } from './useTurned'
