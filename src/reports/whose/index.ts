/**
 * Whose figures a report shows: the user's own shops, those of a customer, or an organisation that the user chooses. Begin with
 * `asker.ts`, which says who asks; `PlaceLine` and `useOrganisation` let the user choose.
 */
export { asker, placeMissing } from './asker'
export { homePageDataXy, storeQueryCriteriaData, type Criteria, type ReportPlace } from './criteria'
export { mustBeOwn, ownShopIdsAmong, ownShops, type ReportShop } from './ownShops'
export { ownPlace, placeFilters, type PlaceQuery } from './place'
export { default as PlaceLine } from './PlaceLine.vue'
export { default as ShopPicker } from './ShopPicker.vue'
export { askDataWarehouse, placeOf, usesDataWarehouse, type ShopList } from './shops'
export { useOrganisation, type Organisation } from './useOrganisation'
export { default as WhoseFigures } from './WhoseFigures.vue'
