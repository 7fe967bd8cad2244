import { money, total } from '../engine/views'
import type { Fields } from '../service'
import { orders } from '../till/orders'
import type { World } from '../world'
import { accountOf } from './cards'
import { fanCoupons, vouchers } from './outsideCoupons'
import { addPoints, members } from './people'

/**
 * Gives back what a return refunds besides cash and wallets: points, coupons, and money to cards and accounts. The till
 * itself frees fans' coupons, which belong to no member.
 */
export function giveBack(world: World, order: Fields) {
  const { mbCardCode, scPayList } = order
  const member = members(world).find(({ cardCode }) => cardCode === mbCardCode)
  const returnPayments = (scPayList as Fields[]).filter((payment) => payment.ofReturn)
  const sources = new Set(returnPayments.map(({ sourceSeq }) => sourceSeq))
  for (const seq of sources) {
    const payments = returnPayments.filter(({ sourceSeq }) => sourceSeq === seq)
    const [{ payTypeId, balanceNumber }] = payments
    const refundAmount = money(-total(payments, 'amount'))
    if (!(refundAmount > 0)) continue
    const kind = Number(payTypeId)
    const coupon = [...(member?.coupons ?? []), ...vouchers(world)].find(
      ({ couponCode }) => couponCode === balanceNumber,
    )
    if (coupon && [5, 9].includes(kind) && !paysOn(world, order, balanceNumber)) coupon.used = false
    if (member && kind === 6)
      addPoints(
        world,
        member,
        -payments.reduce((sum, line) => sum + Math.sign(Number(line.amount)) * Number(line.dischargeIntegral ?? 0), 0),
        '退货返还',
      )
    const account = [4, 11].includes(kind) && accountOf(world, payments[0])
    if (account) account.balance = money(account.balance + refundAmount)
  }
  for (const code of freeDiscounts(world, order)) {
    const coupon = [...(member?.coupons ?? []), ...fanCoupons(world)].find(({ couponCode }) => couponCode === code)
    if (coupon) coupon.used = false
  }
}

/** A coupon stays used while the customer keeps anything that it has paid for. */
const paysOn = (world: World, order: Fields, couponCode: unknown) =>
  total(
    [...orders(world), order].flatMap(({ scPayList }) =>
      (scPayList as Fields[]).filter(({ balanceNumber }) => balanceNumber === couponCode),
    ),
    'amount',
  ) > 0

const linesOf = ({ detailList }: Fields) => detailList as Fields[]
const couponsOf = ({ couponList }: Fields) => (couponList ?? []) as Fields[]

/** The goods that a customer got by a coupon: its gifts, or everything that was sold with it. */
const linesWithCoupon = (order: Fields, { couponCode, isGift }: Fields) =>
  linesOf(order).filter((line) => Number(line.qty) > 0 && (!isGift || line.giftCouponCode === couponCode))

/**
 * Coupons without a value of their own, such as a discount or a gift. They can be used again once the customer has returned
 * all goods that were sold with them, also those that were exchanged since.
 */
function freeDiscounts(world: World, order: Fields) {
  const allOrders: Fields[] = [...orders(world), order]
  const returnedLines = linesOf(order).filter((line) => Number(line.qty) < 0 && line.sourceBillNo)
  const comesFrom = (line: Fields, { billCode }: Fields, sold: Fields[]) =>
    Number(line.qty) < 0 && line.sourceBillNo === billCode && sold.some(({ seq }) => seq === line.sourceSeq)
  const isKept = (one: Fields, coupon: Fields) => {
    const sold = linesWithCoupon(one, coupon)
    const returned = allOrders.flatMap((other) => linesOf(other).filter((line) => comesFrom(line, one, sold)))
    return total(sold, 'qty') + total(returned, 'qty') > 0
  }
  return allOrders
    .filter(({ billCode }) => returnedLines.some(({ sourceBillNo }) => sourceBillNo === billCode))
    .flatMap((source) =>
      couponsOf(source).filter((coupon) =>
        returnedLines.some((line) => comesFrom(line, source, linesWithCoupon(source, coupon))),
      ),
    )
    .filter((coupon) => {
      const { couponCode } = coupon
      const ordersWithCoupon = allOrders.filter((one) =>
        couponsOf(one).some((other) => other.couponCode === couponCode),
      )
      const hasPaid = ordersWithCoupon.some(({ scPayList }) =>
        (scPayList as Fields[]).some(({ balanceNumber }) => balanceNumber === couponCode),
      )
      return !hasPaid && !ordersWithCoupon.some((one) => isKept(one, coupon))
    })
    .map(({ couponCode }) => couponCode)
}
