import type { Fields } from '../service'
import type { World } from '../world'
import { isHeld } from './holds'
import { fanCoupons } from './outsideCoupons'
import { members, type OwnCoupon } from './people'
import { isWithin, shopName, type Usage } from './writeOffs'

/** Coupons that were written off without a sale. */
const uses = (world: World) => world.keep('couponUses', () => new Map<string, Usage>())

const issuedCoupons = (world: World) => [
  ...members(world).flatMap(({ coupons, memberName }) => coupons.map((coupon) => ({ coupon, memberName }))),
  ...fanCoupons(world).map((coupon) => ({ coupon, memberName: '' })),
]
const statusOf = ({ used, effectiveEnd }: OwnCoupon) => (used ? 1 : Date.parse(effectiveEnd) < Date.now() ? 2 : 0)
const statusNames = ['未使用', '已核销', '已过期']

function couponRecord(world: World, { coupon, memberName }: { coupon: OwnCoupon; memberName: string }) {
  const {
    couponCode,
    couponName,
    couponTypeid,
    denomination,
    discount = 0,
    expdAmount,
    effectiveStart,
    effectiveEnd,
  } = coupon
  const usage = coupon.used ? uses(world).get(couponCode) : undefined
  const status = statusOf(coupon)
  return {
    couponCode,
    couponName,
    couponTypeid,
    denomination,
    discount,
    expdAmount,
    effectiveStart,
    effectiveEnd,
    memberName,
    status,
    statusStr: statusNames[status],
    usageTime: usage?.time ?? '',
    name: usage ? shopName(world, usage.shopId) : '',
  }
}

/** The services that look up coupons differ in their `errorCode`. */
export function lookUpCoupon(world: World, couponCode: unknown, errorCode: 1 | -1) {
  const found = issuedCoupons(world).find(({ coupon }) => coupon.couponCode === String(couponCode).toUpperCase())
  if (!found) return { code: errorCode, msg: `优惠券 ${String(couponCode)} 不存在`, resultInfo: null }
  const resultInfo = couponRecord(world, found)
  const fault = resultInfo.status
    ? `优惠券 ${resultInfo.couponCode} ${statusNames[resultInfo.status]}`
    : isHeld(world, resultInfo.couponCode)
      ? `优惠券 ${resultInfo.couponCode} 正在收银台使用`
      : ''
  return { code: fault ? errorCode : 0, msg: fault, resultInfo }
}

/** Marks a coupon as used, for all tills. */
export function writeOffCoupon(world: World, couponCode: unknown, errorCode: 1 | -1, by: Omit<Usage, 'time'>) {
  const { code, msg, resultInfo } = lookUpCoupon(world, couponCode, errorCode)
  if (code !== 0 || !resultInfo) return { code, msg }
  issuedCoupons(world).find(({ coupon }) => coupon.couponCode === resultInfo.couponCode)!.coupon.used = true
  uses(world).set(resultInfo.couponCode, { ...by, time: new Date().toISOString() })
  return { code: 0, msg: '' }
}

/** A member's unused coupons. */
export function couponsOfMember(world: World, cardCodeOrMobile: unknown) {
  const member = members(world).find(({ cardCode, mobile }) =>
    [cardCode, mobile].includes(String(cardCodeOrMobile).trim()),
  )
  if (!member) return { code: 1, msg: '没有找到该会员', resultInfo: null }
  const unusedCoupons = member.coupons.filter((coupon) => statusOf(coupon) === 0)
  return unusedCoupons.length
    ? {
        code: 0,
        msg: '',
        resultInfo: unusedCoupons.map((coupon) => couponRecord(world, { coupon, memberName: member.memberName })),
      }
    : { code: 1, msg: '该会员没有可用的优惠券', resultInfo: null }
}

/** The coupons that a guide has written off, the latest first. */
export function couponUses(world: World, employeeId: number, { startTime, endTime }: Fields) {
  const guideUses = [...uses(world)].filter(
    ([code, usage]) =>
      usage.employeeId === employeeId &&
      isWithin(usage.time, startTime, endTime) &&
      issuedCoupons(world).some(({ coupon }) => coupon.couponCode === code && coupon.used),
  )
  return guideUses
    .sort(([, one], [, other]) => other.time.localeCompare(one.time))
    .map(([couponCode, { time, shopId }]) => ({ couponCode, usageTime: time, shopName: shopName(world, shopId) }))
}
