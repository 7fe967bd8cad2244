/**
 * The parts of reports: a question, its answers, and how they are shown. The README beside this file explains how to add a
 * report; `src/pages/reports/timeSlots` uses all parts.
 */
export { askOfShops, askReport, locked, type Lock } from './ask'
export { asker, placeMissing } from './asker'
export {
  assumed,
  type BuyOutBalance,
  type BuyOutOrder,
  type Compared,
  type FoundGoods,
  type GoodsStock,
  type RetailInquiryAnswer,
  type SalesOfShopTypes,
  type SalesRow,
  type StockLine,
  type TrackedOrders,
} from './assumed'
export {
  biAddress,
  biBounds,
  biPeriods,
  dateList,
  dateTypeOf,
  daysGiven,
  daysHanded,
  writtenDays,
  type BiQuestion,
} from './bi'
export { default as BiBar } from './BiBar.vue'
export { hasModule } from '@/components'
export { biModules } from './biModules'
export { utcBounds } from './bounds'
export { default as CardList } from './CardList.vue'
export { default as ChartCard } from './ChartCard.vue'
export { axisText, barsOf, chartOf, facingOf, ringOf, type ChartSeries, type Slice } from './charts'
export { columnsOf } from './columnsOf'
export { completion } from './completion'
export { goodsDetailsAddress, type GoodsDetailsEntry } from './goodsDetails'
export { goodsFilters, noGoods, type GoodsQuery } from './goodsFilters'
export { homePageDataXy, storeQueryCriteriaData, type Criteria, type ReportPlace } from './criteria'
export { default as FigureCard, type Figure } from './FigureCard.vue'
export { default as FigureTable } from './FigureTable.vue'
export { default as FoldCard } from './FoldCard.vue'
export { askedColumns, chosenColumns, type ColumnChoices } from './columnChoices'
export { onceCurrentShop, onceType, openShopDashboard, shopOpenings } from './oneShop'
export { mustBeOwn, ownAmong, ownShops, type ReportShop } from './ownShops'
export { hasMembers } from './memberSystem'
export { default as PairList, type Half } from './PairList.vue'
export { default as PeriodHeader } from './PeriodHeader.vue'
export { default as ModuleGate } from './ModuleGate.vue'
export { ownPlace, placeFilters, tickedShops, type PlaceQuery } from './place'
export { default as PlaceLine } from './PlaceLine.vue'
export { default as PlaceMedal } from './PlaceMedal.vue'
export { default as ReportCards } from './ReportCards.vue'
export { default as PassingReport } from './PassingReport.vue'
export { default as ReportGate } from './ReportGate.vue'
export { default as ReportScroll } from './ReportScroll.vue'
export { default as ReportTable } from './ReportTable.vue'
export { default as ShopPicker } from './ShopPicker.vue'
export { mayAsk, tellFault, withinYear } from './span'
export { askWarehouse, placeOf, type ShopList } from './shops'
export { rptBody, rptGetAll, rptSum, type RptApiQuery } from './rpt'
export { daysSearched, searchedBy, searchParams, searchPeriods, searchShowVal, type SearchFields } from './search'
export { default as SearchButton } from './SearchButton.vue'
export { default as ShopBlock } from './ShopBlock.vue'
export {
  noStockFilters,
  ousAsked,
  pageOfHeads,
  shopsLock,
  stockDays,
  stockFields,
  stockFiltersOf,
  useOwnShop,
  type StockFilters,
} from './shopStock'
export { shopMonthAddress, type StoreRetailEntry } from './shopMonth'
export { askShop, dateTypeIdOf, shopAddress, type ShopQuestion } from './shopQuestion'
export { useAnswer, useRows, useRowsOfLast } from './useAnswer'
export { useBeginning } from './useBeginning'
export { useBlocks, type BlocksOf } from './useBlocks'
export type { ColumnSet, ColumnsKept, ReportColumn } from './useColumns'
export { useFiguresOfDay } from './useFiguresOfDay'
export { useOrganisation, type Organisation } from './useOrganisation'
export { partOf, useQuestion, type Question } from './useQuestion'
export { useSearch } from './useSearch'
export { useShown } from './useShown'
export { useSpecs, type Spec } from './specs'
export { default as TurnedFrame } from './TurnedFrame.vue'
export { daysOfRecord, takenFrom, useTurned } from './useTurned'
export { useUpdateTime } from './useUpdateTime'
export { useWalk, type Walk, type WalkLevel } from './useWalk'
export { default as WalkPage } from './WalkPage.vue'
export { default as WhoseFigures } from './WhoseFigures.vue'
export type { ShownLevel, WalkKind, WalkQuestion } from './walkKind'
