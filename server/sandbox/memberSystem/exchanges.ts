import { money, total } from '../engine/views'
import { refuse, type Fields } from '../service'
import { spendOn } from '../till/gateway'
import type { World } from '../world'
import { hold, openHolds, release } from './holds'
import { addPoints, couponOf, kinds, members } from './people'
import { recordServiceSale } from './recharges'

interface Offer {
  id: number
  tacticId: number
  /** What members get for their points. */
  gives: (keyof typeof kinds)[]
  name: string
  integral: number
  extraAmount: number
  qty: number
  maxQty: number
  /** `cycleType`: 1 a person, 2 a month, 3 a year. */
  perMaxData: { cycleType: number; perMaxQty: number }[]
}

const offer = (
  id: number,
  gives: Offer['gives'],
  integral: number,
  extraAmount: number,
  more: Partial<Offer> = {},
): Offer => ({
  id,
  tacticId: 100 + id,
  gives,
  name: kinds[gives[0]].name,
  integral,
  extraAmount,
  qty: 50,
  maxQty: 5,
  perMaxData: [],
  ...more,
})

/** What can be bought with points: single coupons, and bags of coupons. */
export const offers = (world: Pick<World, 'keep'>) =>
  world.keep('exchangeOffers', () => ({
    coupons: [
      offer(1, ['twenty'], 300, 5, {
        perMaxData: [
          { cycleType: 3, perMaxQty: 12 },
          { cycleType: 2, perMaxQty: 2 },
        ],
      }),
      offer(2, ['fifty'], 800, 0, { qty: 3 }),
      offer(3, ['tenPercent'], 500, 9.9, { maxQty: 20 }),
      offer(4, ['sunday'], 100, 0),
      offer(5, ['regular'], 400, 0),
      offer(6, ['gift'], 200, 0),
      offer(7, ['exchange'], 600, 19.9),
    ],
    bags: [
      offer(21, ['twenty', 'sunday'], 350, 0, { name: '周末礼包' }),
      offer(22, ['fifty', 'tenPercent', 'gift'], 1500, 29, {
        name: '会员日礼包',
        perMaxData: [{ cycleType: 1, perMaxQty: 1 }],
      }),
    ],
  }))

export const shownOffer =
  (kind: 'coupons' | 'bags') =>
  ({ gives, name, ...rest }: Offer) =>
    kind === 'coupons'
      ? { ...rest, groupId: 1, couponId: Object.keys(kinds).indexOf(gives[0]) + 1, couponName: name, platformCode: '' }
      : { ...rest, groupId: 1, couponBagId: rest.id, couponBagName: name, platformCode: '' }

interface Exchange {
  memberId: number
  offerId: number
  qty: number
  shopId: number
  at: number
}
export const exchanges = (world: World) => world.keep('pointExchanges', () => [] as Exchange[])
const memberOf = (world: World, id: unknown) =>
  members(world).find((one) => one.id === Number(id)) ?? refuse('会员不存在')

/** The requested offers with their quantities. Refuses more than are left or allowed; the limits count since the sandbox's start. */
function offersAsked(world: World, kind: 'coupons' | 'bags', rows: Fields[], memberId: unknown) {
  return rows.map(({ tacticId, qty, integral, amount }) => {
    const foundOffer = offers(world)[kind].find((one) => one.tacticId === Number(tacticId)) ?? refuse('兑换活动已结束')
    if (Number(integral) !== foundOffer.integral || Number(amount) !== foundOffer.extraAmount)
      refuse(`${foundOffer.name} 的积分或金额与兑换活动不符`)
    const count = Number(qty)
    if (count > foundOffer.qty) refuse(`${foundOffer.name} 库存不足`)
    const exchangedQty = exchanges(world).reduce(
      (sum, one) => (one.memberId === Number(memberId) && one.offerId === foundOffer.id ? sum + one.qty : sum),
      0,
    )
    const maxQty = Math.min(
      ...(foundOffer.perMaxData.length ? foundOffer.perMaxData.map(({ perMaxQty }) => perMaxQty) : [foundOffer.maxQty]),
    )
    if (exchangedQty + count > maxQty) refuse(`${foundOffer.name} 超过限兑数量，已兑换 ${exchangedQty} 张`)
    return { offer: foundOffer, count }
  })
}

/** Holds a member's points for an exchange, or checks that they are still held. */
export function checkExchange(world: World, kind: 'coupons' | 'bags', input: Fields) {
  const answer = { isSuccess: false, guid: '', msgCode: 0, message: '' }
  if (input.guid) {
    const isHeld = openHolds(world).some(({ respondCode }) => respondCode === input.guid)
    return isHeld
      ? { ...answer, isSuccess: true, guid: String(input.guid) }
      : { ...answer, msgCode: 1, message: '积分占用已失效' }
  }
  const rows = offersAsked(
    world,
    kind,
    input[kind === 'coupons' ? 'coupons' : 'couponBags'] as Fields[],
    input.memberId,
  )
  const holdResult = hold(
    world,
    memberOf(world, input.memberId),
    rows.reduce((sum, { offer: { integral }, count }) => sum + integral * count, 0),
    [],
  )
  return 'message' in holdResult
    ? { ...answer, message: holdResult.message }
    : { ...answer, isSuccess: true, guid: holdResult.respondCode }
}

/** Exchanges the held points for coupons, once. */
export function exchange(world: World, kind: 'coupons' | 'bags', input: Fields) {
  const pointsHold =
    openHolds(world).find(({ respondCode }) => respondCode === input.guid) ?? refuse('积分占用已失效，请重新兑换')
  const member = memberOf(world, input.memberId)
  const rows = offersAsked(world, kind, input[kind === 'coupons' ? 'coupons' : 'couponBags'] as Fields[], member.id)
  for (const { offer: boughtOffer, count } of rows) {
    boughtOffer.qty -= count
    exchanges(world).push({
      memberId: member.id,
      offerId: boughtOffer.id,
      qty: count,
      shopId: Number(input.channelId) || 0,
      at: Date.now(),
    })
    for (let piece = 0; piece < count; piece++)
      for (const coupon of boughtOffer.gives)
        member.coupons.push(couponOf(coupon, `DH${member.id}${String(member.coupons.length + 1).padStart(4, '0')}`))
  }
  addPoints(world, member, -pointsHold.integral, '积分换券')
  release(world, pointsHold.respondCode)
  const paidRows = (input[kind === 'coupons' ? 'coupons' : 'couponBags'] as Fields[]).filter(
    ({ paymentId }) => paymentId,
  )
  const payments = paidRows.map(({ paymentId, amount, qty }) => ({
    paymentId,
    payAmount: money(Number(amount) * Number(qty)),
  }))
  if (paidRows.length)
    spendOn(world, '积分换券', Number(paidRows[0].payTypeid), Math.round(total(payments, 'payAmount') * 100))
  recordServiceSale(world, {
    shopId: input.channelId,
    counterId: input.counterid,
    cashierId: input.cashierid,
    posShiftId: input.posShiftId,
    payments,
  })
  return true
}
