/** Choosing goods by hand: the browser, colours and sizes, options. */
export { shopSkus, type Narrowed } from './goodsQuery'
export { categoryIds, loadFilters, type Category } from './filters'
export { addListedSku } from './addListedSku'
export { oneTap } from './oneTap'
export { switchGoods } from './openGoodsList'
export { toCart } from './toCart'
export { useSkuChoice } from './useSkuChoice'
