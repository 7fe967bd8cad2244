import { Dice } from '../book/dice'
import { couponUses } from '../memberSystem/couponUses'
import { couponOf, members } from '../memberSystem/people'
import { paged, refuse, type Request } from '../service'
import { customersOf } from './customers'
import { guideOf } from './guides'
import { momentOf } from '../world/clock'

const offeredCoupons = (['twenty', 'fifty', 'tenPercent', 'exchange'] as const).map((kind) => couponOf(kind, ''))
const day = 86_400_000

interface HandedOut {
  memberName: string
  couponCode: string
  issueTime: number
  /** 0 until the coupon is used. */
  usageTime: number
  amount: number
  shopName: string
}

/** Coupons that a guide has handed out in the past weeks. */
function pastCoupons(request: Request, couponId: number): HandedOut[] {
  const { world } = request
  const guide = guideOf(request)
  const shopName = world.shops.find(({ id }) => id === guide.shopIds[0])?.shopName ?? ''
  return customersOf(world, guide.id)
    .filter(({ id }) => id)
    .map((customer, index) => {
      const dice = new Dice(guide.id, couponId, index)
      const issueTime = Date.now() - (5 + dice.roll(40)) * day
      const isUsed = dice.roll(3) === 0
      return {
        memberName: customer.name,
        couponCode: `DZ${couponId}${customer.id}`,
        issueTime,
        usageTime: isUsed ? issueTime + 4 * day : 0,
        amount: isUsed ? 100 + dice.roll(400) : 0,
        shopName,
      }
    })
}

/** Coupons that the guide has written off since the sandbox was started. */
function writtenOffCoupons(request: Request, couponId: number): HandedOut[] {
  const { world } = request
  const memberCoupons = members(world).flatMap(({ coupons, memberName }) =>
    coupons.map((coupon) => ({ coupon, memberName })),
  )
  const couponsByCode = new Map(
    memberCoupons
      .filter(({ coupon }) => coupon.couponId === couponId)
      .map((memberCoupon) => [memberCoupon.coupon.couponCode, memberCoupon]),
  )
  return couponUses(world, guideOf(request).id, {}).flatMap(({ couponCode, usageTime, shopName }) => {
    const memberCoupon = couponsByCode.get(couponCode)
    if (!memberCoupon) return []
    const issueTime = Date.parse(memberCoupon.coupon.effectiveStart!)
    return [
      {
        memberName: memberCoupon.memberName,
        couponCode,
        issueTime,
        usageTime: Date.parse(usageTime),
        amount: 0,
        shopName,
      },
    ]
  })
}

const handedOut = (request: Request, couponId: number) => [
  ...writtenOffCoupons(request, couponId),
  ...pastCoupons(request, couponId),
]

export function effects(request: Request) {
  const found = offeredCoupons
    .filter(
      ({ couponTypeid }) => !Number(request.input.couponTypeid) || couponTypeid === Number(request.input.couponTypeid),
    )
    .map(({ couponId, couponName, couponTypeid }) => {
      const all = handedOut(request, couponId)
      const used = all.filter(({ usageTime }) => usageTime)
      return {
        id: couponId,
        couponTypeid,
        couponName,
        shopissueName: '示范零售',
        issuedQty: all.length,
        usageQty: used.length,
        useRate: all.length ? Math.round((used.length / all.length) * 10_000) / 100 : 0,
        saleAmount: used.reduce((sum, { amount }) => sum + amount, 0),
      }
    })
  return paged(found, request.input)
}

const local = (at: number) => new Date(at + 8 * 3_600_000).toISOString().slice(0, 19).replace('T', ' ')
const usageRow = ({ memberName, couponCode, shopName, issueTime, usageTime }: HandedOut) => ({
  memberIcon: '',
  memberName,
  couponCode,
  usageShopId_ShopName: shopName,
  usageTime: local(usageTime),
  issueTime: local(issueTime),
})
export function usages(request: Request) {
  const { couponId, startTime, endTime } = request.input
  if (!offeredCoupons.some((coupon) => coupon.couponId === Number(couponId))) refuse('卡券不存在')
  const from = startTime ? momentOf(startTime) : 1
  const until = endTime ? momentOf(endTime) + 999 : Infinity
  const used = handedOut(request, Number(couponId))
    .filter(({ usageTime }) => usageTime >= from && usageTime <= until)
    .sort((one, other) => other.usageTime - one.usageTime)
  return paged(used.map(usageRow), request.input)
}

/** The guide's own points: some for each month, some spent. */
export function points(request: Request) {
  const guide = guideOf(request)
  const { startTime, endTime } = request.input
  const changes = Array.from({ length: 24 }, (_, index) => ({
    tacticName: index % 5 === 4 ? '积分兑换礼品' : ['拉新奖励', '销售冠军', '会员服务之星'][index % 3],
    at: Date.now() - (index * 9 + 1) * day,
    integralChg: index % 5 === 4 ? -200 : 50 + ((index * 37 + guide.id) % 90),
    changeTypeid: index % 5 === 4 ? 2 : 1,
  }))
  const found = changes.filter(
    ({ at }) => (!startTime || at >= momentOf(startTime)) && (!endTime || at <= momentOf(endTime) + 999),
  )
  return {
    canusedSettAmount: changes.reduce((sum, { integralChg }) => sum + integralChg, 0),
    ...paged(
      found.map(({ at, ...change }) => ({ ...change, createdTime: local(at) })),
      request.input,
    ),
  }
}
