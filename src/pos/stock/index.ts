/**
 * What the shop has to sell: goods as lists show them, the pieces and batches left, the menu and its flavours.
 * Begin with `listedGoods.ts`, and with `stockQuestions.ts` for what is left.
 */
export { default as GoodsPicture } from './GoodsPicture.vue'
export { goodsCalls, soldOutCalls, type GoodsQuery, type SkuRow, type SoldOutRecord } from './addresses'
export { batchesOf, type Batch } from './batches'
export { soldOutText, type ListedGoods, type ProductSku } from './listedGoods'
export {
  askCounterFoodInfo,
  counterFoodInfo,
  foodClasses,
  GetConfigClassProductIdAndPic,
  GetConfigClassProductListId,
  loadCounterFoodInfo,
  type CounterFoodInfo,
} from './orderingCentre'
export { chosenNames, GetPosPropertySource, type PosProperty } from './properties'
export {
  Inventory_GetClearOutInventory,
  Inventory_GetGeneralInventory,
  Inventory_GetPosSoldoutProductInvQty,
  piecesLeftOf,
  mayBeShort,
} from './stockQuestions'
