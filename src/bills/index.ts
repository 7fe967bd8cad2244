/**
 * What every kind of bill stands on. A kind is a record that says how it is asked for, checked and sent (`BillKind`,
 * `BillListKind`); its page wires together the composables that it needs, each of which takes the bill as its first
 * argument: `useBill` loads and saves, `usePlace`, `useSides` and `useChoices` fill the header, `useGoods` opens the pages
 * that bring goods and leads these past the checks into the bill, `useReview` sends and audits. A step answers whether to go
 * on, and shows the user why not. `src/pages/stock/transfersOut` shows all of it in use.
 */
export {
  fastConfig,
  fastResult,
  invModifyData,
  invModifyResult,
  longConnectSetting,
  selectBatch,
  selectBatchResult,
  specConfig,
  specResult,
  stockStorageSetting,
  stockStorageTipsResult,
  systemParamsForScan,
} from './kept'
export type {
  BatchAnswer,
  BatchSetting,
  BatchQuantity,
  FastConfig,
  PriceName,
  PricedGrid,
  ScanQuestion,
  ScanRow,
  ScanVerdict,
  SelectBatch,
  SpecAnswer,
  SpecConfig,
  SpecLine,
  SpecRow,
  StockStorageSetting,
  TipsAnswer,
  TipsColumn,
} from './keys'
export { autoAdjust, type Shortage } from './goods/autoAdjust'
export { countRisk } from './goods/countRisk'
export { dateHandler, getTimerange } from './billDates'
export { faultOf } from './faultOf'
export { default as BillFrame } from './BillFrame.vue'
export { default as OperationMenu, type Operation } from './OperationMenu.vue'
export { default as OperationList } from './OperationList.vue'
export { default as BillCode } from './header/BillCode.vue'
export { default as BillHead } from './header/BillHead.vue'
export { default as BillRoute } from './header/BillRoute.vue'
export { default as BillSum } from './header/BillSum.vue'
export { default as TwoSidedHead } from './header/TwoSidedHead.vue'
export { default as PickedHead, type PickedField } from './header/PickedHead.vue'
export { default as PlaceHead } from './header/PlaceHead.vue'
export { usePlace, type PlaceFields } from './header/usePlace'
export { useBillTexts, type Text } from './billTexts'
export { reviewLog, type ReviewStep } from './review/reviewLog'
export { SET_BTN_STATUS, SET_BUTTONS, type BillButton, type ReviewEvent } from './review/buttons'
export { bulkQuantities, changeDtlQty } from './lines/bulkQuantities'
export { CHECK_MONTH_BALANCE, CHECK_SD0086 } from './review/gates'
export { default as LogisticsPopup } from './review/LogisticsPopup.vue'
export { default as InvSeal } from './review/InvSeal.vue'
export type { Bill, BillFault, BillHeader, BillKind, HeaderForm, LinePage, RecentBill } from './kind'
export type { BillLine, LineChanges, ProductGroup, QtyKey, SkuFields, UniqueEntry, UniqueRecord } from './line'
export { default as BillCard } from './list/BillCard.vue'
export { default as BillListFrame } from './list/BillListFrame.vue'
export { default as CirculateMark } from './list/CirculateMark.vue'
export { useMaking } from './list/useMaking'
export type { BillListKind, Filter, ListedBill } from './list/kind'
export type { ListContext, PickFilter } from '@/lists'
export { sidePicks } from './list/sidePicks'
export { statusOptions, useBillList } from './list/useBillList'
export { getDefaultFinanceClass, getExrateValue, getListByDicts, getOrgTaxPrice, type Option } from './header/lookups'
export { default as BatchField } from './lines/BatchField.vue'
export { default as BillLines } from './lines/BillLines.vue'
export { default as CodeList } from './lines/CodeList.vue'
export { default as MoreButton } from './lines/MoreButton.vue'
export { default as SnButton } from './lines/SnButton.vue'
export type { UniqueSetting } from './lines/useBillLines'
export { useLineBatches } from './lines/useLineBatches'
export { changesOf, gather, netChange, piecesIn, specsOf, type GoodsSku, type GridCell } from './lines/skuGrid'
export { default as SkuGrid } from './lines/SkuGrid.vue'
export { sideQuery, type OwnSide } from './header/ownSide'
export { receivingInfo, type StockAddress } from './header/receivingInfo'
export { retailPriceHandler, takePrices } from './goods/retailPrice'
export { Sys0084Control } from './review/rights'
export { cachedDataKey, clearCurrentCachedData, joinScans, keepScans, unsavedScans } from './goods/scanCache'
export { signOf } from './currency'
export { mayWrite } from './allowed'
export { seals, statusColor, statusTagClass, statusText, type Status } from './review/status'
export { savedCodes, uniqueEntries } from './lines/uniqueCodes'
export { sourceVerdict, type OpenQuantity } from './goods/sourceVerdict'
export { transferRecord, type TransferHeader } from './transferRecord'
export { transportChoices } from './header/transportChoices'
export { useBill } from './useBill'
export { useChoices, type Choice } from './header/useChoices'
export { useDeletion } from './review/useDeletion'
export { useCirculation } from './list/useCirculation'
export { useEntries } from './goods/useEntries'
export { useGoods, type GoodsRules, type Place } from './goods/useGoods'
export { useSource } from './goods/useSource'
export { useZeroQuantities } from './review/useZeroQuantities'
export { codesOfBill, newPieces } from './goods/newPieces'
export { linesFrom } from './lines/linesFrom'
export { asLoaded } from './lines/asLoaded'
export { lineOfBatch } from './lines/lineOfBatch'
export { holdGoods } from './lines/holdGoods'
export { allLines } from './lines/linesToBegin'
export { useForbiddenGoods } from './goods/useForbiddenGoods'
export { choiceRows, headerFormOf, takeHeader } from './header/headerCopy'
export { useParameters } from './useParameters'
export { pendingChanges, usePipeline } from './goods/usePipeline'
export { useReview, type Review } from './review/useReview'
export { useSides, type Side, type SideField, type TwoSided } from './header/useSides'
export { batchColumns, checkStockSale, useStockCheck } from './goods/useStockCheck'
export { useTips, type AskUser } from './goods/useTips'
export { wantsAnotherTry } from './goods/wantsAnotherTry'
export { useUniqueCodes, type UniqueCode } from './lines/useUniqueCodes'
