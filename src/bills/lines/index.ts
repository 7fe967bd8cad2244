/**
 * The goods on a bill: lines with their quantities, batches and unique codes, and the lists and grids that show them. Begin with
 * `line.ts`, which says what a line is, and `BillLines.vue`.
 */
export { bulkQuantities, changeDtlQty, removeQuantities } from './bulkQuantities'
export type {
  BillLine,
  CodesKey,
  LineChanges,
  ProductGroup,
  QtyKey,
  SkuFields,
  UniqueEntry,
  UniqueRecord,
} from './line'
export { default as BatchField } from './BatchField.vue'
export { default as BillLines } from './BillLines.vue'
export { default as CodeList } from './CodeList.vue'
export { default as MoreButton } from './MoreButton.vue'
export { default as SnButton } from './SnButton.vue'
export type { UniqueSetting } from './useBillLines'
export { tellBatchIsThere, useLineBatches } from './useLineBatches'
export { changesOf, gather, netChange, piecesIn, specsOf, type GoodsSku, type GridCell } from './skuGrid'
export { default as SkuGrid } from './SkuGrid.vue'
export { savedCodes, uniqueEntries } from './uniqueCodes'
export { linesFrom } from './linesFrom'
export { asLoaded } from './asLoaded'
export { lineOfBatch } from './lineOfBatch'
export { isOfSameSource } from './source'
export { addUnsaved } from './addUnsaved'
export { allLines } from './allLines'
export { useUniqueCodes, type UniqueCode } from './useUniqueCodes'
