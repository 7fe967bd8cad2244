import { fitting, like, pageOf } from '../../engine/list'
import { offers, shownOffer } from '../../memberSystem/exchanges'
import { service } from '../../service'
import { atTill } from '../../till/access'

export default service(atTill(), {
  SearchExchtaticCoupons: ({ input, world }) =>
    pageOf(fitting(offers(world).coupons, input, { couponKeyCodeOrName: like('name') }), input, shownOffer('coupons')),
  SerchExchtaticCouponBag: ({ input, world }) =>
    pageOf(fitting(offers(world).bags, input, { couponBagCodeOrName: like('name') }), input, shownOffer('bags')),
})
