import { searchMember, type Coupon, type Member } from '@/members'
import { state } from '@/store'
import { sale } from '../sale/state'
import { changeCart } from '../cart/cart'
import { commodityCalculation } from '../cart/price'
import { followCoupons } from '../cart/couponPrices'
import { groupTerms } from '../cart/groupTerms'
import { forgetDelivery } from '../delivery/consignee'
import { invoiceWish, setInvoiceWish } from '../sale/invoiceWish'
import { isLocked } from '../sale/checkout'
import { cart, order, salesWith, saleTypes } from '../sale/sale'
import { endExchange } from './applyBenefits'
import { releaseAll } from './benefits'
import { endOfToday } from './endOfToday'
import { AreaVipPrice, withMemberPrice, type MemberPrices } from '../cart/memberPrice'

/** Whom the till serves now. */
export const member = () => sale.memberDetail
/** The member, if the card was shown at the till. One who came with an order from hold belongs to that order only. */
export const memberInPerson = () => (member()?.isOfHeldOrder ? null : member())

/** Whether the member is verified, or the chain doesn't require it. One verification is enough for a sale. */
export const isMemberVerified = () => Number(state.organizationParameter?.Member004) === 3 || !!member()?.isVerified
/** Marks a member as verified, unless another member has joined the sale during the check. */
export function markMemberVerified(cardCode: string) {
  const now = member()
  if (now?.cardCode === cardCode) sale.memberDetail = { ...now, isVerified: true }
}

/** A member by card or phone number. */
export const searchMemberInfo = (cardOrMobile: string) => searchMember(cardOrMobile, endOfToday())

let latestRequestNo = 0
/**
 * The request for member prices and promotions of goods that were looked up before the member joined, kept until it
 * succeeds.
 */
let following: { ask: () => Promise<void>; done: Promise<void> } | undefined

/** Forgets a member whose prices are still on their way: they were for the last customer. */
export function forgetJoiningMember() {
  latestRequestNo++
  following = undefined
}

/** What was entered for a customer ends with that customer: the parcel's address, and the number on the invoice. */
function forgetCustomer(nextCustomer: Member | null) {
  const customer = member()
  if (!customer || customer.cardCode === nextCustomer?.cardCode) return
  forgetDelivery()
  sale.freedBenefits = null
  const wish = invoiceWish()
  if (wish?.purchaserMobile === customer.mobile)
    setInvoiceWish({ ...wish, purchaserMobile: nextCustomer?.mobile ?? '' })
}

const priceCart = (customer: Member, prices: MemberPrices) =>
  changeCart((lines) =>
    commodityCalculation(followCoupons(lines).map((line) => withMemberPrice(line, customer, prices))),
  )

/** Member prices for the whole cart, including goods added meanwhile; nothing if the member has changed since. */
async function pricesOfCart(customer: Member) {
  const requestNo = ++latestRequestNo
  const prices: MemberPrices = { cardCode: customer.cardCode, rows: new Map() }
  for (;;) {
    const unpricedLines = cart().filter((line) => !prices.rows.has(line.skuId))
    const { rows } = await AreaVipPrice(customer, unpricedLines)
    if (!rows.size) return requestNo === latestRequestNo ? prices : undefined
    for (const [skuId, row] of rows) prices.rows.set(skuId, row)
  }
}

/**
 * Adds a member to the sale, and prices the whole cart for the member with one request. Without an answer, nothing
 * changes. What was reserved for the previous member is freed.
 */
export async function returnAssociateCardMember(joiningMember: Member) {
  const prices = await pricesOfCart(joiningMember)
  if (!prices) return
  // An exchange coupon that was entered without a card belongs to no member, so it can be used with any.
  const isNobodys = !member() && sale.currentSalesType === saleTypes.forCoupon
  const keptCoupon = isNobodys ? sale.fanOrMembersExchangeCoupon : null
  if (member()?.cardCode !== joiningMember.cardCode) releaseAll()
  sale.fanOrMembersExchangeCoupon ??= keptCoupon
  forgetCustomer(joiningMember)
  // A member who was in the sale before has all points available again.
  const availableIntegral =
    joiningMember.backupsAvailableIntegral ?? joiningMember.availableIntegral ?? joiningMember.integral
  sale.memberDetail = { ...joiningMember, availableIntegral, backupsAvailableIntegral: availableIntegral }
  priceCart(joiningMember, prices)
}

/**
 * Prices the cart for its member, and then applies the member's promotions. The member may have been verified or have
 * chosen coupons meanwhile: that stays.
 */
async function priceAgain(customer: Member, offerAgain: () => Promise<void>) {
  const prices = await pricesOfCart(customer)
  const customerNow = member()
  if (!prices || customerNow?.cardCode !== customer.cardCode) return
  priceCart(customerNow, prices)
  await offerAgain()
}

/**
 * Updates what a member has after a service has changed it, so that this sale can use it at once. The cart stays as it
 * is. Benefits in use were counted with the old points, and stay so: then only new coupons are added.
 */
export async function refreshMember(cardCode: string) {
  if (member()?.cardCode !== cardCode) return
  const found = await searchMemberInfo(cardCode).catch(() => null)
  const customer = member()
  if (!found || customer?.cardCode !== cardCode) return
  const { coupons, integral, availableIntegral = integral } = found
  if (sale.respondCode) {
    const isNew = ({ couponCode }: Coupon) => !customer.coupons.some((coupon) => coupon.couponCode === couponCode)
    sale.memberDetail = { ...customer, coupons: [...customer.coupons, ...coupons.filter(isNew)] }
    return
  }
  sale.memberDetail = { ...customer, coupons, integral, availableIntegral, backupsAvailableIntegral: availableIntegral }
}

/** Whether another customer may join: an order under way has its own, and so have groups and returned goods. */
export function mayTakeMember() {
  const type = sale.currentSalesType
  const isKnown = salesWith.knownCustomer.includes(type) || (type === saleTypes.goodsBack && !!sale.returnGoodsDatas)
  return !isLocked() && !isKnown
}

/**
 * Adds a member who has just bought vouchers to the sale, where they can be used at once; not to a group's, nor to an
 * empty one, which is the next customer's. Returns whether the member has joined.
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

/** Removes the member: the sale goes on with an unknown customer. */
export function removeMembers() {
  forgetJoiningMember()
  releaseAll()
  endExchange()
  forgetCustomer(null)
  sale.memberDetail = null
  changeCart((lines) => commodityCalculation(followCoupons(lines).map((line) => withMemberPrice(line, null))))
}

/** Goods that were looked up before the member came are priced again, and offered again. */
export async function repriceForMember(found: MemberPrices | undefined, offerAgain: () => Promise<void>) {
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
