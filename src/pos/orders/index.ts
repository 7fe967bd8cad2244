/**
 * Making, finding and printing orders, and keeping them on hold until their customer returns.
 * Begin with `submit.ts`, which makes an order, `lastSale.ts`, which prints its papers, and `holds.ts`.
 */
export { default as OrderCard } from './OrderCard.vue'
export { orderTags } from './addresses'
export { sendOfficeNotes } from './bookCredit'
export { foodCodeFault } from './foodCode'
export type { HeldOrder } from './heldOrder'
export {
  deleteHeldOrder,
  DeletePendingPosCacheOrder,
  fetchQuestCacheOrderCount,
  findAmongHeld,
  followHeldOrders,
  heldOrders,
  hold,
  holdRefusal,
  OrderCollectionSaleType,
} from './holds'
export { endLastSale, followPapers, lastSale, printAgain, saleWithoutPapers, type LastSale } from './lastSale'
export { AppQueryOnDuty, searchData, type OrderRow, type OrderRows } from './orderInquiry'
export {
  asCopy,
  countPaper,
  GetOrderPrintValue,
  kitchenMakesAny,
  printAtCounter,
  printOrder,
  type CounterPaper,
} from './paper'
export { isSold, resumeForgottenOrder } from './submit'
export { sendWriteOffs } from './writeOff'
