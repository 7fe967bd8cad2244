import { searchMember, type Coupon, type Member } from '@/members'
import { state } from '@/store'
import { sale } from '../sale/state'
import { changeCart } from '../cart/cart'
import { commodityCalculation } from '../cart/price'
import { followCoupons } from '../cart/couponPrices'
import { groupTerms } from '../cart/groupTerms'
import { forgetDelivery } from '../delivery/consignee'
import { invoiceWish, wishInvoice } from '../sale/invoiceWish'
import { isLocked } from '../sale/checkout'
import { cart, order, salesWith, saleTypes } from '../sale/sale'
import { endExchange } from './applyBenefits'
import { releaseAll } from './benefits'
import { endOfToday } from './endOfToday'
import { AreaVipPrice, forMember, type MemberPrices } from '../cart/memberPrice'

/** Whom the till serves now. */
export const member = () => sale.memberDetail
/** The card that was shown at the till. One that came with an order from hold is that order's alone. */
export const shownCard = () => (member()?.isOfHeldOrder ? null : member())

/** Whether the member has proven who it is, as far as the chain wants that. Once is enough for a sale. */
export const isProven = () => Number(state.organizationParameter?.Member004) === 3 || !!member()?.isVerified
/** Notes that a member has proven who it is. While the proof was checked, another member may have come. */
export function memberIsVerified(cardCode: string) {
  const now = member()
  if (now?.cardCode === cardCode) sale.memberDetail = { ...now, isVerified: true }
}

/** A member by card or phone number. */
export const searchMemberInfo = (cardOrMobile: string) => searchMember(cardOrMobile, endOfToday())

let joining = 0
/** What goods that were looked up before their member came cost, and are offered: asked for as long as it isn't known. */
let following: { ask: () => Promise<void>; done: Promise<void> } | undefined

/** Forgets a member whose prices are still on their way: they were for the last customer. */
export function nobodyJoins() {
  joining++
  following = undefined
}

/** What was entered for a customer ends with that customer: the parcel's address, and the number on the invoice. */
function forgetCustomer(next: Member | null) {
  const before = member()
  if (!before || before.cardCode === next?.cardCode) return
  forgetDelivery()
  sale.freedBenefits = null
  const wish = invoiceWish()
  if (wish?.purchaserMobile === before.mobile) wishInvoice({ ...wish, purchaserMobile: next?.mobile ?? '' })
}

const priceCart = (of: Member, prices: MemberPrices) =>
  changeCart((lines) => commodityCalculation(followCoupons(lines).map((line) => forMember(line, of, prices))))

/** Prices for all that is in the cart, with what comes in meanwhile; nothing where another member has come since. */
async function pricesOfCart(next: Member) {
  const turn = ++joining
  const prices: MemberPrices = { cardCode: next.cardCode, rows: new Map() }
  for (;;) {
    const open = cart().filter((line) => !prices.rows.has(line.skuId))
    const { rows } = await AreaVipPrice(next, open)
    if (!rows.size) return turn === joining ? prices : undefined
    for (const [skuId, row] of rows) prices.rows.set(skuId, row)
  }
}

/**
 * A member joins the sale: the whole cart costs what a member pays, after one request. Without an answer nobody joins, and
 * nothing has changed. Whatever was reserved for the member before is free again.
 */
export async function returnAssociateCardMember(next: Member) {
  const prices = await pricesOfCart(next)
  if (!prices) return
  // A coupon for goods that was taken without a card belongs to nobody: it holds beside any.
  const isNobodys = !member() && sale.currentSalesType === saleTypes.forCoupon
  const brought = isNobodys ? sale.fanOrMembersExchangeCoupon : null
  if (member()?.cardCode !== next.cardCode) releaseAll()
  sale.fanOrMembersExchangeCoupon ??= brought
  forgetCustomer(next)
  // Whoever was here before has all points again.
  const availableIntegral = next.backupsAvailableIntegral ?? next.availableIntegral ?? next.integral
  sale.memberDetail = { ...next, availableIntegral, backupsAvailableIntegral: availableIntegral }
  priceCart(next, prices)
}

/**
 * The cart costs what its member pays, and then has the member's promotions. The member may have proven something meanwhile, or
 * chosen coupons: that stays.
 */
async function priceAgain(now: Member, offerAgain: () => Promise<void>) {
  const prices = await pricesOfCart(now)
  const here = member()
  if (!prices || here?.cardCode !== now.cardCode) return
  priceCart(here, prices)
  await offerAgain()
}

/**
 * A service has changed what a member has. The sale's own customer can use it at once; the cart stays as
 * it is. What is in use already was counted with the old points, and stays so: then only new coupons come in.
 */
export async function refreshMember(cardCode: string) {
  if (member()?.cardCode !== cardCode) return
  const found = await searchMemberInfo(cardCode).catch(() => null)
  const now = member()
  if (!found || now?.cardCode !== cardCode) return
  const { coupons, integral, availableIntegral = integral } = found
  if (sale.respondCode) {
    const isNew = ({ couponCode }: Coupon) => !now.coupons.some((coupon) => coupon.couponCode === couponCode)
    sale.memberDetail = { ...now, coupons: [...now.coupons, ...coupons.filter(isNew)] }
    return
  }
  sale.memberDetail = { ...now, coupons, integral, availableIntegral, backupsAvailableIntegral: availableIntegral }
}

/** Whether another customer may join: an order that is out has its own, and so have groups and returned goods. */
export function mayTakeMember() {
  const type = sale.currentSalesType
  const isKnown = salesWith.knownCustomer.includes(type) || (type === saleTypes.goodsBack && !!sale.returnGoodsDatas)
  return !isLocked() && !isKnown
}

/**
 * Brings a member who has just bought something for later into the sale, where it can be used at once; not into a group's, nor
 * into an empty one, which is the next customer's. Answers whether the member has joined.
 */
export async function bringMember(cardCode: string) {
  const mayJoin = () => cart().length > 0 && !member() && mayTakeMember() && !groupTerms()
  if (!mayJoin()) {
    await refreshMember(cardCode)
    return false
  }
  const own = order()
  const found = await searchMemberInfo(cardCode).catch(() => null)
  if (found && order() === own && mayJoin()) await returnAssociateCardMember(found).catch(() => {})
  return member()?.cardCode === cardCode
}

/** The customer goes on as one that nobody knows. */
export function removeMembers() {
  nobodyJoins()
  releaseAll()
  endExchange()
  forgetCustomer(null)
  sale.memberDetail = null
  changeCart((lines) => commodityCalculation(followCoupons(lines).map((line) => forMember(line, null))))
}

/** Goods that were looked up before the member came are priced again, and offered again. */
export async function followMember(found: MemberPrices | undefined, offerAgain: () => Promise<void>) {
  const now = member()
  if (!now || now.cardCode === found?.cardCode) return
  const ask = () => priceAgain(now, offerAgain)
  // The caller puts the goods into the cart right after this call: ask one step later.
  const own = (following = { ask, done: Promise.resolve().then(ask) })
  await own.done.then(
    () => void (following === own && (following = undefined)),
    () => {},
  )
}

/**
 * Waits for the member's prices and promotions: nobody pays before they are there. Where the prices didn't come, they are asked
 * for once more.
 */
export async function memberPricesKnown() {
  await following?.done.catch(following.ask)
  following = undefined
}
