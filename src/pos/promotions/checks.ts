import { call, type Translate } from '@/api'
import {
  asPromotionCoupon,
  benefitKinds,
  couponsForPromotions,
  needsRegularPrice,
  type BenefitKind,
} from '../cart/benefitKinds'
import { sale } from '../sale/state'
import { cart, order, saleTypes, till, type CartLine } from '../sale/sale'
import { firstActivity, secondActivity } from '../cart/activity'
import { momentText } from '../counter/moment'
import { memberModel } from './request'

/** The customer's benefits that a promotion may bar. */
interface UsedBenefits {
  couponInfos: { couponTypeId: number; couponId: number; couponName: string }[]
  /** Points. */
  dischargeIntegralAmount: number
}

const usedNow = (): UsedBenefits => ({
  couponInfos: couponsForPromotions(),
  dischargeIntegralAmount: Math.max(0, Number(sale.integralUse?.payNum) || 0),
})

/** Each check returns a message for the cashier, or nothing if all is well. */
type Fault = Promise<string | undefined>

interface Barred {
  actName: string
  isIntegralAmount: boolean
  isCoupon: boolean
  couponInfo?: { couponName: string }[] | null
}

const soldLinesOf = (lines: CartLine[]) => lines.filter((line) => !line.packageId && line.qty > 0)

/** Promotions that bar the coupons or points in use. */
export async function activityBenefitFault(t: Translate, { couponInfos, dischargeIntegralAmount } = usedNow()): Fault {
  const activities = soldLinesOf(cart()).flatMap((line) =>
    firstActivity(line) ? [firstActivity(line), secondActivity(line)] : [],
  )
  const checkActInfoDto = activities.flatMap((one) =>
    one ? [{ acitIds: one.activityId, actName: one.activityName, actTypeId: one.activityTypeId }] : [],
  )
  if (!checkActInfoDto.length || (!couponInfos.length && !dischargeIntegralAmount)) return undefined
  const answers =
    (await call.post<Barred[] | null>('mcOuPrice', 'SalesPromotion/CheckActCounpon', {
      couponInfos,
      dischargeIntegralAmount,
      checkActInfoDto,
    })) ?? []
  const withoutPoints = answers
    .filter((one) => dischargeIntegralAmount > 0 && !one.isIntegralAmount)
    .map(({ actName }) => `'${actName}',`)
    .join('')
  const withoutCoupons = answers.filter((one) => couponInfos.length && !one.isCoupon && one.couponInfo)
  const points = withoutPoints && t('ActivityUnavailablePoints', '活动：{0}不可用积分。', withoutPoints)
  const coupons = withoutCoupons.map(
    ({ actName, couponInfo }) =>
      t('CouponsNotAvailable', "活动：'{0}'不可用券:", actName) +
      couponInfo!.map(({ couponName }) => `${couponName},`).join(''),
  )
  return (points + coupons.join('')).slice(0, 200) || undefined
}

/**
 * Why promotions don't allow coupons that are about to be used. Coupons for regular prices aren't checked, because these
 * prices end promotions.
 */
export async function barredCouponFault(
  name: BenefitKind,
  coupons: Parameters<typeof asPromotionCoupon>[1][],
  t: Translate,
): Fault {
  const couponInfos = coupons
    .filter((coupon) => !needsRegularPrice(coupon))
    .map((coupon) => asPromotionCoupon(benefitKinds[name], coupon))
  if (!couponInfos.length) return undefined
  const use = { couponInfos, dischargeIntegralAmount: 0 }
  return (await activityBenefitFault(t, use)) ?? jointGiftFault(use)
}

/** Checks goods whose price only applies to so many pieces. */
export async function flashSaleFault(t: Translate): Fault {
  const { ouId, shopId } = till()
  const rows = new Map<string, { productType: 1 | 2; skuQty: number }>()
  for (const line of cart()) {
    if (!(line.activiteId > 0) || line.activiteTypeId !== 1 || !line.seckillEnabled) continue
    const { skuId, skuName, activityName, activiteId: activityId } = line
    const productType = line.saleTypeID === saleTypes.gift ? 2 : 1
    const key = `${activityId}/${skuId}/${productType}`
    const row = rows.get(key) ?? {
      ouId,
      shopId,
      skuId,
      skuName: skuName || line.productName,
      activityName,
      activityId,
      saleType: 0,
      productType,
      skuQty: 0,
      qty: 0,
    }
    rows.set(key, { ...row, skuQty: row.skuQty + line.qty })
  }
  const soldRows = [...rows.values()]
    .filter((row) => row.skuQty > 0)
    .sort((one, other) => one.productType - other.productType)
  if (!soldRows.length) return undefined
  const shortRows = await call.post<{ skuName: string; activityName: string }[] | null>(
    'mcOuPrice',
    'SalesPromotion/GetActivityCanInvQty',
    soldRows,
  )
  return (
    shortRows
      ?.map(({ skuName, activityName }) =>
        t('PleaseSelectAnotherActivity', '{0}使用的活动‘{1}’库存不足，请选择其他活动', skuName, activityName),
      )
      .join(',') || undefined
  )
}

interface Unfit {
  skuName: string
  activityName: string
  activityName1: string
  matchRule: boolean
  matchRule1: boolean
}

/** Checks whether another size may keep the promotion of the returned size. */
export async function sameSizeFault(t: Translate): Fault {
  if (sale.currentSalesType !== saleTypes.newSize) return undefined
  const promotedLines = cart()
    .filter((line) => line.qty > 0 && line.activiteId > 0)
    .map((line) => ({
      productId: line.productId,
      skuId: line.skuId,
      skuName: line.skuName,
      activityTypeId: line.activiteTypeId,
      activityId: line.activiteId,
      activityName: line.activityName,
      activityTypeId1: line.activiteTypeId1,
      activityId1: line.activiteId1,
      activityName1: line.activityName1,
      matchRule: line.matchRule,
      matchRule1: line.matchRule1,
    }))
  if (!promotedLines.length) return undefined
  const unfit = await call.post<Unfit[] | null>('mcOuPrice', 'SalesPromotion/CheckSameSizeInActivity', promotedLines)
  return (
    unfit
      ?.map(({ skuName, activityName, activityName1, matchRule, matchRule1 }) =>
        matchRule && matchRule1
          ? t('UnavailableActivity12', '{0}不可使用活动{1}和{2},', skuName, activityName, activityName1)
          : t('UnavailableActivity1', '{0}不可使用活动{1},', skuName, activityName),
      )
      .join('') || undefined
  )
}

/** Checks the joint gift that the order takes part in. */
export async function jointGiftFault({ couponInfos, dischargeIntegralAmount } = usedNow()): Fault {
  const { activityId, activityName } = order()
  if (!activityId || sale.returnGoodsDatas?.mcJointGiftActId) return undefined
  const answer = await call.post<{ code: number; message: string } | null>(
    'mcOuPrice',
    'McJointGiftActManagement/ActivityVerify',
    {
      memberInfo: memberModel(),
      couponInfos,
      dischargeIntegralAmount,
      checkActInfoDto: { acitId: activityId, actName: activityName },
      ActivityDateTime: momentText(),
    },
  )
  return answer?.code === 1 ? answer.message : undefined
}

/** Goods bought cheaper whose condition isn't met count in no total: nobody may take them along. */
export function addOnFault(t: Translate) {
  const beyond = cart()
    .filter((line) => line.exchangeNotSatisfied)
    .map((line) => line.productName)
  return beyond.length
    ? t('exchangeNotSatisfied', '换购条件未满足：{0}。请删除，或改为正常销售', beyond.join('、'))
    : undefined
}
