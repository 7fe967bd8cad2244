import { mustExist, shopsAsked, spanAsked } from '../book/requestedShops'
import { dayOf, hour, startOf } from '../world/clock'
import { Dice } from '../book/dice'
import { cardHolder } from '../book/memberList'
import { memberId } from '../book/sales'
import { firstBookDay, branches, type Branch } from '../world/branches'
import { like } from '../engine/list'
import { paged, type Request } from '../service'
import type { World } from '../world'
import { exchanges, offers } from './exchanges'
import { members } from './people'

/** Points that a member has exchanged for something, and in which shop. */
interface Redemption {
  memberId: number
  offerId: number
  qty: number
  shopId: number
  at: number
}

/** The redemptions since the book begins: each shop has one on about every tenth day. */
function written(world: World): Redemption[] {
  const today = dayOf(Date.now())
  const cacheByDay = world.keep('redemptionsOfBook', () => new Map<number, Redemption[]>())
  const choices = [1, 2, 3, 21, 22]
  const redemptionsOf = (shop: Branch) =>
    Array.from({ length: today - firstBookDay() }, (_, index) => firstBookDay() + index).flatMap((day) => {
      const dice = new Dice(shop.id, day, 11)
      const isOpen = day >= shop.opened && day < shop.closed && !shop.isOnline
      return isOpen && dice.next() < 0.1
        ? [
            {
              memberId: memberId(shop, day - 1 - dice.roll(200), 1),
              offerId: choices[dice.roll(choices.length)],
              qty: 1,
              shopId: shop.id,
              at: startOf(day) + (11 + dice.roll(9)) * hour,
            },
          ]
        : []
    })
  const found = cacheByDay.get(today) ?? branches(world).flatMap(redemptionsOf)
  cacheByDay.set(today, found)
  return found
}
/** One of the members known to the tills has exchanged points in a shop, too. */
const ofRegulars = (world: World): Redemption[] =>
  members(world)
    .slice(0, 1)
    .map(({ id }) => ({ memberId: id, offerId: 2, qty: 1, shopId: world.shops[0].id, at: Date.now() - 20 * 24 * hour }))

/** The latest first. Shops see only their own redemptions. */
export function redemptions(request: Request) {
  const { input, world } = request
  mustExist(input.ouids)
  const shops = new Set(
    shopsAsked({
      ...request,
      input: { ouIds: input.ouids, shopIds: input.channelIds, customerId: input.customerId },
    }).map(({ id }) => id),
  )
  const span = input.createTimeBegin
    ? spanAsked(input, 'createTimeBegin', 'createTimeEnd')
    : { from: 0, until: Infinity }
  const allOffers = [...offers(world).coupons, ...offers(world).bags]
  const kinds = [input.exchTypeid ?? []].flat().map(Number).filter(Boolean)
  const found = [...written(world), ...ofRegulars(world), ...exchanges(world)]
    .filter(({ shopId, at }) => shops.has(shopId) && at >= span.from && at <= span.until)
    .sort((one, other) => other.at - one.at)
  const rows = found.flatMap(({ offerId, qty, shopId, at, ...one }, index) => {
    const offer = allOffers.find(({ id }) => id === offerId)
    const holder = cardHolder(world, one.memberId)
    if (!offer || !holder) return []
    const isBag = offers(world).bags.includes(offer)
    return [
      {
        id: index + 1,
        exchName: offer.name,
        exchTypeid: isBag ? 2 : 1,
        exchTypeidTValue: isBag ? '卡券包兑换' : '优惠券兑换',
        exchQty: qty,
        changeTypeId: 2,
        integral: offer.integral * qty,
        extraAmount: offer.extraAmount * qty,
        memberName: holder.memberName,
        mobile: holder.mobile,
        cardCode: holder.cardCode,
        channelName: branches(world).find(({ id }) => id === shopId)!.shopName,
        createdTime: new Date(at).toISOString(),
      },
    ]
  })
  const fits = (row: (typeof rows)[number]) =>
    like('cardCode', 'mobile')(row, input.cardCodeOrMobile ?? '') &&
    like('exchName')(row, input.exchName ?? '') &&
    (!kinds.length || kinds.includes(row.exchTypeid))
  return paged(rows.filter(fits), input)
}
