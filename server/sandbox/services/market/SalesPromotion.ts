import { service, type Fields } from '../../service'
import { promotionOf } from '../../till/promotions/activities'
import { cartWithPromotions, offersOf, satisfied, flashSaleShortages } from '../../till/promotions/prices'
import { atTill } from '../../till/access'

const summaryOf = ({
  activityId,
  activityTypeId,
  activityCode,
  activityName,
  effectiveStart,
  effectiveEnd,
}: ReturnType<typeof offersOf>[number]) => ({
  activityId,
  activityTypeId,
  activityCode,
  activityName,
  effectiveStart,
  effectiveEnd,
})

export default service(atTill(), {
  GetRedisAllActivite: ({ body, world }) =>
    offersOf(world, (body as Fields).spDellist[0].productId, body as Fields).map(summaryOf),
  GetActBalance: ({ body, world }) => ({ spDellist: cartWithPromotions(world, (body ?? {}) as Fields) }),
  GetBestWholeAct: ({ body, world }) => ({ activityInfos: satisfied(world, body as Fields).map(summaryOf) }),
  GetActivityCanInvQty: ({ body, world }) => flashSaleShortages(world, body as Fields[]),
  CheckSameSizeInActivity: () => [],
  /** An answer for each promotion that excludes the customer's coupons or points. */
  CheckActCounpon({ body, world }) {
    const { checkActInfoDto, couponInfos } = body as Fields
    return (checkActInfoDto as Fields[]).flatMap(({ acitIds, actName }) => {
      const excludes = promotionOf(world, acitIds)?.excludes
      return excludes
        ? [
            {
              acitIds,
              actName,
              isIntegralAmount: !excludes.includes('points'),
              isCoupon: !excludes.includes('coupons'),
              couponInfo: couponInfos,
            },
          ]
        : []
    })
  },
})
