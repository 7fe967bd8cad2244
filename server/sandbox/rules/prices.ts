import { parameters } from '../engine/parameters'
import { fanCoupons } from '../memberSystem/outsideCoupons'
import { members, priceFor } from '../memberSystem/people'
import type { Fields } from '../service'
import type { Order } from '../till/orders'
import { cartWithPromotions } from '../till/promotions/prices'
import { roundLineAmount } from '../till/rounding'
import { normalSale } from '../till/saleTypes'
import { givenPricesOf } from '../till/sentOrder'
import type { World } from '../world'
import { catalogue } from '../world/catalogue'
import { couponsOf } from './unpaidGoods'

const gift = 2

/** The part of each price that is left after the discount coupon of an order; 1 without such a coupon. */
function couponDiscount(world: World, order: Order) {
  const known = [...members(world).flatMap(({ coupons }) => coupons), ...fanCoupons(world)]
  const used = couponsOf([order]).map(({ couponCode }) => known.find((coupon) => coupon.couponCode === couponCode))
  return used.find((coupon) => coupon?.couponTypeid === 2)?.discount ?? 1
}

/** What the lines of a sale cost at this moment: by its promotions, its member and the coupon in use. */
function pricesNow(world: World, order: Order): number[] {
  const member = members(world).find(({ cardCode }) => cardCode === order.mbCardCode)
  const givenPrices = givenPricesOf(world, order)
  // Where members have no prices of their own, their grade gives a discount on all goods that no promotion has priced.
  const memberFactor = parameters(world).SD0041 === '0' ? (member?.discount ?? 1) : 1
  const lines = order.detailList.map((line, at): Fields => {
    const { retailPrice, npPrice, npBillNo } = line
    const price =
      givenPrices[at] ??
      (npBillNo ? Number(npPrice) : member && memberFactor === 1 ? priceFor(member, retailPrice) : retailPrice)
    return { ...line, retailPrice: price, prevailingPrice: price, membershipPrice: price }
  })
  const couponFactor = couponDiscount(world, order)
  const promoted = cartWithPromotions(world, { spDellist: lines, memberModel: member, autoSelectOptimalAct: 0 })
  return promoted.map(({ payamount, matchRule, matchRule1, isDiscountCoupon }, at) => {
    const { saleTypeID, activiteId, retailPrice, qty } = lines[at]
    if (matchRule || matchRule1) return payamount * (isDiscountCoupon ? couponFactor : 1)
    if (saleTypeID === gift && !activiteId) return 0
    return retailPrice * couponFactor * qty * (givenPrices[at] === undefined ? memberFactor : 1)
  })
}

/** Regular prices, and those of sold orders, groups and exchange coupons follow other rules. */
const hasOwnPrices = ({ saleTypeId, detailList }: Order) =>
  Number(saleTypeId) !== normalSale ||
  detailList.some((line) => line.sourceBillNo || line.packageId || line.isPositivePrice)

/**
 * Finds sales that weren't charged at the current prices. Promotions that the customer chose and dropped earlier must
 * not change them.
 */
export const chargedOtherwise = (world: World, all: Order[]): string[] =>
  all
    .filter((order) => !hasOwnPrices(order))
    .flatMap((order) => {
      const prices = pricesNow(world, order)
      return order.detailList.flatMap((line, at) => {
        const charged = Number(line.payamount)
        // A promotion's answer is rounded before the coupon takes its part.
        const [least, wanted, most] = [-0.011, 0, 0.011].map((cent) => roundLineAmount(world, prices[at] + cent))
        return charged < least || charged > most
          ? [`${order.billCode}: ${catalogue(world).sku(line.skuId).productName} for ${charged}, which costs ${wanted}`]
          : []
      })
    })
