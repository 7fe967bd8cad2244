/**
 * The search pages of the reports of 查询, and what they filter by: periods, goods, specifications, stock. Begin with
 * `useSearch.ts`.
 */
export { goodsFilters, noGoodsFilters, type GoodsQuery } from './goodsFilters'
export {
  daysSearched,
  emptySearch,
  searchPeriodFields,
  searchParams,
  searchPeriods,
  searchShowVal,
  type SearchFields,
} from './search'
export { default as SearchButton } from './SearchButton.vue'
export {
  noStockFilters,
  ouFields,
  pageOfHeads,
  shopsLock,
  stockPeriodFields,
  stockFields,
  stockFiltersOf,
  useOwnShop,
  type StockFilters,
} from './shopStock'
export { useSearch } from './useSearch'
export { useSpecs, type Spec } from './specs'
