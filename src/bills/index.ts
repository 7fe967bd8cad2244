export type {
  BatchAnswer, BatchSetting, ChosenBatch, FastConfig, ScanQuestion, ScanRow, ScanVerdict, SelectBatch, SpecAnswer,
  SpecConfig, SpecRow, StockStorageSetting, TipsAnswer, TipsColumn,
} from './answers'
export type { BillLine, LineChanges, ProductGroup, QtyKey, SkuFields, UniqueEntry, UniqueRecord } from './line'
export { clearCurrentCachedData } from './scanCache'
