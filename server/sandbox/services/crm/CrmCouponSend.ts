import { checkExchange } from '../../memberSystem/exchanges'
import { service } from '../../service'

export default service({ IntegralExchtacticCouponCheck: ({ input, world }) => checkExchange(world, 'coupons', input) })
