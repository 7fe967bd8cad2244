/**
 * The head of a bill: its warehouses, partners and other picked fields. `usePlace` is for one warehouse, `useSides` for two,
 * `useChoices` for other fields; the components show them.
 */
export { default as BillCode } from './BillCode.vue'
export { default as BillHead } from './BillHead.vue'
export { default as BillRoute } from './BillRoute.vue'
export { default as BillSum } from './BillSum.vue'
export { default as TwoSidedHead } from './TwoSidedHead.vue'
export { default as PickedHead, type PickedField } from './PickedHead.vue'
export { default as PlaceHead } from './PlaceHead.vue'
export { usePlace, type PlacedHeader, type PlaceFields } from './usePlace'
export { getDefaultFinanceClass, getExrateValue, getListByDicts, getOrgTaxPrice, type Option } from './lookups'
export { sideQuery, type OwnSide } from './ownSide'
export { receivingInfo, type ReceivingFields, type StockAddress } from './receivingInfo'
export { transportChoices } from './transportChoices'
export { useChoices, type Choice } from './useChoices'
export { choiceRows, headerFormOf, takeHeader } from './headerCopy'
export { useSides, type Side, type SideField, type TwoSided } from './useSides'
