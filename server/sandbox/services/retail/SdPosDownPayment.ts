import { service } from '../../service'
import { collections, shiftTotals } from '../../till/paymentOrders'
import { atTill } from '../../till/access'

export default service(atTill(), {
  GetPosOrderDtl: ({ input, world }) => collections(world, input),
  GetPosOrderDtlSaleSum: ({ input, world }) => shiftTotals(world, input),
})
