import { service, type Fields } from '../../service'
import { soldOutProducts, soldOutSkus } from '../../till/soldOut'

export default service({
  GetPosSoldoutProductInvQty: ({ input, world }) => soldOutProducts(world, input.productIds as number[]),
  GetPosSoldoutSkuInvQty: ({ input, world }) => soldOutSkus(world, input.skus as Fields[]),
})
