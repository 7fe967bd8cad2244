import type { Translate } from '@/api'
import { isUsedOnce, type MallVoucher, type Member } from '@/members'
import { dialogs } from '@/platform'
import { add } from '@/common/posArithmetic'
import { checkout } from '../sale/checkout'
import { sale } from '../sale/state'
import { changeCart } from '../cart/cart'
import { worthOfCart } from '../cart/totals'
import { settledBy, toBePaidAmount } from '../payment/money'
import { isWalletKind, paymentKinds } from '../sale/payment'
import { clearSale } from '../members/clearSale'
import { meetsTerms, piecesPaidFor } from '../coupons/coupons'
import { DigitalTypeParameters } from '../counter/parameters'
import { CheakPayFastPayDetailInfo } from '../counter/terminal'
import { useTillTexts } from '../counter/texts'
import { noteOnOrder } from '../sale/change'
import { cart, isDelivery, order, salesWith, saleTypes } from '../sale/sale'
import { takeCouponsOfOrder, takeMemberOfOrder, type UsedCoupon } from './member'
import { wayBackFault, wayByHand } from './paymentsOfReturn'
import { returnLines } from './returnLines'
import { sourceCollectionMethod, type Split } from './sourcePayments'
import { askSoldOrder, type SoldOrder } from './soldOrder'

export const soldOrder = () => sale.returnGoodsDatas
/** Only what the customer gives back: the cart also has the rest of an order that can only be returned whole. */
export const linesToReturn = () => soldOrder()?.detailList.filter(({ isCheck }) => isCheck) ?? []

/** Prepares the till for a return, which needs an empty cart. */
export function ReturnGoodsData(
  sourceOrder: SoldOrder,
  { isSameParagraph = false, member }: { isSameParagraph?: boolean; member?: Member } = {},
) {
  clearSale()
  sale.returnGoodsDatas = sourceOrder
  sale.currentSalesType = isSameParagraph ? saleTypes.newSize : saleTypes.goodsBack
  const t = useTillTexts()
  sale.currentSalesTypeName = isSameParagraph ? t('sameStyleOtherSize', '同款换码') : t('returnGoods', '退货')
  // The member's card may no longer exist. Even so, the order's coupons still apply to the goods that the customer keeps.
  if (member) takeMemberOfOrder(sourceOrder, member)
  else takeCouponsOfOrder(sourceOrder)
  // The small ticket's number is taken from the sold order.
  if (DigitalTypeParameters('SD0019') === 2) noteOnOrder({ smallTicketNo: sourceOrder.smallTicketNo ?? '' })
  changeCart(() => returnLines(sourceOrder, isSameParagraph))
}

/** Whether goods of a known order are returned in this sale. */
export const returnsGoods = () => salesWith.sourceOrder.includes(sale.currentSalesType) && !!soldOrder()

/** Checks whether another till has meanwhile returned goods of this order, because that changes its pieces and payments. */
export async function soldOrderFault(t: Translate) {
  const sourceOrder = soldOrder()
  if (!returnsGoods() || !sourceOrder) return undefined
  // Sorted, because the back end may return them in any order.
  const returnStateOf = ({ detailList, payList }: SoldOrder) =>
    [detailList.map(({ rejQty }) => Number(rejQty) || 0), payList.map(({ amount }) => Number(amount))]
      .map((figures) => figures.sort().join())
      .join('/')
  return returnStateOf(await askSoldOrder(sourceOrder.billCode, { quiet: true })) === returnStateOf(sourceOrder)
    ? undefined
    : t('soldOrderHasChanged', '原订单刚在其他收银台退过货。请放弃这次退换，重新选择商品。')
}

/**
 * Why the money can't go back, or nothing. Wallets pay back to the account that took it: before the shop's accounts are known it
 * would go back in cash.
 */
export async function refundFault(t: Translate) {
  if (!returnsGoods()) return undefined
  if (soldOrder()!.payList.some(({ payTypeId }) => isWalletKind(payTypeId))) await CheakPayFastPayDetailInfo.known()
  return wayBackFault(splitPayments(), t)
}

/** Another size is no new sale: the terms of a coupon were met when the goods were sold. */
const stillHolds = (coupon: Partial<UsedCoupon>, sold: number) =>
  sale.currentSalesType === saleTypes.newSize || meetsTerms(coupon, sold, piecesPaidFor(cart()))

/** Coupons of the returned order that can pay for what is sold now. Some brands' serve only once, others have terms. */
const inUse = (sold: number) =>
  ([...sale.membershipCoupon, ...sale.fanCoupons, ...sale.marketCoupon] as (UsedCoupon & Partial<MallVoucher>)[])
    .filter((coupon) => !coupon.isNotAvailable && stillHolds(coupon, sold))
    .filter(
      ({ platformCode, mbBrandPlatformCode }) => !isUsedOnce({ platformCode: platformCode || mbBrandPlatformCode }),
    )
    .map((coupon) => String(coupon.couponCode ?? coupon.mallCouponCode))

/**
 * How the payments of the returned order are shared between the customer and the new goods. Points and cards for one use go
 * on paying, and so do coupons where the shop lets them.
 */
export function splitPayments(): Split {
  const sourceOrder = soldOrder()!
  const mayPayAgain = DigitalTypeParameters('SD0045') === 1
  const cartWorth = worthOfCart(cart()) ?? { returned: 0, sold: Number(order().payamount) }
  const split = sourceCollectionMethod({
    payments: sourceOrder.payList,
    ...cartWorth,
    isPart: sale.currentSalesType === saleTypes.newSize,
    holds: ({ payTypeId, balanceNumber = '' }) =>
      !paymentKinds.coupons.includes(payTypeId) || (mayPayAgain && inUse(cartWorth.sold).includes(balanceNumber)),
  })
  sale.paymentMethodUsed = { refund: split.refund, servePurpose: split.servePurpose }
  return split
}

/** Names the coupons that the customer gets back because the new goods can't use them. Points can always pay for goods. */
export async function getPosRefundAuth(split: Split, t: Translate) {
  const servingSeqs = split.servePurpose.map(({ seq }) => seq)
  const couponsToRefund = cart().some(({ qty, payamount }) => qty > 0 && payamount)
    ? split.refund.filter(
        ({ payTypeId, seq }) => paymentKinds.coupons.includes(payTypeId) && !servingSeqs.includes(seq),
      )
    : []
  if (!couponsToRefund.length) return true
  const names = couponsToRefund.map(({ paymentName, balanceNumber }) => {
    const coupon = soldOrder()?.couponList?.find(({ couponCode }) => couponCode === balanceNumber)
    return coupon?.couponName || paymentName || balanceNumber
  })
  return dialogs.confirm({
    title: t(
      'ExchangeVoucherNotRequirements',
      '换货商品未满足以下券、积分使用条件无法使用，如继续退款则会退回给顾客！',
    ),
    content: `${t('CouponsToBeRefunded', '应退券')}：${names.join('、')}`,
    confirmText: t('ContinueToRefund', '继续退款'),
    cancelText: t('CancelRefund', '取消退款'),
  })
}

/** What was due before the cashier entered anything: the ways to pay stay the same until the end. */
const dueAtFirst = () =>
  checkout.payments.reduce((sum, payment) => (payment.ofReturn ? sum : add(sum, settledBy(payment))), toBePaidAmount())

/**
 * Whether a way to pay can't be used: one kind in a group's sale, others while the customer gets money back. The payments of
 * a known order are refunded automatically.
 */
export function isReturn({ payTypeid }: { payTypeid: number }) {
  if (sale.currentSalesType === saleTypes.group && payTypeid === 10) return true
  if (dueAtFirst() >= 0 || !salesWith.sourceOrder.includes(sale.currentSalesType)) return false
  return !(soldOrder() ? [wayByHand()?.payTypeid] : paymentKinds.typed).includes(payTypeid)
}

export const paymentPage = '/pages/mobilePOS/paymentInterface/paymentInterface'

/**
 * The address of a sale's next page: its delivery or its payment. If a return gives coupons back to the customer,
 * because the new goods can't use them, the cashier is asked first. Undefined if the cashier cancels.
 */
export async function addressOfPayment(t: Translate) {
  if (!returnsGoods()) return isDelivery() ? '/pages/mobilePOS/outOfStockAddress/outOfStockAddress' : paymentPage
  const split = splitPayments()
  if (!(await getPosRefundAuth(split, t))) return undefined
  return `${paymentPage}?paymentMethodUsed=true&refundExchangeAndOverCollectionDeduction=${split.deduction}`
}
