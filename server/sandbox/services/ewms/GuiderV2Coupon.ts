import { effects, usages } from '../../guider/marketing'
import { couponOf, kinds } from '../../memberSystem/people'
import { paged, refuse, service } from '../../service'

const offeredCoupons = (['twenty', 'fifty', 'sunday', 'tenPercent'] as const).map((kind) => {
  const { couponId, couponName, couponTypeid, denomination, discount, expdAmount, effectiveStart, effectiveEnd } =
    couponOf(kind, '')
  return {
    id: couponId,
    couponName,
    couponTypeid,
    denomination: couponTypeid === 2 ? 0 : denomination,
    discount: discount ?? 0,
    expdImited: !!expdAmount,
    expdAmount,
    expdQty: 0,
    expdImitedStr: expdAmount ? `满${expdAmount}元可用` : '无限制',
    effectiveStart,
    effectiveEnd,
    effectiveTimeStr: '',
    applyAllArea: true,
    applyAllSku: kinds[kind] !== kinds.tenPercent,
    notice: '每单限用一张，不兑换现金。',
  }
})

export default service(['guider'], {
  GetEffects: effects,
  GetUsages: usages,
  GetAll: ({ input }) =>
    paged(
      offeredCoupons.filter(({ couponName }) => couponName.includes(input.couponName ?? '')),
      input,
    ),
  GetCrmCouponDetail: ({ input }) => offeredCoupons.find(({ id }) => id === Number(input.id)) ?? refuse('优惠券不存在'),
})
