import { shopsAsked } from '../../book/requestedShops'
import { lookUpCoupon, writeOffCoupon } from '../../memberSystem/couponUses'
import { refuse, service, type Request } from '../../service'
import { atTill } from '../../till/access'

/** The shop of the till. */
function shopAsked(request: Request) {
  const shopId = Number(request.input.shopid)
  return shopId && shopsAsked({ ...request, input: { shopId } }).length ? shopId : refuse('您没有这家店铺的权限')
}

export default service(atTill(), {
  GetCoupon(request) {
    shopAsked(request)
    const answer = lookUpCoupon(request.world, request.input.couponCode, -1)
    // Used and expired coupons are found too, since the till shows when and where they were used.
    return answer.resultInfo?.status ? { ...answer, code: 0 } : answer
  },
  UseCoupon: (request) =>
    writeOffCoupon(request.world, request.input.couponCode, -1, {
      shopId: shopAsked(request),
      employeeId: request.user.employeeId,
    }),
})
