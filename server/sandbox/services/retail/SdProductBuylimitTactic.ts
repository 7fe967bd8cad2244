import { service, type Fields } from '../../service'
import { atTill } from '../../till/access'
import { catalogue } from '../../world/catalogue'

/** Customers without a card buy at most three belts, and bags are always sold at their regular price. */
const limit = { tacticId: 81, productId: 1021, maxQty: 3 }
const regular = [1020]

export default service(atTill(), {
  JudgeProductWhetherExce: ({ input, world }) =>
    (input.memberGradeId ? [] : (input.skuLst as Fields[])).flatMap(({ skuId, qty }) =>
      catalogue(world).sku(skuId).productId === limit.productId
        ? [{ skuId, qty, maxQty: limit.maxQty, isExceeding: qty > limit.maxQty, tacticId: limit.tacticId }]
        : [],
    ),
  PositivePriceSaleProductList: ({ input }) =>
    (input.productIds as unknown[]).map(Number).filter((id) => regular.includes(id)),
})
