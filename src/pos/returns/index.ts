/**
 * Goods that come back: the order that they were sold with, what they are worth now, and what takes their place.
 * Begin with `beginReturn.ts`, which puts a sold order's goods into the cart.
 */
export { default as SoldOrderParts } from './SoldOrderParts.vue'
export { comesBack, takesGoodsBack } from './byHand'
export { givenBack, isReturn, paymentPage, ReturnGoodsData, returnsGoods, soldOrder } from './beginReturn'
export { giftsOfFirstSize } from './firstSize'
export { memberOfSoldOrder } from './member'
export { orderOfReceipt } from './receipt'
export { boundQuantity, checkboxChange, mayGoBack, withLostGifts } from './selection'
export { isBenefit } from './sourcePayments'
export { askSoldOrder, readySoldOrder, sameStyleOnly, type SoldLine, type SoldOrder } from './soldOrder'
