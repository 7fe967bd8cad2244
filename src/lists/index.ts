/**
 * Lists of any kind: a record of data describes the request, the filters and the page of a row (`ListKind`), `useList` loads
 * the rows and `ListFrame` shows them. `src/pages/till/shiftPayments` is an example.
 */
export { default as CardFigure } from './CardFigure.vue'
export { default as CardRow } from './CardRow.vue'
export { default as FilterButton } from './FilterButton.vue'
export { default as FilterRows } from './FilterRows.vue'
export { default as FilterSheet } from './FilterSheet.vue'
export { default as ListFrame } from './ListFrame.vue'
export { default as ListNarrowings } from './ListNarrowings.vue'
export { default as PeriodTabs } from './PeriodTabs.vue'
export { chosenIn, trimmed } from './chosenIn'
export { creatorFilter } from './creatorFilter'
export type { Filter, FilterSheetOf, Found, List, ListContext, ListKind, Narrowing, PickFilter, Way } from './kind'
export { chooseFirst, missingIn, missingShopIn, missingStockIn, noWarehouse } from './missingIn'
export { daysOf, monthOf, periodText, wholeDays, type ChosenDays, type Period, type Span } from './periods'
export { useFilterPicks } from './useFilterPicks'
export { useList } from './useList'
export { useTicks } from './useTicks'
