import { randomUUID } from 'node:crypto'
import { refuse, type Fields } from '../service'
import type { World } from '../world'
import { addPoints, members, type Known } from './people'
import { giveBack } from './refunds'
import { fanCoupons, vouchers } from './outsideCoupons'

interface Hold {
  respondCode: string
  cardCode: string
  integral: number
  couponCodes: string[]
  until: number
}

/** After this time a hold ends, since the customer has left. */
const holdDuration = 30 * 60_000

const allHolds = (world: World) => world.keep('memberHolds', () => [] as Hold[])
export const openHolds = (world: World) => allHolds(world).filter(({ until }) => until > Date.now())

export const heldPoints = (world: World, { cardCode }: Pick<Known, 'cardCode'>) =>
  openHolds(world).reduce((sum, hold) => (hold.cardCode === cardCode ? sum + hold.integral : sum), 0)

export const isHeld = (world: World, couponCode: string) =>
  openHolds(world).some((hold) => hold.couponCodes.includes(couponCode))

/** Holds points and coupons for a member, or returns why that isn't possible. */
export function hold(
  world: World,
  member: Known,
  integral: number,
  couponCodes: string[],
): { message: string } | { respondCode: string } {
  for (const code of couponCodes) {
    const coupon = member.coupons.find(({ couponCode }) => couponCode === code)
    if (!coupon) return { message: `优惠券 ${code} 不属于该会员` }
    if (coupon.used) return { message: `优惠券 ${code} 已使用` }
    if (Date.parse(coupon.effectiveEnd) < Date.now()) return { message: `优惠券 ${code} 已过期` }
    if (isHeld(world, code)) return { message: `优惠券 ${code} 正在其他收银台使用` }
  }
  if (integral > member.integral - heldPoints(world, member)) return { message: '可用积分不足' }
  const respondCode = randomUUID()
  allHolds(world).push({
    respondCode,
    cardCode: member.cardCode,
    integral,
    couponCodes,
    until: Date.now() + holdDuration,
  })
  return { respondCode }
}

export function release(world: World, respondCode: string) {
  for (const kept of allHolds(world)) if (kept.respondCode === respondCode) kept.until = 0
}

/** Checks that an order's points and coupons were held. The returned function uses up all of them, needed or not. */
export function checkBenefits(world: World, order: Fields) {
  if ((order.detailList as Fields[]).some((line) => Number(line.qty) < 0 && line.sourceBillNo))
    return () => giveBack(world, order)
  const { couponList, extList } = order
  const orderHold = openHolds(world).find((one) => one.respondCode === extList?.tmpCheckCode)
  // Fans' coupons and the mall's vouchers need no hold.
  const outsideCodes = [...fanCoupons(world), ...vouchers(world)].map(({ couponCode }) => couponCode)
  const coupons = ((couponList ?? []) as Fields[]).filter(({ couponCode }) => !outsideCodes.includes(couponCode))
  const points = Number(extList?.dischargeIntegral ?? 0)
  if (!orderHold && (coupons.length || points)) refuse('优惠券和积分的占用已失效，请返回重新选择')
  if (!orderHold) return () => {}
  if (points > orderHold.integral || coupons.some(({ couponCode }) => !orderHold.couponCodes.includes(couponCode)))
    refuse('使用的优惠券或积分没有占用')
  return () => {
    const member = members(world).find(({ cardCode }) => cardCode === orderHold.cardCode)!
    addPoints(world, member, -orderHold.integral, '积分抵现')
    for (const coupon of member.coupons) if (orderHold.couponCodes.includes(coupon.couponCode)) coupon.used = true
    orderHold.until = 0
  }
}
