import {
  isBookedAfterwards,
  UpDateNLIntergral,
  UseMallCouponUsage,
  WriteOffFanCoupons,
  writesOffItself,
} from '@/members'
import { state } from '@/store'
import { sale } from '../sale/state'
import type { SalesOrder } from '../order/salesOrder'
import { saleTypes } from '../sale/sale'

/** Of what comes back nothing is used up. */
const returns = saleTypes.withSource
const withoutWriteOff = [...returns, 21, 404, 405, 406]

interface Row {
  couponCode: string
  platformCode?: string
}
const codesOf = (rows: Row[]) => rows.map(({ couponCode }) => couponCode)

/**
 * Tells the member systems what an order has used, where its hold doesn't say so. Nobody waits for it, and nothing that
 * fails undoes the order: each call stands in the chain's log.
 */
export function writeOffBenefits({ sdPosOrderInputDto: order }: SalesOrder) {
  const { billCode, billDate, mbCardCode, memberMobile, mbBrandCode, couponList, extList } = order as unknown as {
    billCode: string
    billDate: string
    mbCardCode: string
    memberMobile: string
    mbBrandCode: string
    couponList: Row[]
    extList: Record<string, unknown>
  }
  const type = sale.currentSalesType
  const isBooked = !withoutWriteOff.includes(type)
  const fans = codesOf(sale.fanCoupons.filter((coupon) => !writesOffItself(coupon)))
  const outside = codesOf(couponList.filter(isBookedAfterwards))
  const vouchers = codesOf(sale.marketCoupon)
  const calls = [
    fans.length &&
      !returns.includes(type) &&
      WriteOffFanCoupons(
        fans,
        billDate,
        Number(state.organizationParameter?.SD0012) === 3 ? memberMobile : mbCardCode,
        billCode,
      ),
    outside.length && isBooked && WriteOffFanCoupons(outside, billDate, mbCardCode, billCode),
    vouchers.length && isBooked && UseMallCouponUsage(vouchers, billCode),
    isBooked &&
      isBookedAfterwards({ platformCode: extList.dischargePlatformCode }) &&
      UpDateNLIntergral(
        mbBrandCode,
        extList[type === saleTypes.forPoints ? 'deductIntegral' : 'dischargeIntegral'] as number,
        billCode,
      ),
  ]
  for (const call of calls) if (call) call.catch((error) => console.warn('not written off', error))
}
