/**
 * A report's question and its answer. Begin with `useQuestion.ts` (the period, the tab, the filters) and `useAnswer.ts`, which
 * loads it anew; `askReport` restricts each request to the user's own figures.
 */
export { askOfShops, askReport, locked, type Lock } from './ask'
export {
  assumed,
  type BuyOutBalance,
  type BuyOutOrder,
  type Compared,
  type FoundGoods,
  type GoodsStock,
  type Registered,
  type RetailInquiryAnswer,
  type SalesOfShopTypes,
  type SalesRow,
  type StockLine,
  type TrackedOrders,
} from './assumed'
export { utcBounds } from './bounds'
export { default as ReportGate } from './ReportGate.vue'
export { checkPeriod, tellFault, withinYear } from './span'
export { rptBody, rptGetAll, rptSum, type RptApiQuery } from './rpt'
export { useAnswer, useRows, useRowsWithFallback } from './useAnswer'
export { useInitialShops } from './useInitialShops'
export { useFreshFigures } from './useFreshFigures'
export { partOf, useQuestion, type Question } from './useQuestion'
export { useAnsweredQuestion } from './useAnsweredQuestion'
export { useUpdateTime } from './useUpdateTime'
