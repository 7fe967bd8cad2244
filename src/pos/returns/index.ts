/**
 * Returns and exchanges: the order with which goods were sold, what they are worth now, and what replaces them.
 * Begin with `beginReturn.ts`, which puts a sold order's goods into the cart.
 */
export { default as SoldOrderParts } from './SoldOrderParts.vue'
export { isNextReturned, takesGoodsBack } from './manualReturn'
export { linesToReturn, isReturn, paymentPage, ReturnGoodsData, returnsGoods, soldOrder } from './beginReturn'
export { giftsOfFirstSize } from './firstSize'
export { memberOfSoldOrder } from './member'
export { orderOfReceipt } from './receipt'
export { fixedQtyFault, checkboxChange, mayGoBack, withLostGifts } from './selection'
export { isBenefit } from './sourcePayments'
export { askSoldOrder, readySoldOrder, sameStyleOnly, type SoldLine, type SoldOrder } from './soldOrder'
