import { checkExchange } from '../../memberSystem/exchanges'
import { service } from '../../service'
import { atTill } from '../../till/access'

export default service(atTill(), {
  IntegralExchtacticCouponCheck: ({ input, world }) => checkExchange(world, 'coupons', input),
})
