/** The parts that the finance pages share: choosing the shop, reviewing a record, the months of a shop. See README.md. */
export {
  assumed,
  type Adjustment,
  type DepositChange,
  type Payable,
  type Payment,
  type PlazaEvent,
  type ProfitLine,
  type Withdrawal,
} from './assumed'
export { monthFilters, needsShop, ownCustomerId, shopFilters, shopsQuery, useShopPlace, type ShopPlace } from './place'
export { default as PlaceBar } from './PlaceBar.vue'
export { review, steps, type Step } from './review'
export { default as MonthBar } from './MonthBar.vue'
export { useShopMonths } from './useShopMonths'
export { monthTabs } from './monthTabs'
export { default as YearChoice } from './YearChoice.vue'
export { commissionTypeData, ringChart } from './commissionTypes'
export { currentShop } from './currentShop'
export { default as FactCard } from './FactCard.vue'
export type { Fact } from './facts'
export { leaveForm } from './leaveForm'
