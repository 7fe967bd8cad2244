import { service } from '../../service'
import { collections, shiftTotals } from '../../till/paymentOrders'

export default service({
  GetPosOrderDtl: ({ input, world }) => collections(world, input),
  GetPosOrderDtlSaleSum: ({ input, world }) => shiftTotals(world, input),
})
