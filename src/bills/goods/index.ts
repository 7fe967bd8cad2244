/**
 * How goods come onto a bill, by hand, scan or batch, and what is checked on their way. Begin with `useGoods.ts`, which has the
 * whole way; `useEntries.ts` and `usePipeline.ts` are its parts.
 */
export { autoAdjust, type Shortage } from './autoAdjust'
export { askToRecount } from './askToRecount'
export { storageRisk } from './storageRisk'
export { retailPriceHandler } from './retailPrice'
export { clearCurrentCachedData, joinScans, keepScans, scanPageOf, unsavedScans } from './scanCache'
export { sourceVerdict, type OpenQuantity } from './sourceVerdict'
export { useEntries } from './useEntries'
export { useGoods, type GoodsRules, type Place } from './useGoods'
export { useSource } from './useSource'
export { codesOfBill, newPieces, tagsIn, withoutCodes } from './newPieces'
export { useForbiddenGoods } from './useForbiddenGoods'
export { pendingChanges, usePipeline } from './usePipeline'
export { batchColumns, checkStockSale, useStockCheck } from './useStockCheck'
export { useTips, type AskUser } from './useTips'
export { wantsAnotherTry } from './wantsAnotherTry'
