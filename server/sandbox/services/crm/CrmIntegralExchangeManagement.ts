import { checkExchange, exchange } from '../../memberSystem/exchanges'
import { release } from '../../memberSystem/holds'
import { service } from '../../service'
import { atTill } from '../../till/access'

export default service(atTill(), {
  ExchangeCouponBagForTacticCheck: ({ input, world }) => checkExchange(world, 'bags', input),
  IntegralExchange: ({ input, world }) => exchange(world, 'coupons', input),
  ExchangeCouponBagForTactic: ({ input, world }) => exchange(world, 'bags', input),
  IntegralInfoReleaseByGuId({ input, world }) {
    release(world, String(input.respondCode))
    return true
  },
})
