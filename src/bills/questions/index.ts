/**
 * What the pages of a bill ask those that help them, and the answers: scan goods, add goods by hand, choose a batch, look at
 * what is in the way. `keys.ts` says what each question holds, `kept.ts` where it waits for its page.
 */
export {
  cachedDataKey,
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
  scanParametersOf,
  scansOf,
  systemParamsForScan,
} from './kept'
export type {
  BatchAnswer,
  BatchSetting,
  BatchQuantity,
  ScanPageQuestion,
  PriceName,
  PricedGrid,
  ScanQuestion,
  ScanRow,
  ScanVerdict,
  SelectBatch,
  AddGoodsAnswer,
  AddGoodsQuestion,
  SpecLine,
  AddedGoods,
  TipsQuestion,
  TipsAnswer,
  TipsColumn,
} from './keys'
