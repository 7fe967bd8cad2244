/** What the pages about money share: whose it is, its review, the months of a shop. See README.md. */
export { assumed } from './assumed'
export { needsShop, shopFilters, shopsOf, useShopPlace, type PlaceFields, type ShopPlace } from './place'
export { default as PlaceBar } from './PlaceBar.vue'
export { review, steps, type Step } from './review'
export { default as MonthBar } from './MonthBar.vue'
export { useShopMonths } from './useShopMonths'
export { monthTabs } from './monthTabs'
export { default as YearChoice } from './YearChoice.vue'
